import type { Plugin } from "#diagram/editor";
import { canvasSize } from "./canvas-size.ts";
import { highlights } from "./highlights.ts";
import { history } from "./history.ts";
import { loading } from "./loading.ts";
import { overlays } from "./overlays.ts";
import { pan } from "./pan.ts";
import { zoom } from "./zoom.ts";

/** Plugins for the canvas as a whole. */
export const canvasPlugins: readonly Plugin[] = [
  history,
  pan,
  zoom,
  canvasSize,
  highlights,
  overlays,
  loading,
];
