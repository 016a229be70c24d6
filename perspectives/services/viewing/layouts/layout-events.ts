import { readList, readRecord, readText } from "#base/json";
import type { ViewerLayout } from "#viewer";
import { exportActionLabels } from "../exports/export-names.ts";

/** Buttons with these keys have a fixed meaning. */
const reservedKeys = ["customButton", "functionButton"];

/** The events that a layout's own controls, panes and export actions raise, without their prefix. */
export function layoutEvents(layout: ViewerLayout): string[] {
  const { left, center, right } = readRecord(layout[layout.topToolbar ?? ""]);
  const panes = layout.container ? [layout.container] : readList(layout.mainContainer);
  return [
    ...[left, center, right].flatMap(toolbarEvents),
    ...panes.flatMap((pane) => paneEvents(pane, layout, [])),
    ...readList(layout.pdfExportActions)
      .map((action) => readText(readRecord(action).id))
      .filter((id) => !Object.hasOwn(exportActionLabels, id))
      .map((id) => `exportSuccess-${id}`),
  ];
}

function toolbarEvents(section: unknown): string[] {
  return readList(section).flatMap((control) => {
    const { component, layoutKey } = readRecord(control);
    const key = readText(layoutKey);
    if (key && component === "CustomDropdown") return `${key}Select`;
    return key && component === "CustomButton" && !reservedKeys.includes(key) ? `${key}Click` : [];
  });
}

/** @param around the keys of the panes around, which end a layout whose entries name each other */
function paneEvents(pane: unknown, layout: ViewerLayout, around: string[]): string[] {
  const { props, layoutKey } = readRecord(pane);
  const [eventKey, key] = [readText(readRecord(props).eventKey), readText(layoutKey)];
  const { tabs, panes } = readRecord(around.includes(key) ? undefined : layout[key]);
  return [
    ...(eventKey ? [`${eventKey}PaneLoaded`] : []),
    ...[tabs, panes].flatMap(readList).flatMap((inner) => paneEvents(inner, layout, [...around, key])),
  ];
}
