import type { Plugin } from "#diagram/editor";
import { alignShapes } from "./align-shapes.ts";
import { dragShapes } from "./drag-shapes.ts";
import { editSelection } from "./edit-selection.ts";
import { frameSelection } from "./frame-selection.ts";
import { moveByKeys } from "./move-by-keys.ts";
import { newShapes } from "./new-shapes.ts";
import { quickMenu } from "./quick-menu.ts";
import { renameShapes } from "./rename-shapes.ts";
import { resizeShapes } from "./resize-shapes.ts";
import { selectByKeys } from "./select-by-keys.ts";
import { stackShapes } from "./stack-shapes.ts";
import { shapeStyles } from "./styles.ts";

/** What users do with shapes. */
export const shapePlugins: readonly Plugin[] = [
  shapeStyles,
  resizeShapes,
  dragShapes,
  frameSelection,
  editSelection,
  moveByKeys,
  selectByKeys,
  alignShapes,
  stackShapes,
  renameShapes,
  newShapes,
  quickMenu,
];

export { type NewShapes, newShapes } from "./new-shapes.ts";
