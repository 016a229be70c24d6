export { measureFrames, painted, timeDeleteAndUndo, timeDrag } from "./frames.ts";
export { grid } from "./large-models.ts";
