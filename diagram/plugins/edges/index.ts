import type { Plugin } from "#diagram/editor";
import { bendTools } from "./bend-tools.ts";
import { newEdges } from "./draw-edges.ts";
import { reshapeEdges } from "./reshape-edges.ts";
import { edgeStyles } from "./styles.ts";

/** Plugins for drawing and reshaping edges. */
export const edgePlugins: readonly Plugin[] = [edgeStyles, reshapeEdges, bendTools, newEdges];
