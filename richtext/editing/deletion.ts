import { closestElement, hasContent, isBlank, isElement, isText } from "#richtext/html";
import { collapsesBlanks, keepBlanksAt, keepBreaks } from "./blanks.ts";
import { formatsAround, withFormats } from "./formats.ts";
import { liftItem } from "./items.ts";
import {
  createEmptyLine,
  dropPlaceholder,
  endsLine,
  enterStart,
  fromStartOf,
  isBare,
  isInline,
  isLine,
  isOpen,
  keepCaret,
  keepOpen,
  lineAt,
  looksLike,
  neighborOf,
  pathFrom,
  prune,
  type Side,
  settle,
  showsLine,
  toEndOf,
  topLevelNode,
} from "./lines.ts";
import {
  areaOf,
  atomAround,
  frameAround,
  isAtom,
  isBlock,
  isFrame,
  isInLabel,
  isIsolated,
  isRoot,
  labels,
  leavesOf,
  partsOf,
} from "./structure.ts";

export type Unit = "character" | "word" | "line";

/**
 * Deletes what is selected, and joins the lines that it runs across. Isolated elements that it enters or leaves stay,
 * and so does a line that it only touches. The range becomes the caret.
 * @returns The formats that went with the text, for the text that takes its place.
 */
export function deleteRange(range: Range): HTMLElement | undefined {
  if (range.collapsed) return undefined;
  const formats = takeOut(range);
  keepOpen(range);
  tidyTexts(range);
  return formats;
}

/** Like `deleteRange`, for the case that something is put in the place at once. */
export function takeOut(range: Range): HTMLElement | undefined {
  if (range.collapsed || replacesAll(range)) return undefined;
  leaveTouched(range);
  const formats = formatsAround(range);
  const { startContainer, startOffset, endContainer, endOffset } = range;
  const placeOf = (node: Node) => frameAround(node) ?? areaOf(node);
  const isJoin = placeOf(startContainer) === placeOf(endContainer);
  const first = lineAt(range);
  const wasEmpty = isLine(first) && !showsLine(first);
  const [last, next] = [endContainer.childNodes[endOffset - 1], endContainer.childNodes[endOffset]];
  const wasBlock = !isLine(first) && isBlock(last);
  // What follows a block in the same element.
  const startsLine = isBlock(last) && !last?.contains(startContainer) && isInline(next);
  clear(range.commonAncestorContainer, [startContainer, startOffset], [endContainer, endOffset]);
  const end = range.cloneRange();
  end.collapse(false);
  range.collapse(true);
  for (const caret of [end, range]) dropEmptied(caret);
  const { block } = lineAt(range);
  // Only a nested list or the like is left of an item.
  if (isLine(first) && first.block === block && !isLine(lineAt(range)))
    range.insertNode(document.createElement("br"));
  const previous = neighborOf(range, "previousSibling");
  if (startsLine && block === endContainer && isInline(previous) && previous.nodeName !== "BR")
    range.insertNode(document.createElement("br"));
  range.collapse(true);
  keepLastBreak(range);
  const [upper, lower] = [lineAt(range), lineAt(end)];
  if (upper.block === lower.block && upper.nodes[0] === lower.nodes[0]) {
    // A table or the like was selected as a whole. Where it was a cell, the cell has stayed.
    const needsLine = !isLine(upper) || (wasBlock && showsLine(upper));
    if (needsLine && !isFrame(upper.block)) range.insertNode(createEmptyLine());
    settle(range);
  } else if (startsLine || !isJoin || !(wasEmpty || isLine(upper)) || !isLine(lower)) {
    if (isLine(lower)) keepOpen(end);
    else if (isLine(upper)) {
      keepOpen(range);
      prune(lower.block);
    }
    keepBlanksAt(end);
    settle(range);
  } else if (wasEmpty) {
    // An empty line gives way to the one below.
    keepCaret(end, () => removeLine(range));
    range.setStart(end.startContainer, end.startOffset);
    range.collapse(true);
  } else joinLines(range, end);
  return withFormats(formats.filter((format) => !format.contains(range.startContainer)));
}

