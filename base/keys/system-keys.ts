/** Whether Command takes the place of Ctrl. */
export const isMac = (): boolean => /Mac|iP(hone|ad)/.test(navigator.userAgent);

/** What the keyboard calls the key that `keysOf` names "mod". */
export const modKey = (): string => (isMac() ? "⌘" : "Ctrl");

/** A key combination as hints show it: "mod+Z" as "Ctrl Z". */
export const keysText = (keys: string): string => keys.replace("mod", modKey()).replaceAll("+", " ");

/** A MacBook's key for deleting is what others call Backspace. */
export const isDeletion = ({ key }: Pick<KeyboardEvent, "key">): boolean =>
  key === "Delete" || (key === "Backspace" && isMac());
