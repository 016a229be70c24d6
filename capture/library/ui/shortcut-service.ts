import { Stream } from "../base/stream.ts";

/** A key chord. `key` is the name that the keyboard event reports; the meta key is no part of a chord. */
export interface KeyDesc {
  key: string;
  altKey?: boolean;
  shiftKey?: boolean;
  ctrlKey?: boolean;
}

export interface KeyDef {
  keyDesc: KeyDesc;
  /** ENTEROPEN, EXITCLOSE, NEXTLOGICAL, PREVLOGICAL, UP, DOWN, LEFT or RIGHT, in any case. */
  navCommand?: string;
  /** True when it has handled the key. */
  actionDownCommand?: (event: KeyboardEvent) => boolean;
  /** False when the key must be swallowed. */
  testCommand?: (event: KeyboardEvent) => boolean;
}

export interface Shortcut {
  name: string;
  keyDesc: KeyDesc;
}

/** `pressed` may be a keyboard event. */
export const isSameChord = (chord: KeyDesc, pressed: KeyDesc & { code?: string }): boolean =>
  chord.key === keyOf(pressed) &&
  !chord.altKey === !pressed.altKey &&
  !chord.shiftKey === !pressed.shiftKey &&
  !chord.ctrlKey === !pressed.ctrlKey;

/** On a Mac, Alt makes a letter's key report another character, such as π for P. */
function keyOf({ key, altKey, code = "" }: KeyDesc & { code?: string }): string {
  const letter = altKey && !/^[a-z]$/i.test(key) && /^Key([A-Z])$/.exec(code)?.[1];
  return letter ? letter.toLowerCase() : key;
}

/** Reads a chord such as "Alt+Shift+Tab". */
export function chord(text: string): Required<KeyDesc> {
  const parts = text.split("+");
  const [altKey, shiftKey, ctrlKey] = [
    parts.includes("Alt"),
    parts.includes("Shift"),
    parts.includes("Ctrl"),
  ];
  return { key: parts.at(-1) ?? "", altKey, shiftKey, ctrlKey };
}

/** The chords avoid those that browsers keep for themselves, such as Alt+D, Alt+E and Alt+F. */
export const ShortcutTable: readonly Shortcut[] = Object.entries({
  "image.exit.save": "Ctrl+Enter",
  "image.exit.cancel": "Escape",
  "imgwidget.fitpage": "Alt+p",
  "imgwidget.fitwidth": "Alt+w",
  "imgwidget.navigatebyfield": "Alt+n",
  "imgwidget.navigatebyissue": "Alt+i",
  "imgwidget.nextnode": "Alt+PageDown",
  "imgwidget.previousnode": "Alt+PageUp",
  "imgwidget.suggest": "Alt+s",
  "imgwidget.editpopup": "F2",
  "imgwidget.zoomin": "Alt+ArrowUp",
  "imgwidget.zoomout": "Alt+ArrowDown",
  "imgwidget.highlightcaptured": "Alt+c",
}).map(([name, keys]) => ({ name, keyDesc: chord(keys) }));

/** The groups of key definitions that components add while they are shown, and the built-in named shortcuts. */
export class ShortcutService {
  /** All key definitions, after every change. */
  readonly localMapUpdateSubject$ = new Stream<KeyDef[]>();
  /** Newest first. */
  readonly #groups: { name: string; keyDef: readonly KeyDef[] }[] = [];

  addShortCuts(keyDef: readonly KeyDef[], name: string): void {
    if (!keyDef.length) return;
    this.#groups.unshift({ name, keyDef });
    this.localMapUpdateSubject$.next(this.getShortCuts());
  }

  /** Removes the newest group of this name. */
  removeShortCutByName(name: string): boolean {
    const index = this.#groups.findIndex((group) => group.name === name);
    if (index < 0) return false;
    this.#groups.splice(index, 1);
    this.localMapUpdateSubject$.next(this.getShortCuts());
    return true;
  }

  getShortCuts(): KeyDef[] {
    return this.#groups.flatMap(({ keyDef }) => keyDef);
  }

  getShortCutByName(name: string): Shortcut | undefined {
    return ShortcutTable.find((shortcut) => shortcut.name === name);
  }

  getShortcutsStartsWith(prefix: string): Shortcut[] {
    return ShortcutTable.filter(({ name }) => name.startsWith(prefix));
  }

  isKeyAShortcut(key: string, altKey = false, shiftKey = false, ctrlKey = false): boolean {
    return ShortcutTable.some(({ keyDesc }) => isSameChord(keyDesc, { key, altKey, shiftKey, ctrlKey }));
  }
}
