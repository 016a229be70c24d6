import {
  closestElement,
  hasContent,
  isBlank,
  isBlockElement,
  isElement,
  isText,
  textNodesOf,
} from "#richtext/html";
import { collapsesBlanks, keepBlanks, textBeside, textWithBlanks } from "./blanks.ts";
import { deleteSelected, headings, isTextLine, joinTexts, showsLine, unsplittable } from "./line-deletion.ts";

// The lines of a document are the children of the content area. Each function that edits leaves `range` as the caret.

/** The child of the content area that holds the node. */
export function topLevelNode(container: HTMLElement, node: Node): ChildNode | undefined {
  let current: Node | null = node;
  while (current && current.parentNode !== container) current = current.parentNode;
  return (current as ChildNode | null) ?? undefined;
}

/** The normal form: no loose text, and at least one line. */
export function normalizeLines(container: HTMLElement): void {
  for (const node of [...container.childNodes]) {
    if (!isText(node) || node.parentNode !== container || node.length === 0) continue;
    if (!isBlank(node.data) || (isInline(node.previousSibling) && isInline(node.nextSibling)))
      wrapInLine(node);
    else node.remove();
  }
  if (!container.hasChildNodes()) container.append(createEmptyLine());
}

/** Puts loose text into a line, together with the inline nodes around it: `he<b>ll</b>o` stays one word. */
export function wrapInLine(node: ChildNode): HTMLElement {
  let first = node;
  while (isInline(first.previousSibling)) first = first.previousSibling;
  const line = document.createElement("div");
  first.before(line);
  while (isInline(line.nextSibling)) line.append(line.nextSibling);
  return line;
}

/** What Enter does, except at the end of a list's item. */
export function breakLine(container: HTMLElement, range: Range): void {
  deleteSelected(range);
  const { startContainer, startOffset } = range;
  const enclosing = closestElement(startContainer, `${unsplittable}, .html-editor li`);
  const item = enclosing?.localName === "li" ? enclosing : undefined;
  if (enclosing && !item) {
    if (!leavePreformatted(range, enclosing)) insertText(range, "\n");
    return;
  }
  const next = createEmptyLine(item);
  let caretParent: Node = next;
  const top = item ?? topLevelNode(container, startContainer);
  if (top) {
    const line = isElement(top) && isBlockElement(top) ? top : wrapInLine(top);
    const cut = elementsAround(startContainer, line);
    range.setStart(startContainer, startOffset);
    range.setEnd(line, line.childNodes.length);
    const tail = range.extractContents();
    // The last break of a line only holds it open. One before the caret showed, and needs such a break now.
    const lastBreak = [...line.querySelectorAll("br")].at(-1);
    if (lastBreak && endsBlock(lastBreak) && (hasContent(tail) || tail.querySelector("br")))
      lastBreak.after(document.createElement("br"));
    if (showsLine(tail)) {
      next.replaceChildren(tail);
      caretParent = tidyHalves(cut, next);
      // A nested list needs a line above it.
      const first = [...next.childNodes].find((node) => !isText(node) || !isBlank(node.data));
      if (isElement(first) && first.matches("ul, ol")) next.prepend(document.createElement("br"));
    }
    if (!hasContent(line) && !lastBreak) line.replaceChildren(document.createElement("br"));
    line.after(next);
    const hasText = (text: Text) => text.length > 0;
    keepBlanks(textNodesOf(line).findLast(hasText), undefined);
    keepBlanks(undefined, textNodesOf(next).find(hasText));
  } else range.insertNode(next);
  range.setStart(caretParent, 0);
  range.collapse(true);
}

/** Enter on an empty last line of preformatted text takes that line out of it. */
function leavePreformatted(range: Range, element: HTMLElement): boolean {
  if (element.localName !== "pre" || closestElement(element.parentNode, unsplittable)) return false;
  const textOf = (part: Range) => {
    const content = part.cloneContents();
    for (const lineBreak of content.querySelectorAll("br")) lineBreak.replaceWith("\n");
    return content.textContent;
  };
  const [before, after] = [range.cloneRange(), range.cloneRange()];
  before.setStart(element, 0);
  after.setEnd(element, element.childNodes.length);
  if (!textOf(before).endsWith("\n") || textOf(after) !== "\n") return false;
  after.deleteContents();
  for (const lineBreak of element.querySelectorAll("br")) lineBreak.replaceWith("\n");
  const last = textNodesOf(element).findLast(({ length }) => length > 0);
  last?.deleteData(last.length - 1, 1);
  const line = createEmptyLine();
  element.after(line);
  range.setStart(line, 0);
  range.collapse(true);
  return true;
}

