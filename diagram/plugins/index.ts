import type { Plugin } from "#diagram/editor";
import { dragShapes } from "./drag-shapes.ts";
import { history } from "./history.ts";
import { zoom } from "./zoom.ts";

/** Those that every modeler has, in the order in which they start. */
export const commonPlugins: readonly Plugin[] = [history, zoom, dragShapes];
