import type { Plugin } from "#diagram/editor";
import { alignShapes } from "./align-shapes.ts";
import { clipboardCommands } from "./clipboard.ts";
import { dragShapes } from "./drag-shapes.ts";
import { growToText } from "./grow-to-text.ts";
import { keepVisible } from "./keep-visible.ts";
import { moveByKeys } from "./move-by-keys.ts";
import { newShapes } from "./new-shapes.ts";
import { quickMenu } from "./quick-menu.ts";
import { renameShapes } from "./rename-shapes.ts";
import { resizeShapes } from "./resize-shapes.ts";
import { rubberBand } from "./rubber-band.ts";
import { selectByKeys } from "./select-by-keys.ts";
import { shapeStyles } from "./styles.ts";
import { zOrder } from "./z-order.ts";

/** Plugins for adding, selecting and editing shapes. */
export const shapePlugins: readonly Plugin[] = [
  shapeStyles,
  // Before the rule that makes room for what has grown.
  growToText,
  keepVisible,
  resizeShapes,
  dragShapes,
  rubberBand,
  clipboardCommands,
  moveByKeys,
  selectByKeys,
  alignShapes,
  zOrder,
  renameShapes,
  newShapes,
  quickMenu,
];

export { type NewShapes, newShapes } from "./new-shapes.ts";
export { renameShapes } from "./rename-shapes.ts";
