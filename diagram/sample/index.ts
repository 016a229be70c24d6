export { measureFrames, timeDeleteAndUndo, timeDrag } from "./frames.ts";
export { grid } from "./large-models.ts";
