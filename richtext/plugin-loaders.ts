import type { EditorPlugin, HtmlEditor } from "#richtext/core";
import type { HistoryPluginOptions } from "#richtext/plugins/history";
import type { TablePluginOptions } from "#richtext/tables";
import { ToolbarDividerPlugin, ToolbarPlugin } from "#richtext/ui";

/**
 * Each plugin by its name, in the order of the toolbar. A plugin's code is loaded when it is first asked for. It is the
 * default export, since every editor would load the names.
 */
export const pluginLoaders = {
  toolbar: async () => new ToolbarPlugin(),
  "toolbar-divider": async () => new ToolbarDividerPlugin(),

  // Text formatting
  alignment: async () => new (await import("#richtext/plugins/alignment")).default(),
  typography: async () => new (await import("#richtext/plugins/typography")).default(),
  font: async () => new (await import("#richtext/plugins/font")).default(),
  color: async () => new (await import("#richtext/plugins/color")).default(),
  lists: async () => new (await import("#richtext/plugins/lists")).default(),
  link: async () => new (await import("#richtext/plugins/link")).default(),
  "anchor-links": async () => new (await import("#richtext/plugins/anchor-links")).default(),
  "block-style": async () => new (await import("#richtext/plugins/block-style")).default(),

  // Tables
  table: async (options?: TablePluginOptions) => new (await import("#richtext/tables")).default(options),

  // Blocks, code and charts
  block: async () => new (await import("#richtext/plugins/block")).default(),
  "code-block": async () => new (await import("#richtext/plugins/code-block")).default(),
  charts: async () => new (await import("#richtext/charts")).default(),

  // Annotations
  comments: async () => new (await import("#richtext/plugins/comments")).default(),
  footnotes: async () => new (await import("#richtext/plugins/footnotes")).default(),
  mentions: async () => new (await import("#richtext/plugins/mentions")).default(),
  "track-changes": async () => new (await import("#richtext/plugins/track-changes")).default(),

  // The whole document
  history: async (options?: HistoryPluginOptions) =>
    new (await import("#richtext/plugins/history")).default(options),
  templates: async () => new (await import("#richtext/plugins/templates")).default(),
  "html-viewer": async () => new (await import("#richtext/plugins/html-viewer")).default(),
  export: async () => new (await import("#richtext/plugins/export")).default(),
  responsive: async () => new (await import("#richtext/plugins/responsive")).default(),
  footer: async () => new (await import("#richtext/plugins/footer")).default(),
} satisfies Record<string, () => Promise<EditorPlugin>>;

/** For an editor without the plugin, to show tables as they were made. */
export const loadTableStyles = async () => (await import("./tables/styles/table-styles.ts")).tableStyles;

export type PluginName = keyof typeof pluginLoaders;

export const pluginNames = Object.keys(pluginLoaders) as PluginName[];

/** Loads the plugins side by side and uses them in the given order. Name "toolbar" first to get buttons. */
export async function loadPlugins(editor: HtmlEditor, names: readonly PluginName[]): Promise<void> {
  const unknown = names.find((name) => !Object.hasOwn(pluginLoaders, name));
  if (unknown !== undefined)
    throw new Error(`There is no plugin "${unknown}", only ${pluginNames.join(", ")}.`);
  const plugins = await Promise.all(names.map((name) => pluginLoaders[name]()));
  if (editor.isDestroyed()) return;
  for (const plugin of plugins) editor.use(plugin);
}
