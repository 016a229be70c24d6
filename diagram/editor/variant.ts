import type { Size } from "#diagram/core";
import type { Plugin } from "./plugin.ts";

/** In what the editors of the modelers differ. */
export interface Variant {
  readonly canvasSize: Size;
  /** Whether structured values of the canvas stay as they are when a model is read, or become text. */
  readonly keepsStructure: boolean;
  /** In the order in which they start, and hear events. */
  readonly plugins: readonly Plugin[];
  /** Opens the process that an element of the diagram links to. */
  navigateToProcess(id: string): void;
}
