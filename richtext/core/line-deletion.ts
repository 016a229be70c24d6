import { closestElement, hasContent, isBlank, isBlockElement } from "#richtext/html";
import { keepBlanksAt } from "./blanks.ts";
import { hasOnlyFormatClasses } from "./style-classes.ts";

/** Splitting or joining lines would tear these apart. The editor itself may stand in a cell of the host page. */
export const unsplittable =
  ".html-editor :is(pre, td, th, caption, summary, .table-cell, .table-header-cell, .code-block, .editor-block, .footnotes-section)";
export const headings = "h1, h2, h3, h4, h5, h6";
const textLines = `div, p, li, blockquote, ${headings}`;

/** Leaves the caret where the selection began; `deleteContents` alone leaves it between the lines. */
export function deleteSelected(range: Range): void {
  const { startContainer, startOffset } = range;
  const [first, last] = linesOf(range) ?? [];
  // A triple click only touches the second line, which stays.
  const isJoin = first && last && hasContent(selectedIn(last, range));
  range.deleteContents();
  if (isJoin) joinLines(first, last);
  range.setStart(startContainer, startOffset);
  range.collapse(true);
}

/**
 * Deletes from one line of text into another, as a key does. The browser would write the second line's look into the
 * first as inline styles.
 * @param isCaret Whether the key deletes from a caret on; a character is then the end of the first line.
 * @returns False where the browser should delete.
 */
export function deleteAcrossLines(range: Range, isCaret: boolean): boolean {
  const [first, last] = linesOf(range) ?? [];
  if (!first || !last || !(isCaret || hasContent(selectedIn(last, range)))) return false;
  if (!isCaret) {
    deleteSelected(range);
    if (hasContent(first)) keepBlanksAt(range);
    else first.replaceChildren(document.createElement("br"));
  } else if (showsLine(first)) {
    // It only held the line open, but would show once something follows.
    if (first.lastChild?.nodeName === "BR") first.lastChild.remove();
    const { startContainer, startOffset } = range;
    range.deleteContents();
    joinLines(first, last);
    range.setStart(startContainer, startOffset);
  } else {
    range.deleteContents();
    removeLine(first);
    range.setStart(last, 0);
  }
  range.collapse(true);
  joinTexts(range);
  return true;
}

/** Deletes a document that is selected whole, unless it is a single line, which keeps its look. */
export function deleteAll(container: HTMLElement, range: Range): boolean {
  const [first] = container.children;
  const isLine = container.childNodes.length === 1 && first && isTextLine(first as HTMLElement);
  if (isLine || !holdsAll(container, range)) return false;
  const line = document.createElement("div");
  line.append(document.createElement("br"));
  container.replaceChildren(line);
  range.setStart(line, 0);
  range.collapse(true);
  return true;
}

/** Whether the range leaves out nothing that shows. */
export function holdsAll(container: HTMLElement, range: Range): boolean {
  const { startContainer, startOffset, endContainer, endOffset } = range;
  // A quick look first, so that only the ends of a long document are copied.
  const isAtEnds =
    container.firstChild?.contains(startContainer) && container.lastChild?.contains(endContainer);
  if (range.collapsed || !(isAtEnds || startContainer === container || endContainer === container))
    return false;
  const [before, after] = [range.cloneRange(), range.cloneRange()];
  before.setStart(container, 0);
  before.setEnd(startContainer, startOffset);
  after.setStart(endContainer, endOffset);
  after.setEnd(container, container.childNodes.length);
  return [before, after].every((rest) => {
    const content = rest.cloneContents();
    return (
      isBlank(content.textContent) && !content.querySelector("img, hr, canvas, [contenteditable='false']")
    );
  });
}

/** Browsers don't always show a blank that is a text node of its own. The range moves along. */
export function joinTexts(range: Range): void {
  closestElement(range.startContainer, "*")?.normalize();
}

/** Holds more than the break that keeps an empty line open. */
export function showsLine(root: Element | DocumentFragment): boolean {
  return hasContent(root) || root.querySelectorAll("br").length > 1;
}

/** The two lines of text that a range starts and ends in. */
function linesOf(range: Range): [HTMLElement, HTMLElement] | undefined {
  const [first, last] = [range.startContainer, range.endContainer].map((node) => {
    const line = closestElement(node, textLines);
    return line && isTextLine(line) && !line.closest(unsplittable) ? line : undefined;
  });
  return first && last && first !== last ? [first, last] : undefined;
}

/** Holds no blocks, and no plugin owns it. */
export function isTextLine(element: HTMLElement): boolean {
  const isPlain = element.localName === "div" ? hasOnlyFormatClasses(element) : element.matches(textLines);
  return isPlain && element.isContentEditable && ![...element.children].some(isBlockElement);
}

function selectedIn(line: HTMLElement, range: Range): DocumentFragment {
  const part = range.cloneRange();
  part.setStart(line, 0);
  return part.cloneContents();
}

/** Moves the content of the second line to the end of the first. */
function joinLines(first: HTMLElement, last: HTMLElement): void {
  if (showsLine(last) || !first.hasChildNodes()) first.append(...last.childNodes);
  removeLine(last);
}

/** Together with a list or other wrapper that it leaves empty. */
function removeLine(line: HTMLElement): void {
  let emptied = line;
  while (emptied.parentElement?.childNodes.length === 1) emptied = emptied.parentElement;
  emptied.remove();
}
