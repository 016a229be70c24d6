import { changeTag, unwrap } from "./nodes.ts";

/** Classes that show a passing state. They are never stored. */
const stateClasses = ["selected", "hover", "dragging", "tracked-insert"];

/** What the sizes 1 to 7 of a `font` element mean. */
const legacyFontSizes = ["x-small", "small", "medium", "large", "x-large", "xx-large", "xxx-large"];

/** Takes out what only editing puts into the markup. */
export function removeEditingMarks(root: DocumentFragment): void {
  // Children come first, so that nested bare spans go in one pass.
  for (const element of [...root.querySelectorAll("*")].reverse()) {
    if (
      /\b(resize-handle|table-loading-row)\b/.test(element.getAttribute("class") ?? "") ||
      isCopyButton(element)
    ) {
      element.remove();
      continue;
    }
    if (element.hasAttributes()) cleanAttributes(element);
    if (element.localName === "span" && !element.hasAttributes() && !element.firstElementChild)
      unwrap(element);
  }
  root.normalize();
}

/** The browser writes these when text is typed in place of formatted text. Loading would drop them. */
export function replaceLegacyElements(root: ParentNode): void {
  for (const strike of root.querySelectorAll("strike")) changeTag(strike, "s");
  for (const font of root.querySelectorAll("font")) {
    const { color, face, size } = font;
    for (const name of ["color", "face", "size"]) font.removeAttribute(name);
    const { style } = changeTag(font, "span");
    style.color ||= color;
    style.fontFamily ||= face;
    style.fontSize ||= legacyFontSizes[Number(size) - 1] ?? "";
  }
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
  // Browsers leave a blank at the end, which loading drops.
  const style = element.getAttribute("style");
  if (style && style !== style.trim()) element.setAttribute("style", style.trim());
}
