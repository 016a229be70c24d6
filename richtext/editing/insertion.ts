import {
  changeTag,
  closestElement,
  hasContent,
  isElement,
  isText,
  textNodesOf,
  unwrap,
} from "#richtext/html";
import { keepBlanks, keepBlanksAt, keepBreaks, textBeside, textWithBreaks } from "./blanks.ts";
import { deleteRange, joinLines, keepLastBreak, takeOut } from "./deletion.ts";
import { formatsAround, isFormat, withFormats } from "./formats.ts";
import { liftItem, linesOf } from "./items.ts";
import {
  createEmptyLine,
  dropPlaceholder,
  endsLine,
  enterStart,
  fromStartOf,
  isBare,
  isInline,
  isList,
  isOpen,
  keepCaret,
  keepOpen,
  lineAt,
  looksLike,
  neighborOf,
  normalizeLines,
  prune,
  settle,
  showsLine,
  splitElement,
  toEndOf,
  topLevelNode,
  wrapInLine,
} from "./lines.ts";
import { plainTextOf } from "./plain-text.ts";
import {
  areaOf,
  cells,
  isAtom,
  isBlock,
  isIsolated,
  isMarker,
  isPicture,
  leavesOf,
  textOnlyAround,
} from "./structure.ts";

export const headings = "h1, h2, h3, h4, h5, h6";

/**
 * Replaces the range by plain text, whose line breaks, blanks and tabs stay visible.
 * @param formats What text at this caret gets; text that replaces other text takes its formats.
 */
export function insertText(range: Range, text: string, formats?: HTMLElement): void {
  const look = takeOut(range) ?? formats;
  const isPreformatted = closestElement(range.startContainer, "pre") !== null;
  const nodes = isPreformatted ? [new Text(text.replace(/\r\n?/g, "\n"))] : textWithBreaks(text);
  const [first, last] = [nodes[0], nodes.at(-1)];
  if (text === "" || !first || !last) return;
  const content = document.createDocumentFragment();
  content.append(look ?? "");
  let innermost: ParentNode = look ?? content;
  while (innermost.firstElementChild) innermost = innermost.firstElementChild;
  innermost.append(...nodes);
  insertInline(range, content);
  const texts = nodes.map((node) => (isText(node) ? node : textNodesOf(node)[0]));
  const neighbors = [textBeside(first, "previousSibling"), ...texts, textBeside(last, "nextSibling")];
  for (const [index, next] of neighbors.entries()) if (index > 0) keepBlanks(neighbors[index - 1], next);
  // A break at the very end of a block opens no line for the caret.
  if (/[\r\n]$/.test(text) && endsLine(last))
    last.after(isPreformatted ? "\n" : document.createElement("br"));
  if (isText(last)) range.setStart(last, last.length);
  else range.setStartAfter(last);
  range.collapse(true);
  closestElement(range.startContainer, "*")?.normalize();
}

/** Like `insertText`, but with lines as Enter makes them. */
export function insertParagraphs(range: Range, text: string, formats?: HTMLElement): void {
  const [first = "", ...others] = text.split(/\r\n?|\n/);
  let look = deleteRange(range) ?? formats;
  settle(range);
  const area = lineToBreak(range);
  if (isIsolated(area)) {
    // At the end of a line, the break behind it is there already.
    const isAtEnd =
      isAtLineEnd(range) ||
      neighborOf(range, "nextSibling")?.nodeName === "BR" ||
      String(toEndOf(area, range)).startsWith("\n");
    insertText(range, isAtEnd ? text.replace(/\r?\n$/, "") : text, look);
    return;
  }
  const copyLook = () => look?.cloneNode(true) as HTMLElement | undefined;
  insertText(range, first, copyLook());
  look = breakLine(range) ?? look;
  const last = lineToBreak(range);
  const between = document.createDocumentFragment();
  const caret = document.createRange();
  for (const line of others.slice(0, -1)) {
    caret.setStart(between.appendChild(createEmptyLine(last)), 0);
    caret.collapse(true);
    insertText(caret, line, copyLook());
  }
  last.before(between);
  insertText(range, others.at(-1) ?? "", look);
}

