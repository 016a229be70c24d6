import type { Size } from "#diagram/core";
import type { Plugin, PluginDescriptor } from "./plugin.ts";

/** In what the editors of the modelers differ. */
export interface Variant {
  readonly canvasSize: Size;
  /** Whether structured values of the canvas stay as they are when a model is read, or become text. */
  readonly keepsStructure: boolean;
  /** Each with a name of its own. They start, and hear events, in this order. */
  readonly plugins: readonly Plugin[];
  /** If given, only the plugins that it names start, in its order. */
  readonly availablePlugins?: readonly PluginDescriptor[];
  /** Opens the process that an element of the diagram links to. */
  navigateToProcess(id: string): void;
}
