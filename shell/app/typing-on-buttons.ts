/** Within this many milliseconds, the next key belongs to the same text. */
const pause = 1000;

/**
 * Who goes on typing after a row's last cell has a button under the keys, often the one that deletes the row. The blanks and
 * the Enter of such a text don't press it.
 */
export function ignoreTypingOnButtons(): void {
  let typedOn: EventTarget | undefined;
  let typedAt = 0;
  const press = (event: KeyboardEvent) => {
    const { type, key, timeStamp } = event;
    const [target] = event.composedPath();
    if (!(target instanceof HTMLButtonElement) || event.ctrlKey || event.metaKey || event.altKey) return;
    const isWithinText = target === typedOn && timeStamp - typedAt < pause;
    if (isWithinText && (key === " " || key === "Enter")) event.preventDefault();
    // A key that is released may have been pressed in the field before.
    const isText = key.length === 1 && (key !== " " || isWithinText);
    if (type === "keydown" && isText) [typedOn, typedAt] = [target, timeStamp];
  };
  // Firefox presses a button when the blank is released.
  for (const type of ["keydown", "keyup"] as const) window.addEventListener(type, press, { capture: true });
}
