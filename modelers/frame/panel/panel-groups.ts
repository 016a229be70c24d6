import type { Property } from "#diagram/core";
import type { AbstractShape } from "#diagram/shapes";
import { textOf } from "#diagram/stencilsets";
import type { ModelerKind } from "../modeler-kind.ts";

export type PanelTab = "basic" | "advanced";

interface PanelGroup {
  /** `undefined` after a bare separator, or if the header belongs to the other tab. */
  readonly header: Property | undefined;
  readonly hasSeparator?: boolean;
  readonly properties: Property[];
}

/** A separator with this title ends a group without drawing a line. */
const invisibleSeparator = "Seperator details";

/** The visible properties of a shape on one tab, or on both for `undefined`. Empty groups are dropped. */
export function panelGroups(
  shape: AbstractShape,
  tab: PanelTab | undefined,
  isVisible?: ModelerKind["isPropertyVisible"],
): PanelGroup[] {
  const isOnTab = ({ isBasic }: Property) => tab === undefined || (isBasic === true) === (tab === "basic");
  const groups: PanelGroup[] = [{ header: undefined, properties: [] }];
  for (const property of shape.stencil.properties.values()) {
    if (property.isHidden || !(isVisible?.(property, shape) ?? property.visible)) continue;
    const { type, title } = property;
    if (type === "groupheader")
      groups.push({ header: isOnTab(property) ? property : undefined, properties: [] });
    else if (type === "seperatorheader") {
      // A separator directly after a header doesn't end that header's group.
      const last = groups.at(-1);
      const header = last?.properties.length === 0 ? last.header : undefined;
      groups.push({ header, hasSeparator: textOf(title) !== invisibleSeparator, properties: [] });
    } else if (type !== "tabgroupheader" && isOnTab(property)) groups.at(-1)?.properties.push(property);
  }
  return groups.filter(({ properties }) => properties.length > 0);
}
