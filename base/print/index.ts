/**
 * A field cuts off what is longer than its line, and a page break cuts through the lines of a text area. So on paper
 * a copy of the class `printed-text`, which wraps, stands in for each field that holds something.
 * @param findFields gives all fields; what else it gives is left alone
 */
export function printWholeTexts(findFields: () => Iterable<unknown>, signal: AbortSignal): void {
  const copies: Element[] = [];
  const print = () => {
    for (const field of findFields()) {
      if (!(field instanceof HTMLTextAreaElement || field instanceof HTMLInputElement)) continue;
      if (!field.value || field.type === "password") continue;
      const copy = document.createElement("div");
      copy.className = `${field.className} printed-text`;
      copy.style.cssText = field.style.cssText;
      copy.textContent = field.value;
      field.after(copy);
      copies.push(copy);
    }
  };
  const clear = () => {
    for (const copy of copies.splice(0)) copy.remove();
  };
  window.addEventListener("beforeprint", print, { signal });
  window.addEventListener("afterprint", clear, { signal });
}
