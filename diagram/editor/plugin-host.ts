import { log } from "#diagram/core";
import type { Editor } from "./editor.ts";
import type { Plugin, PluginDescriptor } from "./plugin.ts";

type ActivationError =
  "NOTFOUND" | "YETACTIVATED" | "REQUIRESTENCILSET" | "NOTUSEINSTENCILSET" | "INITFAILED";

/** Starts the plugins of one editor and keeps their services. Plugins are never unloaded. */
export class PluginHost {
  readonly #editor: Editor;
  readonly #descriptors: readonly PluginDescriptor[];
  readonly #services = new Map<Plugin, unknown>();

  constructor(editor: Editor) {
    const { plugins, availablePlugins } = editor.variant;
    this.#editor = editor;
    this.#descriptors = availablePlugins ?? plugins.map(({ name }) => ({ name, properties: [] }));
  }

  /** The running plugins, in the order in which they started. */
  get loadedPlugins(): Plugin[] {
    return [...this.#services.keys()];
  }

  /** Starts the listed plugins that suit the stencil set. One that fails is logged and left out. */
  loadPlugins(): void {
    for (const descriptor of this.#descriptors) if (descriptor.engaged !== false) this.#start(descriptor);
  }

  /** The plugin list; `engaged` tells which of them run. */
  getAvailablePlugins(): PluginDescriptor[] {
    const running = new Set(this.loadedPlugins.map(({ name }) => name));
    return this.#descriptors.map((descriptor) => ({ ...descriptor, engaged: running.has(descriptor.name) }));
  }

  activatePluginByName(
    name: string,
    callback: (isActivated: boolean, error?: ActivationError) => void,
  ): void {
    const descriptor = this.#descriptors.find((each) => each.name === name);
    const error = descriptor ? this.#start(descriptor) : "NOTFOUND";
    if (error) callback(false, error);
    else callback(true);
  }

  service<Service>(plugin: Plugin<Service>): Service | undefined {
    return this.#services.get(plugin) as Service | undefined;
  }

  #start(descriptor: PluginDescriptor): ActivationError | undefined {
    const { variant, diagram } = this.#editor;
    const plugin = variant.plugins.find(({ name }) => name === descriptor.name);
    if (plugin && this.#services.has(plugin)) return "YETACTIVATED";
    const { namespace } = diagram.stencilSet;
    const required = [descriptor.requires?.namespaces, plugin?.requires];
    const excluded = [descriptor.notUsesIn?.namespaces, plugin?.notUsesIn];
    if (required.some((list) => list && !list.includes(namespace))) return "REQUIRESTENCILSET";
    if (excluded.some((list) => list?.includes(namespace))) return "NOTUSEINSTENCILSET";
    if (!plugin) return "INITFAILED";
    try {
      this.#services.set(plugin, plugin.start(this.#editor, descriptor));
      return undefined;
    } catch (error) {
      log("warn", `Plugin ${plugin.name} is not available`, error);
      return "INITFAILED";
    }
  }
}
