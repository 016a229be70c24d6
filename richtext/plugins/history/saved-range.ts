import { atomAround, coverAtoms, isBlock, isInline, leavesOf } from "#richtext/editing";
import { closestElement, isText } from "#richtext/html";

/** A place that is found again in another version of the document's nodes. */
interface Position {
  /** From the content area down to the innermost block: which of its parent's blocks it is. */
  blocks: number[];
  /** Characters, breaks and atoms in front of it in that block; between blocks, the blocks in front of it. */
  offset: number;
  isBetween?: boolean;
}

export interface SavedRange {
  start: Position;
  end: Position;
}

export function saveRange(root: HTMLElement, selected: Range): SavedRange {
  const range = selected.cloneRange();
  if (!range.collapsed) coverAtoms(range);
  return {
    start: positionOf(root, range.startContainer, range.startOffset),
    end: positionOf(root, range.endContainer, range.endOffset),
  };
}

/** As near as the document allows. */
export function restoreRange(root: HTMLElement, { start, end }: SavedRange): Range {
  const range = root.ownerDocument.createRange();
  range.setStart(...find(root, start));
  range.setEnd(...find(root, end));
  return range;
}

function positionOf(root: HTMLElement, node: Node, offset: number): Position {
  const blocks: number[] = [];
  let block = closestElement(node, "*") ?? root;
  while (block !== root && !isBlock(block)) block = block.parentElement ?? root;
  const innermost = block;
  for (; block !== root && block.parentElement; block = block.parentElement) {
    if (!isBlock(block)) continue;
    let index = 0;
    for (let other = block.previousElementSibling; other; other = other.previousElementSibling)
      if (isBlock(other)) index++;
    blocks.unshift(index);
  }
  const besides = [node.childNodes[offset - 1], node.childNodes[offset]];
  if (node === innermost && besides.some(isBlock) && !besides.some(isInline))
    return { blocks, offset: [...node.childNodes].slice(0, offset).filter(isBlock).length, isBetween: true };
  let count = 0;
  const stop = isText(node) ? node : node.childNodes[offset];
  for (const leaf of leavesOf(innermost)) {
    const isPast = stop
      ? leaf.contains(stop) || stop.contains(leaf)
      : !node.contains(leaf) && node.compareDocumentPosition(leaf) & Node.DOCUMENT_POSITION_FOLLOWING;
    if (isPast) break;
    count += isText(leaf) ? leaf.length : 1;
  }
  if (!isText(node)) return { blocks, offset: count };
  // Some browsers put the caret into a link that can't be edited, where it counts as behind it.
  return { blocks, offset: count + (atomAround(node) ? Math.min(offset, 1) : offset) };
}

function find(root: HTMLElement, { blocks, offset, isBetween }: Position): [node: Node, offset: number] {
  let block: Element = root;
  for (const index of blocks) {
    const children = [...block.children].filter(isBlock);
    const child = children[index] ?? children.at(-1);
    if (!child) break;
    block = child;
  }
  if (isBetween) {
    const previous = [...block.children].filter(isBlock).slice(0, offset).at(-1);
    return [block, previous ? [...block.childNodes].indexOf(previous) + 1 : 0];
  }
  let rest = offset;
  let last: Node | undefined;
  for (const leaf of leavesOf(block)) {
    const length = isText(leaf) ? leaf.length : 1;
    let part: Node = leaf;
    for (let node = leaf.parentNode; node && node !== block; node = node.parentNode)
      if (isBlock(node)) part = node;
    // The place isn't in a block within this one, but can be behind it.
    if (isText(leaf) && part === leaf && rest <= length) return [leaf, rest];
    if (rest === 0) break;
    rest = Math.max(0, rest - length);
    last = part;
  }
  if (!last?.parentNode) return [block, 0];
  return isText(last)
    ? [last, last.length]
    : [last.parentNode, [...last.parentNode.childNodes].indexOf(last as ChildNode) + 1];
}
