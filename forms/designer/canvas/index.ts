export { CanvasGestures } from "./canvas-gestures.ts";
