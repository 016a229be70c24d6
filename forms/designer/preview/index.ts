export { PreviewWindow } from "./preview-window.ts";
