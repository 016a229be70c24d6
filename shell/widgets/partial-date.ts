/**
 * Whether one of the inputs holds only part of a date, such as a day without its time, whose value reads as empty. Goes
 * to it, with the browser's message.
 */
export function reportPartialDate(inputs: Iterable<HTMLInputElement>): boolean {
  for (const input of inputs) {
    if (input.validity.badInput) return !input.reportValidity();
  }
  return false;
}
