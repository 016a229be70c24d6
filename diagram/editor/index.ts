export { type Command, isTyping, keysOf } from "./command.ts";
export { Editor } from "./editor.ts";
export type { EditorEvents, Highlight, Overlay, OverlayPosition } from "./events.ts";
export type { Plugin } from "./plugin.ts";
export { trackPointer } from "./track-pointer.ts";
