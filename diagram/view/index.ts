export { CanvasView } from "./canvas-view.ts";
export { drawIcon } from "./icon.ts";
export { group } from "./shape-view.ts";
