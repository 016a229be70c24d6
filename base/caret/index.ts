/**
 * Shows a number without groups in a field that gets the focus. The Tab key selects all of it, and a click places the
 * caret at the same digit. Browsers do that after the focus event, and give up where the text has changed.
 */
export function dropGroups(
  input: HTMLInputElement | HTMLTextAreaElement,
  text: string,
  onDropped: () => void,
): void {
  const drop = (from: number, to: number) => {
    onDropped();
    input.value = text;
    input.setSelectionRange(from, to);
  };
  const placeCaret = () => {
    const { value, selectionStart, selectionEnd } = input;
    const countKept = (end: number | null) =>
      [...value.slice(0, end ?? 0)].filter((sign) => text.includes(sign)).length;
    if (input.matches(":focus")) drop(countKept(selectionStart), countKept(selectionEnd));
  };
  if (input.matches(":active")) addEventListener("mouseup", placeCaret, { capture: true, once: true });
  else drop(0, text.length);
}
