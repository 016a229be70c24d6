import type { ControlElement } from "./control-element.ts";
import { descendantControls } from "./control-tree.ts";

/**
 * A field cuts off what is longer than its line, and a page break cuts through the lines of a text area. So on paper
 * a copy, which wraps, stands in for each field that holds something.
 */
export function printWholeTexts(root: ControlElement): void {
  const copies: Element[] = [];
  const copy = (control: ControlElement) => {
    const field = "input" in control && control.input;
    if (!(field instanceof HTMLTextAreaElement || field instanceof HTMLInputElement) || !field.value) return;
    const text = document.createElement("div");
    text.className = `${field.className} kzr-printed-text`;
    text.style.cssText = field.style.cssText;
    text.textContent = field.value;
    field.after(text);
    copies.push(text);
  };
  const print = () => [root, ...descendantControls(root)].forEach(copy);
  window.addEventListener("beforeprint", print, { signal: root.signal });
  const clear = () => {
    for (const text of copies.splice(0)) text.remove();
  };
  window.addEventListener("afterprint", clear, { signal: root.signal });
}
