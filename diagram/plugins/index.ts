import type { Plugin } from "#diagram/editor";
import { bpmnPlugins } from "./bpmn/index.ts";
import { canvasPlugins } from "./canvas/index.ts";
import { edgePlugins } from "./edges/index.ts";
import { shapePlugins } from "./shapes/index.ts";

/** The plugins of every diagram modeler, in start order. */
export const commonPlugins: readonly Plugin[] = [
  ...canvasPlugins,
  ...bpmnPlugins,
  ...shapePlugins,
  ...edgePlugins,
];

export { type NewShapes, newShapes, renameShapes } from "./shapes/index.ts";
