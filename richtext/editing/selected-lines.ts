import { closestElement, isBlank, isText, unwrap } from "#richtext/html";
import { coverAtoms } from "./deletion.ts";
import { dropFirstBreak, leaveLine, leaveTextOnly, passMarker } from "./insertion.ts";
import { dropPlaceholder, isBare, isLine, isOpen, lineAt, splitElement } from "./lines.ts";
import { areaOf, frameAround, isBlock, isInLabel, leavesOf } from "./structure.ts";

/** What is selected of each line that shows something there, without tearing an atom. */
export function selectedLines(selected: Range): Range[] {
  const range = selected.cloneRange();
  if (range.collapsed) return [];
  coverAtoms(range);
  const lines: Range[] = [];
  let currentBlock: Node | undefined;
  for (const leaf of leavesOf(closestElement(range.commonAncestorContainer, "*") ?? range.startContainer)) {
    if (!range.intersectsNode(leaf)) continue;
    if (isBlock(leaf) || leaf.nodeName === "BR") {
      currentBlock = undefined;
      continue;
    }
    const line = range.cloneRange();
    if (leaf !== range.startContainer) line.setStartBefore(leaf);
    if (leaf !== range.endContainer) line.setEndAfter(leaf);
    // The header of a code block isn't stored as it shows.
    if ((isText(leaf) && isBlank(line.toString())) || isInLabel(leaf)) continue;
    const block = blockOf(leaf);
    if (block === currentBlock) lines.at(-1)?.setEnd(line.endContainer, line.endOffset);
    else lines.push(line);
    currentBlock = block;
  }
  return lines;
}

/** Puts an element around what is selected of each line. The first range becomes the caret behind the last one. */
export function wrapLines(range: Range, create: () => HTMLElement, further: Range[] = []): HTMLElement[] {
  const wrappers = [range, ...further].flatMap(selectedLines).map((line) => {
    const wrapper = create();
    coverElements(line);
    wrapper.append(line.extractContents());
    if (wrapper.localName === "a") {
      // Stored markup can't have a link in a link.
      wrapper.querySelectorAll("a").forEach(unwrap);
      const link = closestElement(line.startContainer, ".html-editor a");
      if (link) splitElement(line, link);
    }
    line.insertNode(wrapper);
    return wrapper;
  });
  const last = wrappers.at(-1);
  if (last) range.setStartAfter(last);
  range.collapse(!!last);
  return wrappers;
}

/**
 * Takes the range's content out with the lines around it, and leaves the range where they were, for a block to take
 * their place. It ends with the isolated element that it starts in, and before one that it only reaches into.
 */
export function takeLines(range: Range): DocumentFragment {
  leaveTextOnly(range);
  coverAtoms(range);
  const area = areaOf(range.startContainer);
  if (area && !area.contains(range.endContainer)) range.setEnd(area, area.childNodes.length);
  for (let node: Element | null | undefined; ; range.setEndBefore(node)) {
    node = areaOf(range.endContainer);
    if (node === area) node = frameAround(range.endContainer);
    if (!node) break;
  }
  const [start, end] = [range.cloneRange(), range.cloneRange()];
  start.collapse(true);
  end.collapse(false);
  passMarker(end);
  if (isLine(lineAt(end))) {
    dropPlaceholder(end);
    dropFirstBreak(leaveLine(end));
  }
  // An atom shows, so that no line that holds it is taken for empty.
  const border = document.createElement("img");
  end.insertNode(border);
  if (isLine(lineAt(start))) leaveLine(start);
  range.setStart(start.startContainer, start.startOffset);
  range.setEndBefore(border);
  border.remove();
  const lines = range.extractContents();
  const { childNodes } = range.startContainer;
  for (const half of [childNodes[range.startOffset - 1], childNodes[range.startOffset]])
    if (isOpen(half) && isBare(half)) half.remove();
  return lines;
}

/** Takes in whole elements instead of all that is in them, which would leave them empty. */
function coverElements(range: Range): void {
  const { commonAncestorContainer: common } = range;
  const lengthOf = (node: Node) => (isText(node) ? node.length : node.childNodes.length);
  while (range.startContainer !== common && range.startOffset === 0)
    range.setStartBefore(range.startContainer);
  while (range.endContainer !== common && range.endOffset === lengthOf(range.endContainer))
    range.setEndAfter(range.endContainer);
}

function blockOf(node: Node): Node {
  return isBlock(node) || !node.parentNode ? node : blockOf(node.parentNode);
}
