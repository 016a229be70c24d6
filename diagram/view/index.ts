export { CanvasView } from "./canvas-view.ts";
export type { Decorator } from "./decorations.ts";
export { drawIcon, iconOf } from "./icon.ts";
export { group } from "./shape-view.ts";
