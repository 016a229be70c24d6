import { topLevelNode } from "#richtext/editing";
import { closestElement, hasContent, isBlockElement, isElement } from "#richtext/html";
import { hasOnlyFormatClasses, isFormatSpan } from "./style-classes.ts";

/** A line, or markup within one. It can be cut in two, unlike a list, a table or a plugin's block. */
export function isTextWrapper(element: Element): boolean {
  if (element.matches("div, pre"))
    return hasOnlyFormatClasses(element) && !element.hasAttribute("contenteditable");
  return !isBlockElement(element) || element.matches("p, h1, h2, h3, h4, h5, h6, blockquote");
}

/**
 * Takes the range's content out with the markup around it, and splits the lines at its ends. The range is left
 * between the lines, where a block can go. It ends with the cell or item that it starts in, and before one that it
 * only reaches into.
 */
export function extractLines(container: HTMLElement, range: Range): DocumentFragment {
  leaveCodeBlock(range);
  const host = findHost(container, range.startContainer);
  if (!host.contains(range.endContainer)) range.setEnd(host, host.childNodes.length);
  while (findHost(container, range.endContainer) !== host)
    range.setEndBefore(findHost(container, range.endContainer));

  const firstLine = topLevelNode(host, range.startContainer);
  const lastLine = topLevelNode(host, range.endContainer);
  const tail = range.cloneRange();
  tail.collapse(false);
  if (lastLine) tail.setEndAfter(lastLine);
  const rest = tail.extractContents();
  if (lastLine) range.setEndAfter(lastLine);
  const content = range.extractContents();
  if (firstLine) range.setStartAfter(firstLine);

  for (const part of [content, rest, ...(isElement(firstLine) ? [firstLine] : [])]) removeEmptyHalves(part);
  if (isElement(firstLine) && !hasContent(firstLine)) firstLine.remove();
  if (hasContent(rest)) {
    removeLeadingBreak(rest);
    range.insertNode(rest);
  }
  range.collapse(true);
  return content;
}

/** Editing a code block keeps only its text, so a range in one becomes a caret after it, where a block can go. */
function leaveCodeBlock(range: Range): void {
  const codeBlock = closestElement(range.startContainer, ".html-editor .code-block");
  if (!codeBlock) return;
  range.setStartAfter(codeBlock);
  range.collapse(true);
}

/** The nearest element that can hold blocks and must stay whole. */
function findHost(container: HTMLElement, node: Node): HTMLElement {
  let host = closestElement(node, "*");
  while (host && host !== container && isTextWrapper(host)) host = host.parentElement;
  return host ?? container;
}

/** Splitting at the edge of a link or a format leaves a copy without content. */
function removeEmptyHalves(root: ParentNode): void {
  for (const element of [...root.querySelectorAll("a[href], b, strong, i, em, u, s, span")].reverse()) {
    const isEmpty = element.textContent === "" && !element.firstElementChild;
    if (isEmpty && (element.localName !== "span" || isFormatSpan(element))) element.remove();
  }
}

/** After a block, the break that ended the extracted text would show as an empty line. */
function removeLeadingBreak(rest: DocumentFragment): void {
  rest.normalize();
  let first = rest.firstChild;
  while (first?.firstChild) first = first.firstChild;
  if (first?.nodeName === "BR") first.remove();
}
