export { type Command, isTyping } from "./command.ts";
export { Editor, type EditorOptions } from "./editor.ts";
export type {
  EditorEvent,
  EditorEvents,
  EventSubject,
  Highlight,
  Overlay,
  OverlayPosition,
} from "./events.ts";
export type { Plugin, PluginDescriptor } from "./plugin.ts";
export { trackPointer } from "./track-pointer.ts";