/** Replaces the range by nodes that stay as they are. A block that is among them gets a place between the lines. */
export function insertNodes(range: Range, content: Node): void {
  const nodes = document.createDocumentFragment();
  nodes.append(content);
  const hasBlocks = [...nodes.childNodes].some(isBlock);
  const isBehind = hasBlocks && leaveTextOnly(range);
  takeOut(range);
  const { lastChild } = nodes;
  if (!lastChild) return;
  if (!hasBlocks) {
    insertInline(range, nodes);
    return;
  }
  if (!isBehind) settle(range);
  const isAtEnd = isBehind || isAtLineEnd(range);
  if (!isBehind) dropFirstBreak(leaveLine(range));
  range.insertNode(nodes);
  const next = lastChild.nextSibling;
  const isFollowed = isOpen(next) || isInline(next);
  const isParagraph = isOpen(lastChild) && ![...leavesOf(lastChild)].some(isBlock);
  // Typing doesn't go on in the next paragraph.
  if (isAtEnd && isFollowed && isParagraph) range.setStart(lastChild, lastChild.childNodes.length);
  else {
    if (isBlock(lastChild) && (isAtEnd || !isFollowed)) lastChild.after(createEmptyLine());
    range.setStartAfter(lastChild);
  }
  settle(range);
}

/**
 * Replaces the range by lines from another place. The first continues the caret's line, and what followed the caret
 * continues the last. In a place that holds no lines they become text, and pictures and charts go behind it.
 */
export function insertLines(range: Range, lines: DocumentFragment): void {
  const text = plainTextOf(lines);
  const isWhole = takeEndMark(lines);
  takeOut(range);
  settle(range);
  leaveFormats(range, lines);
  dropBareMarkup(lines);
  const closed = textOnlyAround(range.startContainer);
  if (!isWhole && ![...lines.childNodes].some(isBlock)) insertCopied(range, lines);
  else if (closed && !text.trim()) insertNodes(range, lines);
  else if (closed) insertAsText(range, closed, lines, text);
  else insertBetweenLines(range, lines, isWhole);
}

/** An empty element behind lines tells that they were copied whole, up to the start of the next one. */
function takeEndMark(lines: DocumentFragment): boolean {
  const { lastChild: end } = lines;
  const isWhole = hasContent(lines) && isOpen(end) && isBare(end);
  if (isWhole) end.remove();
  return isWhole;
}

/** Markup of which only the border was copied. */
function dropBareMarkup(lines: DocumentFragment): void {
  for (const element of lines.querySelectorAll<HTMLElement>(":not(br)"))
    if (!isBlock(element) && !isAtom(element) && isBare(element)) element.remove();
}

function insertAsText(range: Range, closed: HTMLElement, lines: DocumentFragment, text: string): void {
  const pictures = [...leavesOf(lines)].filter((leaf) => isPicture(leaf) && leaf.nodeName !== "HR");
  insertParagraphs(range, text);
  closed.after(...pictures);
  for (const picture of pictures) if (isInline(picture)) wrapInLine(picture);
}

function insertBetweenLines(range: Range, lines: DocumentFragment, isWhole: boolean): void {
  if (areaOf(range.startContainer)?.matches(cells)) dissolveTables(lines);
  normalizeLines(lines);
  for (const node of [...lines.childNodes]) if (isInline(node) && node.parentNode === lines) wrapInLine(node);
  const isWholeInLine = isWhole && showsLine(lineAt(range));
  const [before, after] = [neighborOf(range, "previousSibling"), neighborOf(range, "nextSibling")];
  const { firstChild } = lines;
  if (isWholeInLine && after?.nodeName === "BR" && isTextLine(firstChild) && firstChild === lines.lastChild) {
    // The break behind it is there already.
    lines.replaceChildren(...firstChild.childNodes);
    insertCopied(range, lines);
    return;
  }
  turnIntoItems(range, lines);
  const group = groupToContinue(range, lines);
  if (group) {
    continueGroup(range, group, lines, isWhole);
    return;
  }
  if (isGroup(closestElement(range.startContainer, ".html-editor blockquote"))) dissolveQuotations(lines);
  if (isWholeInLine && (!before || isBlock(before) || before.nodeName === "BR")) insertAbove(range, lines);
  else continueLine(range, lines, isWhole);
}

