import type { EditorPlugin, HtmlEditor } from "#richtext/core";
import type { HistoryPluginOptions } from "#richtext/plugins/history";
import type { TablePluginOptions } from "#richtext/tables";
import { ToolbarDividerPlugin, ToolbarPlugin } from "#richtext/ui";

/** Each plugin by its name, in the order of the toolbar. A plugin's code is loaded when it is first asked for. */
export const pluginLoaders = {
  toolbar: async () => new ToolbarPlugin(),
  "toolbar-divider": async () => new ToolbarDividerPlugin(),

  // Text formatting
  alignment: async () => new (await import("#richtext/plugins/alignment")).AlignmentPlugin(),
  typography: async () => new (await import("#richtext/plugins/typography")).TypographyPlugin(),
  font: async () => new (await import("#richtext/plugins/font")).FontPlugin(),
  color: async () => new (await import("#richtext/plugins/color")).ColorPlugin(),
  lists: async () => new (await import("#richtext/plugins/lists")).ListsPlugin(),
  link: async () => new (await import("#richtext/plugins/link")).LinkPlugin(),
  "anchor-links": async () => new (await import("#richtext/plugins/anchor-links")).AnchorLinksPlugin(),
  "block-style": async () => new (await import("#richtext/plugins/block-style")).BlockStylePlugin(),

  // Tables
  table: async (options?: TablePluginOptions) => new (await import("#richtext/tables")).TablePlugin(options),

  // Blocks, code and charts
  block: async () => new (await import("#richtext/plugins/block")).BlockPlugin(),
  "code-block": async () => new (await import("#richtext/plugins/code-block")).CodeBlockPlugin(),
  charts: async () => new (await import("#richtext/charts")).ChartsPlugin(),

  // Annotations
  comments: async () => new (await import("#richtext/plugins/comments")).CommentsPlugin(),
  footnotes: async () => new (await import("#richtext/plugins/footnotes")).FootnotesPlugin(),
  mentions: async () => new (await import("#richtext/plugins/mentions")).MentionsPlugin(),
  "track-changes": async () => new (await import("#richtext/plugins/track-changes")).TrackChangesPlugin(),

  // The whole document
  history: async (options?: HistoryPluginOptions) =>
    new (await import("#richtext/plugins/history")).HistoryPlugin(options),
  templates: async () => new (await import("#richtext/plugins/templates")).TemplatesPlugin(),
  "html-viewer": async () => new (await import("#richtext/plugins/html-viewer")).HtmlViewerPlugin(),
  export: async () => new (await import("#richtext/plugins/export")).ExportPlugin(),
  responsive: async () => new (await import("#richtext/plugins/responsive")).ResponsivePlugin(),
  footer: async () => new (await import("#richtext/plugins/footer")).FooterPlugin(),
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
