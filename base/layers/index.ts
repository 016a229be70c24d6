export { getFocusedElement, tabStops } from "./focus.ts";
export { layerHost } from "./layer-host.ts";