/** In a list each line is an item, as Enter makes it. */
function turnIntoItems(range: Range, lines: DocumentFragment): void {
  const list = itemAround(range)?.parentElement;
  const isLineOrList = (line: Element) => isTextLine(line) || isList(line);
  if (!list || !isTextLine(lines.firstElementChild) || ![...lines.children].every(isLineOrList)) return;
  const items = list.cloneNode() as HTMLElement;
  for (const line of [...lines.children])
    items.append(...(isList(line) ? line.childNodes : [changeTag(line as HTMLElement, "li")]));
  lines.replaceChildren(items);
}

/** Whole lines go above the line that the caret starts, or take the place of an empty one. */
function insertAbove(range: Range, lines: DocumentFragment): void {
  const after = neighborOf(range, "nextSibling");
  if (after?.nodeName === "BR") (after as Element).remove();
  dropTouchedLine(lines);
  leaveLine(range);
  range.insertNode(lines);
  range.collapse(false);
  settle(range);
}

/** The first line goes on with the caret's, and the last with what followed the caret. */
function continueLine(range: Range, lines: DocumentFragment, isWhole: boolean): void {
  const isInLine = showsLine(lineAt(range));
  const isJoined = isInLine && joinFirstLine(range, lines);
  if (!isJoined) dropTouchedLine(lines);
  const last = lines.lastChild;
  if (!last) {
    if (isWhole && !isAtLineEnd(range)) breakLine(range);
    return;
  }
  if (isInLine) dropPlaceholder(range);
  const isAtEnd = isAtLineEnd(range);
  const rest = insertIntoGap(range, lines, last);
  if (isInLine && !isAtEnd && (isTextLine(last) || (isJoined && isOpen(last)))) {
    if (isWhole) range.setStart(rest.startContainer, rest.startOffset);
    else joinLines(range, rest);
  }
  growWithRest(last);
  keepBlanksAt(range);
}

/** Moves the text of the first line to the caret, unless the lines start with something else. */
function joinFirstLine(range: Range, lines: DocumentFragment): boolean {
  let first = lines.firstChild;
  while (isOpen(first) && !isList(first) && isOpen(first.firstChild)) first = first.firstChild;
  if (!isTextLine(first)) return false;
  keepBreaks(first, first, range.startContainer);
  const content = document.createDocumentFragment();
  content.append(...first.childNodes);
  prune(first);
  insertCopied(range, content);
  return true;
}

/**
 * Cuts the caret's line and puts the lines between its halves. The caret ends up at their end.
 * @returns Where the rest of the line starts.
 */
function insertIntoGap(range: Range, lines: DocumentFragment, last: ChildNode): Range {
  const cut = leaveLine(range);
  const start = textNodesOf(lines).find(hasText);
  range.insertNode(lines);
  keepBlanks(undefined, start);
  const rest = range.cloneRange();
  rest.setStartAfter(last);
  if (cut) rest.setStart(cut, 0);
  rest.collapse(true);
  if (isOpen(last)) range.setStart(last, last.childNodes.length);
  else range.setStartAfter(last);
  settle(range);
  return rest;
}

/** Copied text keeps its look: it goes behind markup that ends at the caret, or in front of what starts there. */
function leaveFormats(caret: Range, copied: DocumentFragment): void {
  // Text without a comment or the like goes into it.
  const isLeft = (node: HTMLElement) =>
    isFormat(node) || [...copied.querySelectorAll("*")].some((other) => looksLike(node, other));
  for (;;) {
    const { startContainer: node, startOffset } = caret;
    const isBehind = startOffset > 0 && startOffset === (node.nodeValue ?? node.childNodes).length;
    if (isBlock(node) || (startOffset > 0 && !isBehind) || (isElement(node) && !isLeft(node))) return;
    caret[isBehind ? "setStartAfter" : "setStartBefore"](node);
    caret.collapse(true);
  }
}

