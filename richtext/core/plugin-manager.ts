import type { HtmlEditor } from "./editor.ts";

/** Describes a shortcut. The host matches key presses and raises `command` as an event. */
export interface HotkeyRecord {
  /** "Ctrl", "Alt" and "Shift" in this order, then the key: "Ctrl+Shift+D". */
  keys: string;
  description: string;
  command: string;
  icon: string;
  /** A selector of what the caret has to be in. Elsewhere the keys do what they do without the plugin. */
  within?: string;
}

/** The shortcuts by group, such as "Alignment Plugin". */
export type HotkeyTable = Record<string, HotkeyRecord[]>;

export interface EditorPlugin {
  /** Unique within one editor. */
  readonly name: string;
  readonly version?: string;
  readonly hotkeys?: readonly HotkeyRecord[];
  initialize(editor: HtmlEditor): void;
  /** Undoes all that `initialize` did. */
  destroy?(): void;
  /** Only asked of the plugin named "toolbar". */
  getToolbar?(): HTMLElement | null;
}

export class PluginManager {
  readonly #plugins = new Map<string, EditorPlugin>();

  register(plugin: EditorPlugin): void {
    if (this.#plugins.has(plugin.name)) throw new Error(`Plugin ${plugin.name} is already registered`);
    this.#plugins.set(plugin.name, plugin);
  }

  unregister(name: string): void {
    this.#plugins.get(name)?.destroy?.();
    this.#plugins.delete(name);
  }

  getPlugins(): Map<string, EditorPlugin> {
    return this.#plugins;
  }

  getPlugin(name: string): EditorPlugin | undefined {
    return this.#plugins.get(name);
  }

  getVersion(name: string): string {
    return this.#plugins.get(name)?.version ?? "1.0.0";
  }

  /** The first plugin that declares a key combination gets it. */
  getHotkeys(): HotkeyTable {
    const table: HotkeyTable = {};
    const commandsByKeys = new Map<string, string>();
    for (const { name, hotkeys = [] } of this.#plugins.values()) {
      const group = `${name.charAt(0).toUpperCase()}${name.slice(1)} Plugin`;
      for (const { command, description, icon, keys, within } of hotkeys) {
        const claimed = commandsByKeys.get(keys);
        if (claimed) {
          console.warn(
            `Hotkey conflict: The key combination "${keys}" is already used for the command "${claimed}".`,
          );
          continue;
        }
        commandsByKeys.set(keys, command);
        table[group] = [...(table[group] ?? []), { command, description, icon, keys, within }];
      }
    }
    return table;
  }

  destroy(): void {
    for (const plugin of this.#plugins.values()) plugin.destroy?.();
    this.#plugins.clear();
  }
}
