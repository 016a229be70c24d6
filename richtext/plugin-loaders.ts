import type { EditorPlugin, HtmlEditor } from "#richtext/core";
import { ToolbarDividerPlugin, ToolbarPlugin } from "#richtext/ui";

/** Makes a plugin from a module whose default export is its class. */
const load =
  <Options extends unknown[], Plugin>(
    importModule: () => Promise<{ default: new (...options: Options) => Plugin }>,
  ) =>
  async (...options: Options) =>
    new (await importModule()).default(...options);

/**
 * Each plugin by its name, in the order of the toolbar. A plugin's code is loaded when it is first asked for. It is the
 * default export, since every editor would load the names.
 */
export const pluginLoaders = {
  toolbar: async () => new ToolbarPlugin(),
  "toolbar-divider": async () => new ToolbarDividerPlugin(),

  // Text formatting
  alignment: load(() => import("#richtext/plugins/alignment")),
  typography: load(() => import("#richtext/plugins/typography")),
  font: load(() => import("#richtext/plugins/font")),
  color: load(() => import("#richtext/plugins/color")),
  lists: load(() => import("#richtext/plugins/lists")),
  link: load(() => import("#richtext/plugins/link")),
  "anchor-links": load(() => import("#richtext/plugins/anchor-links")),
  "block-style": load(() => import("#richtext/plugins/block-style")),

  // Tables
  table: load(() => import("#richtext/tables")),

  // Blocks, code and charts
  block: load(() => import("#richtext/plugins/block")),
  "code-block": load(() => import("#richtext/plugins/code-block")),
  charts: load(() => import("#richtext/charts")),

  // Annotations
  comments: load(() => import("#richtext/plugins/comments")),
  footnotes: load(() => import("#richtext/plugins/footnotes")),
  mentions: load(() => import("#richtext/plugins/mentions")),
  "track-changes": load(() => import("#richtext/plugins/track-changes")),

  // The whole document
  history: load(() => import("#richtext/plugins/history")),
  templates: load(() => import("#richtext/plugins/templates")),
  "html-viewer": load(() => import("#richtext/plugins/html-viewer")),
  export: load(() => import("#richtext/plugins/export")),
  responsive: load(() => import("#richtext/plugins/responsive")),
  footer: load(() => import("#richtext/plugins/footer")),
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
