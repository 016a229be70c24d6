export {
  bindHotkeys,
  type CursorPosition,
  type EditorEvents,
  EditorLocaleManager,
  type EditorMode,
  type EditorPlugin,
  type FileDropDetail,
  type HotkeyRecord,
  type HotkeyTable,
  HtmlEditor,
  type HtmlEditorOptions,
  NotificationManager,
  SelectionStore,
} from "#richtext/core";
export { HtmlInputSanitizer, HtmlOutputFormatter, sanitizeLinkUrl } from "#richtext/html";
export type { default as HistoryPlugin } from "#richtext/plugins/history";
export {
  loadPlugins,
  loadTableStyles,
  type PluginName,
  pluginLoaders,
  pluginNames,
} from "./plugin-loaders.ts";
