export { drawModel } from "./drawing.ts";
export { type Flow, fill, flow, otherwise, type Sketch, type Step, step, through } from "./sketch.ts";
