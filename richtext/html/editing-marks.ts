import { unwrap } from "./nodes.ts";

/** Classes that show a passing state. They are never stored. */
const stateClasses = ["selected", "hover", "dragging", "tracked-insert"];

/** Takes out what only editing puts into the markup. */
export function removeEditingMarks(root: DocumentFragment): void {
  // Children come first, so that nested bare spans go in one pass.
  for (const element of [...root.querySelectorAll("*")].reverse()) {
    if (/\bresize-handle\b/.test(element.getAttribute("class") ?? "") || isCopyButton(element)) {
      element.remove();
      continue;
    }
    if (element.hasAttributes()) cleanAttributes(element);
    if (element.localName === "span" && !element.hasAttributes() && !element.firstElementChild)
      unwrap(element);
  }
  root.normalize();
}

function isCopyButton(element: Element): boolean {
  return element.localName === "button" && element.matches(".code-header > .copy-button");
}

function cleanAttributes(element: Element): void {
  const removeIf = (name: string, value: RegExp) => {
    if (element.hasAttribute(name) && value.test(element.getAttribute(name) ?? ""))
      element.removeAttribute(name);
  };
  element.classList.remove(...stateClasses);
  if (element.classList.contains("editor-block")) element.classList.remove("active");
  removeIf("draggable", /^true$/);
  removeIf("contenteditable", /^true$/);
  removeIf("class", /^\s*$/);
  removeIf("style", /^\s*(position:\s*relative;)?$/);
}
