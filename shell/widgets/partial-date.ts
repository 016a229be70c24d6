/** Whether one of the inputs holds only part of a date, whose value reads as none. Goes to it, with its message. */
export function reportPartialDate(inputs: Iterable<HTMLInputElement>): boolean {
  for (const input of inputs) {
    if (input.validity.customError) return !input.reportValidity();
  }
  return false;
}
