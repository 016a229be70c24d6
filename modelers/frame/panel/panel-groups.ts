import type { Property } from "#diagram/core";
import type { AbstractShape } from "#diagram/shapes";
import { textOf } from "#diagram/stencilsets";

export type Tab = "basic" | "advanced";

export interface PanelGroup {
  /** A translation key; nothing for properties that follow a mere line, or a head that stands on the other tab. */
  readonly title: string | undefined;
  readonly hasLine?: boolean;
  readonly properties: readonly Property[];
}

/** A line of this name only ends a group. */
const hiddenLine = "Seperator details";

/** The part of a kind of modeler that decides about single properties. */
type IsShown = (property: Property, shape: AbstractShape) => boolean | undefined;

/** What the panel shows of a shape, on one tab or with all in one list. Heads without properties fall away. */
export function panelGroups(shape: AbstractShape, tab: Tab | undefined, isShown?: IsShown): PanelGroup[] {
  const isOnTab = ({ isBasic }: Property) => tab === undefined || (isBasic === true) === (tab === "basic");
  const groups: (PanelGroup & { properties: Property[] })[] = [{ title: undefined, properties: [] }];
  for (const property of shape.stencil.properties.values()) {
    if (property.isHidden || !(isShown?.(property, shape) ?? property.visible)) continue;
    const { type, title } = property;
    if (type === "groupheader") groups.push({ title: isOnTab(property) ? title : undefined, properties: [] });
    else if (type === "seperatorheader") {
      // A line right under a head belongs to its group.
      const last = groups.at(-1);
      const head = last?.properties.length === 0 ? last.title : undefined;
      groups.push({ title: head, hasLine: textOf(title) !== hiddenLine, properties: [] });
    } else if (isOnTab(property)) groups.at(-1)?.properties.push(property);
  }
  return groups.filter(({ properties }) => properties.length > 0);
}
