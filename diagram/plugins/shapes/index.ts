import type { Plugin } from "#diagram/editor";
import { dragShapes } from "./drag-shapes.ts";

/** What users do with shapes. */
export const shapePlugins: readonly Plugin[] = [dragShapes];
