export { controlIcons, getControlImageCSS } from "./control-icons.ts";
export { DesignerElementBase } from "./designer-element-base.ts";
export { DragAutoScroller } from "./drag-auto-scroller.ts";
export * from "./widgets.ts";