/**
 * Deletes what is selected, or from a caret to the next border of the unit, or the one thing that lies there. Lines that
 * are selected up to the start of the next one go whole.
 */
export function deleteTo(range: Range, unit: Unit, side: Side): HTMLElement | undefined {
  const isWhole = leaveTouchedLine(range.cloneRange());
  if (range.collapsed) {
    settle(range);
    extend(range, unit, side);
  }
  const formats = deleteRange(range);
  return isWhole && !showsLine(lineAt(range)) ? deleteTo(range, unit, "nextSibling") : formats;
}

/** Extends a caret over what is to be deleted. What isn't text or the border between two lines is dealt with at once. */
function extend(range: Range, unit: Unit, side: Side): void {
  const isForward = side === "nextSibling";
  const { startContainer, startOffset } = range;
  const pieces: Piece[] = [];
  if (isText(startContainer)) {
    const { length } = startContainer;
    pieces.push({
      text: startContainer,
      from: isForward ? startOffset : 0,
      to: isForward ? length : startOffset,
    });
  }
  let isBeyond = false;
  for (const node of pathFrom(startContainer, startOffset, side)) {
    const isInLine = isText(node)
      ? isInline(node) && node.length > 0
      : node.nodeName === "BR" || isAtom(node);
    if (isText(node) && !isBeyond) pieces.push({ text: node, from: 0, to: node.length });
    else if (isText(node) ? !isInLine : !isInLine && !isBlock(node)) continue;
    else if (!isBeyond && extendOverText(range, pieces, unit, isForward, isBlock(node))) return;
    else if (isInLine && !isBlock(node)) {
      // The last break of a line only holds it open.
      if (!isBeyond && node.nodeName === "BR" && endsLine(node)) continue;
      if (isForward) range[isBeyond ? "setEndBefore" : "setEndAfter"](node);
      else range[isBeyond ? "setStartAfter" : "setStartBefore"](node);
      return;
    } else if (isOpen(node) && !(!isForward && isFirstItem(node) && node.contains(startContainer)))
      isBeyond = true;
    else {
      crossBorder(range, node, isForward);
      return;
    }
  }
  if (!isBeyond) extendOverText(range, pieces, unit, isForward, true);
}

/** What a key does that deletes neither text nor the border between two lines. */
function crossBorder(range: Range, neighbor: Node, isForward: boolean): void {
  if (isAtom(neighbor)) {
    (neighbor as Element).replaceChildren();
    prune(neighbor as HTMLElement);
  } else if (neighbor.contains(range.startContainer)) liftItem(range, neighbor as HTMLElement);
  else if (!showsLine(lineAt(range))) {
    // No deletion enters a table or the like, but an empty line beside it can go.
    removeLine(range);
    range.setStart(neighbor, isForward ? 0 : neighbor.childNodes.length);
    settle(range);
  }
}

/** A part of a text, which it leaves out when it is empty. */
interface Piece {
  text: Text;
  from: number;
  to: number;
}

/** False where no text shows before the next break, atom or border. */
function extendOverText(
  range: Range,
  pieces: Piece[],
  unit: Unit,
  isForward: boolean,
  isAtBorder: boolean,
): boolean {
  const parts = pieces.map(({ text, from, to }) => text.data.slice(from, to));
  const text = (isForward ? parts : parts.reverse()).join("");
  const collapses = collapsesBlanks(range.startContainer);
  if (text === "" || (collapses && isAtBorder && isBlank(text))) return false;
  let length = lengthOf(unit, text, isForward, collapses);
  for (const { text, from, to } of pieces) {
    if (length <= to - from) {
      if (isForward) range.setEnd(text, from + length);
      else range.setStart(text, to - length);
      return true;
    }
    length -= to - from;
  }
  return true;
}

