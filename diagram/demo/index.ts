export { painted, timeDeleteAndUndo } from "./frames.ts";
export { grid } from "./large-models.ts";
