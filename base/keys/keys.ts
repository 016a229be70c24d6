type KeyPress = Pick<KeyboardEvent, "key" | "code" | "ctrlKey" | "metaKey" | "altKey" | "shiftKey">;

/**
 * The key combination of an event: modifiers in the order mod, Alt, Shift, then the key, such as "mod+Shift+Z". "mod" is
 * Ctrl, or Command on a Mac.
 */
export function keysOf(event: KeyPress): string {
  const key = event.key.length === 1 ? characterOf(event) : event.key;
  const modifiers = [
    (event.ctrlKey || event.metaKey) && "mod",
    event.altKey && "Alt",
    event.shiftKey && key !== "Shift" && "Shift",
  ];
  return [...modifiers.filter(Boolean), key].join("+");
}

/**
 * The character of a key that types one, in upper case. Where the keyboard has another script, such as Greek, it is the
 * letter or digit that an English one has on the key.
 */
export const characterOf = ({ key, code }: Pick<KeyPress, "key" | "code">): string =>
  (key > "~" && /^(?:Key|Digit)(.)$/.exec(code)?.[1]) || key.toUpperCase();
