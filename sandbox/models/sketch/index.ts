export { type CaseSketch, drawCase, planItem } from "./case-sketch.ts";
export { drawModel } from "./drawing.ts";
export { type Flow, fill, flow, otherwise, type Sketch, type Step, step, through } from "./sketch.ts";
