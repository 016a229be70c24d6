import type { DiagramJson } from "#sandbox/models/bpmn";
import { drawSvg } from "./drawing.ts";
import type { Mark } from "./paint.ts";
import { toPng } from "./png.ts";

export type { Mark } from "./paint.ts";

/** Draws a model as PNG, highlighting the steps and flows that an instance has reached. */
export const drawDiagram = (model: DiagramJson, marks: ReadonlyMap<string, Mark>): Promise<Buffer> =>
  toPng(drawSvg(model, marks));
