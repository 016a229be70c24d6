/** The events that `editNumber` is to be called for. */
export const numberEvents = ["keydown", "beforeinput", "dblclick"] as const;

/**
 * Takes the groups out of a number when it is first edited: "5,120" without a digit would be no number, or another one.
 * Until then the text stays as it is, so that browsers place the caret and select as in any field.
 * @param text the number without groups; undefined when the field shows what is being typed
 * @returns whether the field's text has changed
 */
export function editNumber(event: Event, text: string | undefined): boolean {
  const input = event.target as HTMLInputElement;
  // Browsers end a word at some signs, and typing would then replace only a part of the number.
  if (event.type === "dblclick") input.select();
  if (text === undefined || text === input.value || input.readOnly || !isEdit(event)) return false;
  const { value, selectionStart, selectionEnd } = input;
  const countKept = (end: number | null) =>
    [...value.slice(0, end ?? 0)].filter((sign) => text.includes(sign)).length;
  input.value = text;
  input.setSelectionRange(countKept(selectionStart), countKept(selectionEnd));
  return true;
}

/** Firefox deletes nothing when the text changes as late as in "beforeinput". */
const isEdit = (event: Event): boolean =>
  event.type === "beforeinput" ||
  (event instanceof KeyboardEvent && (event.key === "Backspace" || event.key === "Delete"));
