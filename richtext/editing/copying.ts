import { closestElement, isElement } from "#richtext/html";
import { keepBreaks } from "./blanks.ts";
import { coverAtoms, leaveTouchedAreas, leaveTouchedLine, takesContent } from "./deletion.ts";
import { isFormat } from "./formats.ts";
import { isList, isOpen } from "./lines.ts";
import { isAtom, isBlock, isFrame, isIsolated, isRoot, labelAround, labels, leavesOf } from "./structure.ts";

/**
 * The selected nodes as markup, together with what gives them their meaning: formats, the list, the table of cells. Lines
 * that were selected whole, up to the start of the next one, are followed by an empty element.
 */
export function copyRange(selected: Range): string {
  const range = selected.cloneRange();
  // Keys can extend a selection into a label, which comes whole or not at all.
  const reached = closestElement(range.startContainer, labels);
  if (reached && !takesContent(range)) return "";
  if (reached) range.setStartBefore(reached);
  leaveTouchedAreas(range);
  coverAtoms(range);
  // Behind the last line, no next one starts.
  const isEnd = isRoot(range.endContainer) && !range.endContainer.childNodes[range.endOffset];
  const isWhole = !isEnd && leaveTouchedLine(range);
  if (isWhole) endBehindLine(range);
  const holder = document.createElement("div");
  holder.append(range.cloneContents());
  keepBreaks(holder, range.commonAncestorContainer);
  // It starts behind a line that an item or a cell holds without an element of its own.
  let start: Node = holder;
  while (isOpen(start.firstChild)) start = start.firstChild;
  const [first, next] = start.childNodes;
  const isEmpty = first?.textContent === "" && ![first, ...leavesOf(first)].some(isAtom);
  if (isEmpty && !isBlock(first) && isBlock(next)) first.replaceWith(document.createElement("div"));
  // A frame that it starts within and goes on behind comes with its label.
  const label = labelAround(range.startContainer);
  const frame = label?.parentElement;
  if (frame && !frame.contains(range.endContainer))
    [...holder.querySelectorAll("*")]
      .find(({ className }) => className === frame.className)
      ?.prepend(label.cloneNode(true));
  let isInList = false;
  for (
    let node: Node | null = range.commonAncestorContainer;
    node && !isIsolated(node);
    node = node.parentNode
  ) {
    if (!isElement(node)) continue;
    // An item is more than a line where some of its nested list comes with it.
    const isItem = node.localName === "li" && !isInList && [...holder.childNodes].some(isList);
    const isOfItems: boolean = isList(node) && !isInList && holder.firstElementChild?.localName === "li";
    if (!isItem && !isOfItems && !isFrame(node) && !isFormat(node)) continue;
    const copy = node.cloneNode() as HTMLElement;
    copy.append(...holder.childNodes);
    holder.append(copy);
    isInList ||= isOfItems;
  }
  if (isWhole) holder.append(document.createElement("div"));
  return holder.innerHTML;
}

/** Takes in the blocks that end with the last line, for its look, but none that the range only has the end of. */
function endBehindLine(range: Range): void {
  for (let node: Node | null = range.endContainer; node; node = node.parentNode) {
    const [before, rest] = [range.cloneRange(), range.cloneRange()];
    before.collapse(true);
    before.setStart(node, 0);
    rest.collapse(false);
    rest.setEnd(node, node.nodeValue?.length ?? node.childNodes.length);
    if (isList(node) || isFrame(node) || isIsolated(node) || takesContent(rest)) return;
    if ([...node.childNodes].some(isBlock) && takesContent(before)) return;
    range.setEndAfter(node);
  }
}
