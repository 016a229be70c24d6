import type { AbstractPlugin } from "./abstract-plugin.ts";
import type { Editor } from "./editor.ts";

/** A self-contained part of the editor's behavior. */
export interface Plugin<Service = unknown> {
  /** The name under which configurations list it. */
  readonly name: string;
  /** The name of the plugin with which this one starts when a configuration doesn't list it. */
  readonly partOf?: string;
  /** Stencil-set namespaces, one of which must be loaded. */
  readonly requires?: readonly string[];
  /** Stencil-set namespaces, none of which may be loaded. */
  readonly notUsesIn?: readonly string[];
  /**
   * Registers listeners and commands. Others get the result from `editor.service`. Whatever the plugin opens must end
   * with the editor's signal.
   *
   * @param self does what many plugins need
   */
  start(editor: Editor, descriptor: PluginDescriptor, self: AbstractPlugin): Service;
}

/** An entry of an editor's plugin list. */
export interface PluginDescriptor {
  readonly name: string;
  readonly properties: readonly Readonly<Record<string, string>>[];
  readonly requires?: { readonly namespaces: readonly string[] };
  readonly notUsesIn?: { readonly namespaces: readonly string[] };
  /** False keeps the plugin from starting with the editor; `activatePluginByName` can start it later. */
  readonly engaged?: boolean;
  /** Other attributes of the configuration's entry, such as `source`. */
  readonly [attribute: string]: unknown;
}