/** Markup that is around the place or beside it takes in what comes with the same. */
function insertCopied(range: Range, nodes: DocumentFragment): void {
  const holdsText = (node: Node | null): node is HTMLElement =>
    isElement(node) && !isAtom(node) && node.hasChildNodes();
  const copied = [...nodes.childNodes].filter(holdsText);
  insertInline(range, nodes);
  keepCaret(range, (place) => {
    for (const element of copied) {
      const { previousSibling } = element;
      let around = element.parentNode;
      while (around && !isBlock(around) && !looksLike(element, around)) around = around.parentNode;
      if (around && !isBlock(around)) unwrap(element);
      else if (holdsText(previousSibling) && looksLike(element, previousSibling)) {
        previousSibling.append(...element.childNodes);
        element.remove();
      }
    }
    const { previousSibling, nextSibling } = place;
    if (!holdsText(previousSibling) || !holdsText(nextSibling) || !looksLike(previousSibling, nextSibling))
      return;
    nextSibling.prepend(...previousSibling.childNodes, place);
    previousSibling.remove();
  });
}

/** Cells that a copied piece starts or ends with bring their table. In another cell, they are lines. */
function dissolveTables(lines: DocumentFragment): void {
  for (const table of [lines.firstElementChild, lines.lastElementChild]) {
    if (!table?.matches("table, .html-editor-table")) continue;
    const copied = [...table.querySelectorAll<HTMLElement>(`${cells}, caption`)];
    table.replaceWith(...copied.filter((cell) => !cell.parentElement?.closest(cells)).flatMap(linesOf));
  }
}

/** In another quotation, their lines are quoted already. */
function dissolveQuotations(lines: DocumentFragment): void {
  for (const quotation of [...lines.children].filter(({ localName }) => localName === "blockquote"))
    if (isGroup(quotation)) quotation.replaceWith(...quotation.childNodes);
    else changeTag(quotation as HTMLElement, "div");
}

/** A list or a quotation, which holds lines of its own. */
function isGroup(node: Node | null): node is HTMLElement {
  return (
    isOpen(node) && (isList(node) || (node.localName === "blockquote" && [...node.children].some(isBlock)))
  );
}

/** Lines that come from a list or quotation go on with that of the caret, from the same depth on. */
function groupToContinue({ startContainer }: Range, lines: DocumentFragment): HTMLElement | undefined {
  let depth = 0;
  for (let node = lines.firstElementChild; node; node = node.firstElementChild) if (isGroup(node)) depth++;
  let group: HTMLElement | undefined;
  for (let node: Node | null = startContainer; node && !isIsolated(node); node = node.parentNode)
    if (isGroup(node) && depth-- > 0) group = node;
  const first = lines.firstChild;
  return group && isGroup(first) && isList(group) === isList(first) ? group : undefined;
}

function continueGroup(range: Range, group: HTMLElement, lines: DocumentFragment, isWhole: boolean): void {
  const isAtEnd = isAtLineEnd(range);
  if (neighborOf(range, "previousSibling")?.nodeName === "BR") {
    // Once the line is cut there, that break would only hold its own line open.
    range.insertNode(document.createElement("br"));
    range.collapse(false);
  }
  const rest = splitElement(range, group);
  const [first, last] = [lines.firstChild, lines.lastChild] as [HTMLElement, HTMLElement];
  range.insertNode(lines);
  const mark = (element: HTMLElement, isStart: boolean) => {
    range.selectNodeContents(element);
    range.collapse(isStart);
    settle(range);
    const place = new Text();
    range.insertNode(place);
    return place;
  };
  const [end, start, lastEnd, restStart] = [
    mark(group, false),
    mark(first, true),
    mark(last, false),
    mark(rest, true),
  ];
  const caretAt = (place: Text) => {
    const caret = document.createRange();
    caret.setStartBefore(place.isConnected ? place : end);
    caret.collapse(true);
    return caret;
  };
  growTogether(group, first, true);
  growTogether(last === first ? group : last, rest);
  joinLines(caretAt(end), caretAt(start));
  const lower = caretAt(restStart);
  const isRestEmpty = !showsLine(lineAt(lower));
  // Behind a table or the like, an empty line stays only where none follows.
  const isLineBelow = isOpen(last) || isOpen(rest.nextSibling);
  if (isAtEnd ? isRestEmpty && isLineBelow : isOpen(last) && !isWhole) joinLines(caretAt(lastEnd), lower);
  const place = isWhole && !isAtEnd ? restStart : lastEnd;
  range.setStart(caretAt(place).startContainer, caretAt(place).startOffset);
  range.collapse(true);
  growWithRest(last);
  for (const one of [start, lastEnd, restStart, end]) one.remove();
  settle(range);
  keepBlanksAt(range);
}

