/**
 * Whether a key is part of composing a word, as in Japanese, Chinese or Korean: an arrow chooses its characters, and Enter
 * accepts it. All browsers give such keys the number 229. Safari has ended the composition when it sends the Enter; and on
 * phones, an Enter with another number is meant for the field, although the last word still counts as composed.
 */
export const isComposingKey = ({ key, keyCode, isComposing }: KeyboardEvent): boolean =>
  keyCode === 229 && (isComposing || key === "Enter");

/**
 * Keeps such keys from all listeners in `area`, so that none adds, sends or closes anything. To be called before others
 * listen there.
 */
export function ignoreComposingKeys(area: EventTarget): void {
  const ignore = (event: Event) => {
    if (isComposingKey(event as KeyboardEvent)) event.stopImmediatePropagation();
  };
  area.addEventListener("keydown", ignore, { capture: true });
}
