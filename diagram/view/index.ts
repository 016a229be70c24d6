export { CanvasView } from "./canvas-view.ts";
export { linePath } from "./line-path.ts";
export { group } from "./shape-view.ts";
