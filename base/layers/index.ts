export { type Gap, keepBeside, type Placement } from "./beside.ts";
export { getFocusedElement, tabStops, takeEscape, trapTab } from "./focus.ts";
export { layerHost } from "./layer-host.ts";
