export type { CursorPosition } from "./cursor.ts";
export { HtmlEditor } from "./editor.ts";
export type { EditorEvents, EventHandler, FileDropDetail } from "./event-bus.ts";
export { bindHotkeys } from "./hotkeys.ts";

export { EditorLocaleManager } from "./locale-manager.ts";
export type { EditorMode, HtmlEditorOptions } from "./mount.ts";
export { NotificationManager } from "./notifications.ts";
export type { EditorPlugin, HotkeyRecord, HotkeyTable } from "./plugin-manager.ts";
export { addStyle, makePortable } from "./portable-markup.ts";
export { SelectionStore } from "./selection-store.ts";
export type { StyleCommand } from "./style-classes.ts";
export { writeCopied } from "./transfers.ts";