/** How many characters the unit has at the start or the end of a text. */
function lengthOf(unit: Unit, text: string, isForward: boolean, collapses: boolean): number {
  if (unit === "line") return text.length;
  const blanks = (isForward ? /^[ \t\n\f\r]+/ : /[ \t\n\f\r]+$/).exec(text)?.[0].length ?? 0;
  // They show as a single blank.
  if (unit === "character" && collapses && blanks > 0) return blanks;
  const segmenter = new Intl.Segmenter(undefined, { granularity: unit === "word" ? "word" : "grapheme" });
  const segments = [...segmenter.segment(text)].map(({ segment }) => segment);
  if (!isForward) segments.reverse();
  const last = unit === "word" ? segments.findIndex((segment) => segment.trim() !== "") : 0;
  const found = segments.slice(0, last + 1 || segments.length).join("");
  // Backwards, a combined letter loses one mark at a time, and an emoji goes whole.
  const isWhole = unit === "word" || isForward || /\p{Extended_Pictographic}|\p{RI}|\ufe0f/u.test(found);
  return isWhole ? found.length : ([...found].at(-1)?.length ?? 0);
}

/** Of a list that follows no other of its kind, which would look like the same. */
function isFirstItem(node: Node): boolean {
  if (!isElement(node) || node.localName !== "li" || node.previousElementSibling) return false;
  return node.parentElement?.previousElementSibling?.localName !== node.parentElement?.localName;
}

function removeLine(range: Range): void {
  const { block, nodes } = lineAt(range);
  for (const node of nodes) node.remove();
  prune(block);
}

/** Moves the lower line to the end of the caret's, which keeps its look. So does what follows a break in the lower one. */
export function joinLines(caret: Range, lower: Range): void {
  const { block } = lineAt(lower);
  keepBreaks(block, block, caret.startContainer);
  const rest = lineAt(lower);
  let nodes = showsLine(rest) ? rest.nodes : [];
  if (nodes.length === 0) for (const node of rest.nodes) node.remove();
  const first = lineAt(caret);
  const end = nodes.findIndex(({ nodeName }) => nodeName === "BR");
  // The rest of an item would get a bullet.
  if (end >= 0 && block.localName !== "li" && !looksLike(first.block, block)) {
    nodes[end]?.remove();
    nodes = nodes.slice(0, end);
  }
  if (nodes.length > 0) dropPlaceholder(caret);
  const last = first.nodes.findLast((node) => node.parentNode === first.block);
  if (last) last.after(...nodes);
  // The block can have other lines above.
  else for (const node of nodes.reverse()) caret.insertNode(node);
  keepCaret(caret, () => prune(block));
}

type Point = [node: Node, offset: number];

/** Deletes between two points below a node. A frame that isn't selected whole keeps its parts, which are emptied. */
function clear(parent: Node, start?: Point, end?: Point): void {
  if (isInLabel(parent)) return;
  if (isText(parent)) {
    const from = start?.[1] ?? 0;
    parent.deleteData(from, (end?.[1] ?? parent.length) - from);
    return;
  }
  const [first, last] = [start, end].map((point) => point && topLevelNode(parent, point[0]));
  const stop = last ? last.nextSibling : end ? parent.childNodes[end[1]] : null;
  let node: ChildNode | null | undefined = first ?? (start ? parent.childNodes[start[1]] : parent.firstChild);
  while (node && node !== stop) {
    const next: ChildNode | null = node.nextSibling;
    if (node === first || node === last)
      clear(node, node === first ? start : undefined, node === last ? end : undefined);
    else if (!isFrame(parent)) node.remove();
    else if (isFrame(node)) clear(node);
    else if (isIsolated(node)) (node as Node as HTMLElement).replaceChildren(document.createElement("br"));
    node = next;
  }
}

/** A document that is selected whole becomes an empty line, unless it starts with a line whose look can stay. */
function replacesAll(range: Range): boolean {
  const { startContainer: root, startOffset, endContainer, endOffset } = range;
  const isWhole = root === endContainer && startOffset === 0 && endOffset === root.childNodes.length;
  const first = root.firstChild;
  if (!isWhole || !isRoot(root) || (isOpen(first) && ![...first.children].some(isBlock))) return false;
  const line = createEmptyLine();
  (root as Element).replaceChildren(line);
  enterStart(range, line);
  return true;
}

