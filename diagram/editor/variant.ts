import type { Size } from "#diagram/core";
import type { Plugin, PluginDescriptor } from "./plugin.ts";

/** The settings in which the modelers' editors differ. */
export interface Variant {
  readonly canvasSize: Size;
  /** Whether structured values of the canvas stay as they are when a model is read, or become text. */
  readonly keepsStructure: boolean;
  /** Names are unique. Plugins start and receive events in this order. */
  readonly plugins: readonly Plugin[];
  /** If given, only the plugins that it names start, in its order, each followed by its parts. */
  readonly availablePlugins?: readonly PluginDescriptor[];
  /** Opens the process that an element of the diagram links to. */
  navigateToProcess(id: string): void;
}
