import type { Plugin } from "#diagram/editor";
import { dragShapes } from "./drag-shapes.ts";
import { newShapes } from "./new-shapes.ts";
import { renameShapes } from "./rename-shapes.ts";
import { resizeShapes } from "./resize-shapes.ts";
import { shapeStyles } from "./styles.ts";

/** What users do with shapes. */
export const shapePlugins: readonly Plugin[] = [
  shapeStyles,
  resizeShapes,
  dragShapes,
  renameShapes,
  newShapes,
];

export { type NewShapes, newShapes } from "./new-shapes.ts";