/** An atom is deleted as one, also by a selection that ends within it, but not by one that only touches it. */
export function coverAtoms(range: Range): void {
  const [first, last] = [range.startContainer, range.endContainer].map(atomAround);
  const isTaken = (part: Range) => first === last || hasContent(part.cloneContents());
  const tail = last && fromStartOf(last, range);
  if (first) range[isTaken(toEndOf(first, range)) ? "setStartBefore" : "setStartAfter"](first);
  if (tail) range[isTaken(tail) ? "setEndAfter" : "setEndBefore"](last);
}

/** Narrows a selection to what it takes something of, from line to line and with whole atoms. */
export function leaveTouched(range: Range): void {
  leaveTouchedAreas(range);
  coverAtoms(range);
  enterLines(range);
  leaveTouchedLine(range);
}

/** Moves ends that lie between blocks into the lines beside them. */
function enterLines(range: Range): void {
  // Without the empty texts that earlier edits have left.
  for (const node of [range.startContainer, range.endContainer]) {
    const element = closestElement(node, "*");
    if (!isRoot(element)) element?.normalize();
  }
  for (;;) {
    const { childNodes } = range.startContainer;
    const [previous, next] = [childNodes[range.startOffset - 1], childNodes[range.startOffset]];
    if (isOpen(next) && !isInline(previous)) range.setStart(next, 0);
    // Behind the break that holds a line open is no place of its own.
    else if (previous?.nodeName === "BR" && endsLine(previous)) range.setStartBefore(previous);
    else if (!next && isOpen(previous)) range.setStart(previous, previous.childNodes.length);
    else break;
  }
  for (let previous: Node | undefined; ; range.setEnd(previous, previous.childNodes.length)) {
    const { childNodes } = range.endContainer;
    previous = childNodes[range.endOffset - 1];
    if (!isOpen(previous) || isInline(childNodes[range.endOffset])) break;
  }
}

/** A triple click selects up to the start of the next line. With more selected than the border, that line isn't meant. */
export function leaveTouchedLine(range: Range): boolean {
  const trimmed = range.cloneRange();
  if (!leaveBorder(trimmed) || !takesContent(trimmed)) return false;
  range.setEnd(trimmed.endContainer, trimmed.endOffset);
  return true;
}

/** More than the border of a line, or a label. */
export function takesContent(range: Range): boolean {
  const content = range.cloneContents();
  for (const label of content.querySelectorAll(labels)) label.remove();
  return (
    hasContent(content) ||
    content.textContent.replace(/\n$/, "") !== "" ||
    [...content.querySelectorAll("br")].some((one) => !endsLine(one))
  );
}

/** An isolated element is left out of which nothing is selected, such as a cell whose text ends where the range starts. */
export function leaveTouchedAreas(range: Range): void {
  // Browsers go up to the header of a code block, or to the first cell of a table.
  const entered = enteredBy(range);
  if (entered && !takesContent(fromStartOf(entered, range))) {
    range.setEndBefore(entered);
    leaveTouchedAreas(range);
    return;
  }
  const above = range.endContainer.childNodes[range.endOffset - 1];
  const end = above?.contains(range.startContainer) && partsOf(above).at(-1);
  if (end) range.setEnd(end, end.childNodes.length);
  const below = range.startContainer.childNodes[range.startOffset];
  const start = below?.contains(range.endContainer) && partsOf(below)[0];
  if (start) range.setStart(start, 0);
  const [first, last] = [range.startContainer, range.endContainer].map(areaOf);
  if (!first || !last || first === last) return;
  const leaves = [...leavesOf(range.commonAncestorContainer)].filter((leaf) => !frameAround(leaf));
  const isTouched = (area: HTMLElement, selected: Range, neighbor: Node) => {
    const whole = range.cloneRange();
    whole.selectNodeContents(area);
    // Together with another cell of its table, an empty one can be meant.
    let outermost: Node = area;
    while (isFrame(outermost.parentNode)) outermost = outermost.parentNode as Node;
    return (!outermost.contains(neighbor) || takesContent(whole)) && !takesContent(selected);
  };
  const rest = range.cloneRange();
  if (!first.contains(last)) {
    const head = toEndOf(first, range);
    const next = leaves.find((leaf) => head.comparePoint(leaf, 0) > 0);
    if (next && isTouched(first, head, next)) {
      if (isText(next)) rest.setStart(next, 0);
      else rest.setStartBefore(next);
    }
  }
  if (!last.contains(first)) {
    const tail = fromStartOf(last, range);
    const previous = leaves.findLast((leaf) => tail.comparePoint(leaf, 0) < 0);
    if (previous && isTouched(last, tail, previous)) rest.setEndAfter(previous);
  }
  if (!takesContent(rest)) return;
  range.setStart(rest.startContainer, rest.startOffset);
  range.setEnd(rest.endContainer, rest.endOffset);
}

