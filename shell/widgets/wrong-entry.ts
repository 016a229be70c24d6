/** Whether one of the inputs holds half a date or a wrong number, whose value reads as none. Goes to it, with its message. */
export function reportWrongEntry(inputs: Iterable<HTMLInputElement>): boolean {
  for (const input of inputs) {
    if (input.validity.customError) return !input.reportValidity();
  }
  return false;
}
