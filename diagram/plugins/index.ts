import type { Plugin } from "#diagram/editor";
import { bpmn } from "./bpmn/bpmn.ts";
import { dragBorders } from "./bpmn/drag-borders.ts";
import { processLink } from "./bpmn/process-link.ts";
import { canvasSize } from "./canvas/canvas-size.ts";
import { highlightSelectedShapes, highlights } from "./canvas/highlights.ts";
import { history } from "./canvas/history.ts";
import { loading } from "./canvas/loading.ts";
import { overlays } from "./canvas/overlays.ts";
import { pan } from "./canvas/pan.ts";
import { zoom } from "./canvas/zoom.ts";
import { bendTools } from "./edges/bend-tools.ts";
import { newEdges } from "./edges/draw-edges.ts";
import { edgeLayouter } from "./edges/edge-layouter.ts";
import { reshapeEdges } from "./edges/reshape-edges.ts";
import { edgeStyles } from "./edges/styles.ts";
import { alignShapes } from "./shapes/align-shapes.ts";
import { dragShapes } from "./shapes/drag-shapes.ts";
import { growToText } from "./shapes/grow-to-text.ts";
import { keepVisible } from "./shapes/keep-visible.ts";
import { moveByKeys } from "./shapes/move-by-keys.ts";
import { renameShapes } from "./shapes/rename-shapes.ts";
import { resizeShapes } from "./shapes/resize-shapes.ts";
import { rubberBand } from "./shapes/rubber-band.ts";
import { selectByKeys } from "./shapes/select-by-keys.ts";
import { shapeStyles } from "./shapes/styles.ts";
import { zOrder } from "./shapes/z-order.ts";
import { clipboardCommands } from "./tools/clipboard.ts";
import { newShapes } from "./tools/new-shapes.ts";
import { quickMenu } from "./tools/quick-menu.ts";

/** The plugins of every diagram modeler, in start order. */
export const commonPlugins: readonly Plugin[] = [
  history,
  pan,
  zoom,
  canvasSize,
  highlightSelectedShapes,
  highlights,
  overlays,
  loading,

  bpmn,
  dragBorders,
  processLink,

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

  edgeStyles,
  reshapeEdges,
  bendTools,
  newEdges,
  edgeLayouter,
];

export { renameShapes } from "./shapes/rename-shapes.ts";
export { type NewShapes, newShapes } from "./tools/new-shapes.ts";
