import { characterOf, isMac } from "#base/keys";
import { defineSlice } from "./actions.ts";

/** The keys of each shortcut, as `KeyboardEvent.key` names them. "Ctrl" is the Command key on a Mac. */
const bindings = {
  activate: ["Enter", " "],
  cancel: ["Escape"],
  closeModal: ["Escape"],
  closeMenu: ["Escape"],
  selectAll: ["Ctrl+a"],
  search: ["Ctrl+f"],
  nextHit: ["F3", "Ctrl+g"],
  previousHit: ["Shift+F3", "Ctrl+Shift+g"],
  zoomIn: ["+", "=", "Ctrl++", "Ctrl+="],
  zoomOut: ["-", "Ctrl+-"],
  actualSize: ["Ctrl+0"],
  fitWidth: ["w"],
  fitPage: ["f"],
  rotateClockwise: ["r"],
  rotateCounterclockwise: ["Shift+r"],
  nextPage: ["n", "Ctrl+ArrowDown"],
  previousPage: ["p", "Ctrl+ArrowUp"],
  firstPage: ["Home", "Ctrl+Home"],
  lastPage: ["End", "Ctrl+End"],
  deleteSelection: ["Delete", "Backspace"],
  save: ["Ctrl+s"],
};

export type ShortcutName = keyof typeof bindings;

export const shortcuts = defineSlice<Record<ShortcutName, string[]>>("shortcuts", bindings, () => {});

type KeyPress = Pick<KeyboardEvent, "key" | "code" | "ctrlKey" | "metaKey" | "shiftKey" | "altKey">;

export function matchesShortcut(keys: string[], event: KeyPress): boolean {
  const { ctrlKey, metaKey, shiftKey, altKey } = event;
  const key = event.key.length === 1 ? characterOf(event).toLowerCase() : event.key;
  // Which signs need Shift depends on the keyboard.
  const isSign = /^[^a-z ]$/.test(key);
  // On a Mac, Ctrl with a letter moves the caret in fields.
  const [command, other] = isMac() ? [metaKey, ctrlKey] : [ctrlKey, metaKey];
  const modifiers = `${command ? "Ctrl+" : ""}${shiftKey && !isSign ? "Shift+" : ""}`;
  return !altKey && !other && keys.includes(modifiers + key);
}