/** The outermost frame, or isolated element between lines, that holds only the end of a range. */
function enteredBy({ startContainer, endContainer }: Range): Node | undefined {
  let entered: Node | undefined;
  for (let node: Node | null = endContainer; node && !node.contains(startContainer); node = node.parentNode)
    if (isFrame(node) || (isIsolated(node) && !frameAround(node.parentNode ?? node))) entered = node;
  return entered;
}

/** Moves the end from the start of a line to the end of the one above, if it stands there. */
function leaveBorder(range: Range): boolean {
  const { endContainer, endOffset } = range;
  const leaveBreak = (text: Text, end: number) => {
    if (text.data[end - 1] !== "\n" || collapsesBlanks(text)) return false;
    range.setEnd(text, end - 1);
    return true;
  };
  if (isText(endContainer) && endOffset > 0) return leaveBreak(endContainer, endOffset);
  let isBeyond = false;
  for (const node of pathFrom(endContainer, endOffset, "previousSibling")) {
    if (
      isOpen(node) ||
      (!isBeyond && isInline(node.previousSibling) && node.nodeName === "BR" && !endsLine(node))
    )
      isBeyond = true;
    else if (
      isText(node)
        ? isInline(node) && node.length > 0
        : isAtom(node) || node.nodeName === "BR" || isBlock(node)
    ) {
      if (!isBeyond) return isText(node) && leaveBreak(node, node.length);
      if (node.contains(endContainer)) return false;
      range.setEndAfter(node);
      // From within a table or the like, the selection goes to the end of its last part.
      const last = node.contains(range.startContainer) && partsOf(node).at(-1);
      if (last) range.setEnd(last, last.childNodes.length);
      return true;
    }
  }
  return false;
}

/** A break in front of an emptied last line would from now on only hold its own line open. */
export function keepLastBreak(caret: Range): void {
  const last = neighborOf(caret, "previousSibling");
  if (last?.nodeName === "BR" && endsLine(last)) caret.insertNode(document.createElement("br"));
  caret.collapse(true);
}

/** Removes the markup that a deletion has emptied around the caret. */
function dropEmptied(caret: Range): void {
  let node: Node = caret.startContainer;
  const isEmptied = () => (isText(node) ? node.length === 0 : !isBlock(node) && isBare(node as HTMLElement));
  while (isEmptied()) {
    caret.setStartBefore(node);
    caret.collapse(true);
    (node as ChildNode).remove();
    node = caret.startContainer;
  }
}

/** Keeps the blanks at the caret, and joins texts: browsers don't always show a blank that is one of its own. */
function tidyTexts(caret: Range): void {
  keepBlanksAt(caret);
  closestElement(caret.startContainer, "*")?.normalize();
  const text = neighborOf(caret, "previousSibling");
  const isAtEnd = text !== caret.startContainer || caret.startOffset === text.nodeValue?.length;
  // The last line break of preformatted text opens no line.
  if (!isText(text) || !text.data.endsWith("\n") || !isAtEnd || !endsLine(text) || collapsesBlanks(text))
    return;
  caret.setStart(text, text.length);
  caret.collapse(true);
  text.appendData("\n");
}
