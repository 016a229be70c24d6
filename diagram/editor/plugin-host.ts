import { Log } from "#diagram/core";
import { AbstractPlugin } from "./abstract-plugin.ts";
import type { Editor } from "./editor.ts";
import type { Plugin, PluginDescriptor } from "./plugin.ts";

type ActivationError =
  "NOTFOUND" | "YETACTIVATED" | "REQUIRESTENCILSET" | "NOTUSEINSTENCILSET" | "INITFAILED";

export type ActivationCallback = (isActivated: boolean, error?: ActivationError) => void;

/** Starts the plugins of one editor and keeps their services. Plugins are never unloaded. */
export class PluginHost {
  readonly #editor: Editor;
  readonly #descriptors: readonly PluginDescriptor[];
  /** Those of the variant, and those that were fetched since. */
  readonly #plugins: Plugin[];
  readonly #services = new Map<Plugin, unknown>();
  readonly #instances: AbstractPlugin[] = [];

  constructor(editor: Editor) {
    const { plugins, availablePlugins } = editor.variant;
    this.#editor = editor;
    this.#plugins = [...plugins];
    this.#descriptors = availablePlugins ?? plugins.map(({ name }) => ({ name, properties: [] }));
  }

  /** The running plugins, in the order in which they started. Each has the functions that its `start` returned. */
  get loadedPlugins(): readonly AbstractPlugin[] {
    return this.#instances;
  }

  /** Starts the listed plugins that suit the stencil set. One that fails is logged and left out. */
  loadPlugins(): void {
    for (const descriptor of this.#descriptors) if (descriptor.engaged !== false) this.#start(descriptor);
    this.#announceOffers();
  }

  /** The plugin list; `engaged` tells which of them run. */
  getAvailablePlugins(): PluginDescriptor[] {
    const running = new Set(this.#instances.map(({ type }) => type));
    return this.#descriptors.map((descriptor) => ({ ...descriptor, engaged: running.has(descriptor.name) }));
  }

  /**
   * Starts a listed plugin. One that the build lacks is fetched first: the default export of the module
   * "plugins/scripts/" plus its `source`. Only then is the callback deferred.
   */
  activatePluginByName(name: string, callback: ActivationCallback): void {
    const answer = (error: ActivationError | undefined) => {
      if (!error) this.#announceOffers();
      if (error) callback(false, error);
      else callback(true);
    };
    const descriptor = this.#descriptors.find((each) => each.name === name);
    const error = descriptor ? this.#start(descriptor) : "NOTFOUND";
    if (descriptor && error === "INITFAILED" && !this.#find(name)) {
      void this.#loadScript(descriptor).then(() =>
        answer(this.#editor.signal.aborted ? "INITFAILED" : this.#start(descriptor)),
      );
    } else answer(error);
  }

  service<Service>(plugin: Plugin<Service>): Service | undefined {
    return this.#services.get(plugin) as Service | undefined;
  }

  #announceOffers(): void {
    for (const plugin of this.#instances) plugin.registryChanged?.(this.#editor.pluginsData);
  }

  #find(name: string): Plugin | undefined {
    return this.#plugins.find((plugin) => plugin.name === name);
  }

  async #loadScript({ name, source }: PluginDescriptor): Promise<void> {
    try {
      const { href } = new URL(`plugins/scripts/${source}`, document.baseURI);
      const script: { default: Plugin } = await import(/* @vite-ignore */ href);
      if (script.default.name === name) this.#plugins.push(script.default);
    } catch (error) {
      Log.warn("Plugin %0 is not available %1", name, error);
    }
  }

  #startParts(whole: Plugin): void {
    for (const { name, partOf } of this.#plugins) {
      const isListed = this.#descriptors.some((each) => each.name === name);
      if (partOf === whole.name && !isListed) this.#start({ name, properties: [] });
    }
  }

  #start(descriptor: PluginDescriptor): ActivationError | undefined {
    const { diagram } = this.#editor;
    const plugin = this.#find(descriptor.name);
    if (plugin && this.#services.has(plugin)) return "YETACTIVATED";
    const namespaces = [...diagram.stencilSets.stencilSets().keys()];
    const isLoaded = (list: readonly string[]) => list.some((each) => namespaces.includes(each));
    const required = [descriptor.requires?.namespaces, plugin?.requires];
    const excluded = [descriptor.notUsesIn?.namespaces, plugin?.notUsesIn];
    if (required.some((list) => list && !isLoaded(list))) return "REQUIRESTENCILSET";
    if (excluded.some((list) => list && isLoaded(list))) return "NOTUSEINSTENCILSET";
    if (!plugin) return "INITFAILED";
    try {
      const instance = new AbstractPlugin(this.#editor, plugin.name);
      const service = plugin.start(this.#editor, descriptor, instance);
      this.#services.set(plugin, service);
      this.#instances.push(Object.assign(instance, service));
      if (instance.onSelectionChanged)
        this.#editor.registerOnEvent("selectionchanged", (event) => instance.onSelectionChanged?.(event));
      this.#startParts(plugin);
      return undefined;
    } catch (error) {
      Log.warn("Plugin %0 is not available %1", plugin.name, error);
      return "INITFAILED";
    }
  }
}