/** What follows is the rest of what was cut, unless it looks different. */
function growWithRest(last: Node): void {
  if (looksLike(last, last.nextSibling)) growTogether(last, last.nextSibling);
}

/** Joins what was cut in two: lists, quotations, and items of which the lower half has only the nested list. */
function growTogether(upper: Node | null, lower: Node | null, isAnyList = false): void {
  const areLists = [upper, lower].every((node) => node && isList(node));
  if (upper?.nodeName !== lower?.nodeName && !(isAnyList && areLists)) return;
  if (!isOpen(upper) || !isOpen(lower)) return;
  const [last, first] = [upper.lastElementChild, lower.firstElementChild];
  const isHalfItem = lower.localName === "li" && first && first === lower.firstChild && isList(first);
  if (!isHalfItem && !(isGroup(upper) && isGroup(lower))) return;
  upper.append(...lower.childNodes);
  lower.remove();
  growTogether(last, first, isAnyList);
}

/** A selection can start behind a line, without taking anything of it. */
function dropTouchedLine(lines: DocumentFragment): void {
  let line = lines.firstElementChild;
  while (isOpen(line) && isOpen(line.firstElementChild)) line = line.firstElementChild;
  if (!line || isAtom(line) || !isBare(line as HTMLElement) || !hasContent(lines)) return;
  if (isOpen(line)) {
    line.replaceChildren();
    prune(line);
  } else line.remove();
}

/** What Enter does. The new line looks like the one that it comes from, and a heading is followed by a plain one. */
export function breakLine(range: Range): HTMLElement | undefined {
  const isCaret = range.collapsed;
  deleteRange(range);
  settle(range);
  const formats = formatsAround(range);
  passMarker(range);
  const item = itemAround(range);
  const line = lineToBreak(range);
  if (isIsolated(line)) {
    if (!leavePreformatted(range, line)) insertText(range, "\n");
    return undefined;
  }
  const [isStart, isEnd] = [!shows(fromStartOf(line, range), 1), !shows(toEndOf(line, range))];
  const isHeading = line.matches(headings);
  const isLeft = isCaret && isStart && isEnd;
  if (isLeft && (line === item || line.parentElement?.localName === "blockquote")) {
    liftItem(range, line);
    return undefined;
  }
  if (isLeft && line.localName === "blockquote") {
    enterStart(range, changeTag(line, "div"));
    return undefined;
  }
  if (isStart && !isEnd) {
    line.before(createEmptyLine(isHeading ? undefined : line));
    return undefined;
  }
  if (isEnd) {
    const next = createEmptyLine(isHeading ? undefined : line);
    line.after(next);
    if (isStart) keepOpen(range);
    enterStart(range, next);
    return isHeading ? undefined : withFormats(formats);
  }
  const next = splitElement(range, line);
  const end = range.cloneRange();
  end.setStart(line, line.childNodes.length);
  keepLastBreak(end);
  next.normalize();
  let half: Element = next;
  while (isOpen(half.firstChild) && !isList(half.firstChild)) half = half.firstChild;
  // A nested list or the like needs a line above it.
  if (!half.firstChild || isBlock(half.firstChild)) half.prepend(document.createElement("br"));
  keepBlanksApart(line, next);
  enterStart(range, next);
  return undefined;
}

/** Moves a caret at the end of marked text to where its line can be cut in two. */
export function passMarker(caret: Range): void {
  const next = neighborOf(caret, "nextSibling");
  if (isMarker(next)) caret.setStartAfter(next);
  caret.collapse(true);
}

function lineToBreak(caret: Range): HTMLElement {
  return itemAround(caret) ?? lineAt(caret).block;
}

function itemAround({ startContainer }: Range): HTMLElement | undefined {
  const item = closestElement(startContainer, "li");
  return item && areaOf(startContainer)?.contains(item) ? item : undefined;
}

/** Keeps the blanks where a line was cut in two. */
function keepBlanksApart(upper: HTMLElement, lower: HTMLElement): void {
  keepBlanks(textNodesOf(upper).findLast(hasText), undefined);
  keepBlanks(undefined, textNodesOf(lower).find(hasText));
}

const hasText = (text: Text) => text.length > 0;

