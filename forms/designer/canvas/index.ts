export { CanvasGestures } from "./canvas-gestures.ts";
export { createControls, createSnapshot, getFreePropertyName, updateModelIds } from "./copy-template.ts";
export { type GhostControls, GhostControlType } from "./drag.ts";
export type { DragAndDrop } from "./drag-and-drop.ts";
export { DesignerResizer } from "./resizer.ts";
export { CanvasSelection } from "./selection.ts";
