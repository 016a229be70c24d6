import { closestElement, hasContent, isBlank, isBlockElement, isElement, isText } from "#richtext/html";

// The lines of a document are the children of the content area. Each function that edits leaves `range` as the caret.

/** Splitting the line would tear these apart, so Enter only breaks the line within them. */
const unsplittable = "pre, td, th, .table-cell, .table-header-cell, .code-block, .editor-block";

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

/** What Enter does outside lists. */
export function breakLine(container: HTMLElement, range: Range): void {
  deleteSelected(range);
  const { startContainer, startOffset } = range;
  const enclosing = closestElement(startContainer, unsplittable);
  if (enclosing && container.contains(enclosing)) {
    insertText(range, "\n");
    return;
  }
  const next = createEmptyLine();
  const top = topLevelNode(container, startContainer);
  if (top) {
    const line = isElement(top) && isBlockElement(top) ? top : wrapInLine(top);
    range.setStart(startContainer, startOffset);
    range.setEnd(line, line.childNodes.length);
    const tail = range.extractContents();
    if (hasContent(tail)) next.replaceChildren(tail);
    if (!hasContent(line)) line.replaceChildren(document.createElement("br"));
    line.after(next);
  } else range.insertNode(next);
  range.setStart(next, 0);
  range.collapse(true);
}

/** Replaces the range by plain text, whose line breaks stay visible. */
export function insertText(range: Range, text: string): void {
  deleteSelected(range);
  const isPreformatted = closestElement(range.startContainer, "pre") !== null;
  const createBreak = () => (isPreformatted ? new Text("\n") : document.createElement("br"));
  const nodes = document.createDocumentFragment();
  for (const part of text.split(/(\r\n?|\n)/)) {
    if (part !== "") nodes.append(/^[\r\n]/.test(part) ? createBreak() : part);
  }
  const last = nodes.lastChild;
  insertNodes(range, nodes);
  // A break at the very end of a block opens no line for the caret.
  if (last && /[\r\n]$/.test(text) && endsBlock(last)) last.after(createBreak());
}

export function insertNodes(range: Range, content: Node): void {
  const last = content.nodeType === Node.DOCUMENT_FRAGMENT_NODE ? content.lastChild : content;
  deleteSelected(range);
  if (!last) return;
  if ([content, ...content.childNodes].some(isBlockElement)) leaveParagraph(range);
  range.insertNode(content);
  range.setStartAfter(last);
  range.collapse(true);
}

/** Splits a `p` at the caret, which ends up between the halves: stored markup can't have a block in a paragraph. */
function leaveParagraph(range: Range): void {
  const paragraph = closestElement(range.startContainer, ".html-editor p");
  if (!paragraph) return;
  range.setEndAfter(paragraph);
  const tail = range.extractContents();
  tail.firstElementChild?.removeAttribute("id");
  if (!hasContent(tail)) tail.firstElementChild?.replaceChildren(document.createElement("br"));
  paragraph.after(tail);
  if (!hasContent(paragraph)) paragraph.remove();
}

/** Leaves the caret where the selection began; `deleteContents` alone leaves it between the lines. */
function deleteSelected(range: Range): void {
  const { startContainer, startOffset } = range;
  range.deleteContents();
  range.setStart(startContainer, startOffset);
  range.collapse(true);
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

function createEmptyLine(): HTMLElement {
  const line = document.createElement("div");
  line.append(document.createElement("br"));
  return line;
}