function isTextLine(node: Node | null): node is HTMLElement {
  return isOpen(node) && !isList(node) && ![...node.children].some(isBlock);
}

function isAtLineEnd(caret: Range): boolean {
  const next = neighborOf(caret, "nextSibling");
  return !next || isBlock(next) || (next.nodeName === "BR" && endsLine(next));
}

/** Whether something in the range shows. At the end of a line, the last break only holds it open. */
function shows(range: Range, fewestBreaks = 2): boolean {
  const content = range.cloneContents();
  const breaks = content.querySelectorAll("br").length;
  return hasContent(content) || content.textContent !== "" || breaks >= fewestBreaks;
}

/** Enter on an empty last line of preformatted text takes that line out of it. */
function leavePreformatted(range: Range, element: HTMLElement): boolean {
  if (element.localName !== "pre") return false;
  keepCaret(range, () => {
    for (const lineBreak of element.querySelectorAll("br")) lineBreak.replaceWith("\n");
  });
  const after = toEndOf(element, range);
  if (!String(fromStartOf(element, range)).endsWith("\n") || String(after) !== "\n") return false;
  after.deleteContents();
  const last = textNodesOf(element).findLast(hasText);
  last?.deleteData(last.length - 1, 1);
  const line = createEmptyLine();
  element.after(line);
  enterStart(range, line);
  return true;
}

/** The caret ends up after the nodes. */
function insertInline(range: Range, nodes: DocumentFragment): void {
  const { lastChild } = nodes;
  settle(range);
  dropPlaceholder(range);
  // Stored markup can't have a link in a link.
  const link = nodes.querySelector("a") && closestElement(range.startContainer, ".html-editor a");
  if (link) splitElement(range, link);
  const [first, last] = [textNodesOf(nodes)[0], textNodesOf(nodes).at(-1)];
  range.insertNode(nodes);
  if (first) keepBlanks(textBeside(first, "previousSibling"), first);
  if (last) keepBlanks(last, textBeside(last, "nextSibling"));
  if (lastChild) range.setStartAfter(lastChild);
  range.collapse(true);
}

/** Text that can't hold a block stays as it is, and so does what is selected of it. */
export function leaveTextOnly(range: Range): boolean {
  const closed = textOnlyAround(range.startContainer);
  if (closed) {
    range.setStartAfter(closed);
    range.collapse(true);
  }
  return !!closed;
}

/** The break that ended a line would show as an empty one behind the block that is put there. */
export function dropFirstBreak(line: HTMLElement | undefined): void {
  if (!line) return;
  const first = [...leavesOf(line)].find((node) => !isText(node) || node.length > 0);
  if (first?.nodeName === "BR" && !endsLine(first)) (first as Element).remove();
}

/**
 * Moves the caret between the lines, where a block can go. Only a cell or an item holds the block itself.
 * @returns What followed the caret, if the line had to be cut in two.
 */
export function leaveLine(range: Range): HTMLElement | undefined {
  settle(range);
  const line = lineAt(range);
  const { block } = line;
  if (!showsLine(line)) {
    for (const node of line.nodes) node.remove();
    if (block.hasChildNodes() || isIsolated(block) || block.localName === "li") return undefined;
    range.setStartBefore(block);
    range.collapse(true);
    block.remove();
    return undefined;
  }
  const isHost = isIsolated(block) || block.localName === "li";
  const outermost = isHost ? topLevelNode(block, range.startContainer) : block;
  if (!isElement(outermost)) {
    if (isText(outermost)) range.setStartBefore(outermost.splitText(range.startOffset));
    range.collapse(true);
    const { childNodes } = range.startContainer;
    const [previous, next] = [childNodes[range.startOffset - 1], childNodes[range.startOffset]];
    keepBlanks(isText(previous) ? previous : undefined, undefined);
    keepBlanks(undefined, isText(next) ? next : undefined);
    return undefined;
  }
  let rest: HTMLElement | undefined;
  if (!shows(fromStartOf(outermost, range), 1)) range.setStartBefore(outermost);
  else if (!shows(toEndOf(outermost, range))) range.setStartAfter(outermost);
  else {
    rest = splitElement(range, outermost);
    keepBlanksApart(outermost, rest);
  }
  range.collapse(true);
  return rest;
}
