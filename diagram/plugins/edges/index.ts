import type { Plugin } from "#diagram/editor";
import { reshapeEdges } from "./reshape-edges.ts";
import { edgeStyles } from "./styles.ts";

/** What users do with edges. */
export const edgePlugins: readonly Plugin[] = [edgeStyles, reshapeEdges];