/** Replaces the range by plain text, whose line breaks, blanks and tabs stay visible. */
export function insertText(range: Range, text: string): void {
  deleteSelected(range);
  const isPreformatted = closestElement(range.startContainer, "pre") !== null;
  const createBreak = () => (isPreformatted ? new Text("\n") : document.createElement("br"));
  const toNodes = collapsesBlanks(range.startContainer) ? textWithBlanks : (part: string) => [new Text(part)];
  const nodes: ChildNode[] = text
    .split(/(\r\n?|\n)/)
    .filter(Boolean)
    .flatMap((part) => (/^[\r\n]/.test(part) ? createBreak() : toNodes(part)));
  const [first, last] = [nodes[0], nodes.at(-1)];
  if (!first || !last) return;
  const fragment = document.createDocumentFragment();
  fragment.append(...nodes);
  insertNodes(range, fragment);
  const texts = nodes.map((node) => (isText(node) ? node : textNodesOf(node)[0]));
  const neighbors = [textBeside(first, "previousSibling"), ...texts, textBeside(last, "nextSibling")];
  for (const [index, next] of neighbors.entries()) if (index > 0) keepBlanks(neighbors[index - 1], next);
  // A break at the very end of a block opens no line for the caret.
  if (/[\r\n]$/.test(text) && endsBlock(last)) last.after(createBreak());
  joinTexts(range);
}

/** Stored markup can't have a block in a paragraph or a link in a link, and a heading would enlarge it, so those are split. */
export function insertNodes(range: Range, content: Node): void {
  const nodes = document.createDocumentFragment();
  nodes.append(content);
  const last = nodes.lastChild;
  deleteSelected(range);
  if (!last) return;
  if (![...nodes.childNodes].some(isBlockElement)) enterLine(range);
  else splitAtCaret(range, `p, ${headings}`);
  if (nodes.querySelector("a")) splitAtCaret(range, "a");
  range.insertNode(nodes);
  range.setStartAfter(last);
  range.collapse(true);
}

/** A caret between the lines moves into the next line of text. */
function enterLine(range: Range): void {
  const { startContainer, startOffset } = range;
  const next = startContainer.childNodes[startOffset];
  if (
    isElement(startContainer) &&
    startContainer.matches(".html-editor") &&
    isElement(next) &&
    isTextLine(next)
  )
    range.setStart(next, 0);
}

/** Splits the matching element around the caret, which ends up between the halves. */
function splitAtCaret(range: Range, selector: string): void {
  const element = closestElement(range.startContainer, `.html-editor :is(${selector})`);
  if (!element) return;
  range.setEndAfter(element);
  const tail = range.extractContents().firstElementChild;
  if (tail && (hasContent(tail) || isBlockElement(tail))) {
    if (!hasContent(tail)) tail.replaceChildren(document.createElement("br"));
    if (hasContent(element)) tail.removeAttribute("id");
    element.after(tail);
  }
  if (!hasContent(element)) element.remove();
}

/** The elements between a node and its line, outermost first, with the node itself if it is one. */
function elementsAround(node: Node, line: HTMLElement): HTMLElement[] {
  const element = closestElement(node, "*");
  return element && element !== line && line.contains(element)
    ? [...elementsAround(element.parentNode ?? line, line), element]
    : [];
}

/**
 * After a split, the new line starts with a copy of each element that was cut. An id stays on one half; an empty half
 * goes, or gets a line of its own if it is a block.
 * @returns The innermost block at the start of the new line.
 */
function tidyHalves(cut: HTMLElement[], line: HTMLElement): HTMLElement {
  const [head, ...inner] = cut;
  const tail = line.firstChild;
  if (!head || !isElement(tail)) return line;
  const innermost = tidyHalves(inner, tail);
  for (const half of [head, tail].filter((half) => !hasContent(half) && !half.querySelector("br"))) {
    if (isBlockElement(half)) half.append(document.createElement("br"));
    else if (half.textContent === "") half.remove();
  }
  if (head.parentNode) tail.removeAttribute("id");
  return isBlockElement(innermost) ? innermost : line;
}

function endsBlock(node: Node): boolean {
  for (let next = node.nextSibling; next; next = next.nextSibling) {
    if (isBlockElement(next)) return true;
    if (isElement(next) || next.textContent !== "") return false;
  }
  return !node.parentNode || isBlockElement(node.parentNode) || endsBlock(node.parentNode);
}

function isInline(node: ChildNode | null): node is ChildNode {
  return node !== null && !isBlockElement(node);
}

/** Of the same kind as the item of a list, if one is given. */
export function createEmptyLine(item?: HTMLElement): HTMLElement {
  const line = (item?.cloneNode() as HTMLElement | undefined) ?? document.createElement("div");
  line.removeAttribute("id");
  line.append(document.createElement("br"));
  return line;
}
