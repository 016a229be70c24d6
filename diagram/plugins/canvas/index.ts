import type { Plugin } from "#diagram/editor";
import { hand } from "./hand.ts";
import { highlights } from "./highlights.ts";
import { history } from "./history.ts";
import { zoom } from "./zoom.ts";

/** What concerns the canvas as a whole. */
export const canvasPlugins: readonly Plugin[] = [history, hand, zoom, highlights];
