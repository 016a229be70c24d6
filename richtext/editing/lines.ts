import { emptyCopyOf, hasContent, isBlank, isElement, isText } from "#richtext/html";
import { collapsesBlanks } from "./blanks.ts";
import {
  atomAround,
  frameAround,
  holdsLines,
  isAtom,
  isBlock,
  isFrame,
  isIsolated,
  leavesOf,
  partsOf,
} from "./structure.ts";

/** The inline nodes that stand side by side in a block. A block can hold several lines, and other blocks between them. */
export interface Line {
  block: HTMLElement;
  nodes: ChildNode[];
}

export type Side = "previousSibling" | "nextSibling";

/** The child of the container that holds the node. */
export function topLevelNode(container: Node, node: Node): ChildNode | undefined {
  let current: Node | null = node;
  while (current && current.parentNode !== container) current = current.parentNode;
  return (current as ChildNode | null) ?? undefined;
}

/** From the start of a node to the end of the range. */
export function fromStartOf(node: Node, range: Range): Range {
  const part = range.cloneRange();
  part.setStart(node, 0);
  return part;
}

/** From the start of the range to the end of a node. */
export function toEndOf(node: Node, range: Range): Range {
  const part = range.cloneRange();
  part.setEnd(node, node.childNodes.length);
  return part;
}

/** The normal form: no loose text, and at least one line. */
export function normalizeLines(container: ParentNode): void {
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

/** Gives the caret's line an element of its own where it follows something read-only in the same one. */
export function separateLine(caret: Range): void {
  const [first] = lineAt(caret).nodes;
  const above = first?.previousSibling ?? null;
  if (first && isAtom(above) && isBlock(above)) keepCaret(caret, () => wrapInLine(first));
}

/** A line that looks like the given one. */
export function createEmptyLine(model?: HTMLElement): HTMLElement {
  const line = model ? emptyCopyOf(model) : document.createElement("div");
  line.append(document.createElement("br"));
  return line;
}

/** The line of a caret that `settle` has placed. */
export function lineAt({ startContainer, startOffset }: Range): Line {
  let child: Node | undefined = startContainer;
  if (isBlock(child)) {
    const block = child as HTMLElement;
    child = [block.childNodes[startOffset], block.childNodes[startOffset - 1]].find((node) => isInline(node));
    if (!child) return { block, nodes: [] };
  }
  while (child.parentNode && !isBlock(child.parentNode)) child = child.parentNode;
  const nodes = [child as ChildNode];
  for (let node = child.previousSibling; isInline(node); node = node.previousSibling) nodes.unshift(node);
  for (let node = child.nextSibling; isInline(node); node = node.nextSibling) nodes.push(node);
  return { block: child.parentNode as HTMLElement, nodes };
}

/** Whether a caret was in a line, rather than between two blocks. */
export function isLine({ block, nodes }: Line): boolean {
  return nodes.length > 0 || isHollow(block);
}

/** Whether something of the line shows, be it a blank or an empty line that a break makes. */
export function showsLine({ nodes }: Line): boolean {
  const breaks = nodes.flatMap((node) =>
    isElement(node) ? (node.localName === "br" ? [node] : [...node.querySelectorAll("br")]) : [],
  );
  const shows = (node: Node) =>
    isElement(node)
      ? isAtom(node) || hasContent(node)
      : !isBlank(node.textContent) || (node.textContent !== "" && !collapsesBlanks(node));
  return breaks.length > 1 || nodes.some(shows);
}

/** Whether a break is the last of its line: it only holds the line open. */
export function endsLine(node: Node): boolean {
  for (let next = node.nextSibling; next; next = next.nextSibling) {
    if (isBlock(next)) return true;
    if (isElement(next) || next.textContent !== "") return false;
  }
  return !node.parentNode || isBlock(node.parentNode) || endsLine(node.parentNode);
}

/** Gives an emptied line the break without which it has no height and no caret. */
export function keepOpen(range: Range): void {
  const line = lineAt(range);
  if (showsLine(line) || line.nodes.some((node) => node.nodeName === "BR")) return;
  const [first] = line.nodes;
  const lineBreak = document.createElement("br");
  if (first) {
    for (const node of line.nodes) if (node !== first) node.remove();
    first.replaceWith(lineBreak);
    range.setStartBefore(lineBreak);
  } else range.insertNode(lineBreak);
  range.collapse(true);
}

/** Takes away the break that holds a line open behind the caret, now that something else will. */
export function dropPlaceholder(caret: Range): void {
  const next = neighborOf(caret, "nextSibling");
  if (next?.nodeName === "BR" && endsLine(next)) (next as Element).remove();
}

/** Makes a change that moves nodes, which would take a caret out of them. */
export function keepCaret(caret: Range, change: (place: Text) => void): void {
  const marker = new Text();
  caret.insertNode(marker);
  change(marker);
  caret.setStartBefore(marker);
  caret.collapse(true);
  marker.remove();
}

/** Puts a caret into the first text of an element, or where that would be. */
export function enterStart(range: Range, element: HTMLElement): void {
  let start: Node = element;
  for (
    let next: Node | null = start;
    next && (isText(next) || !isAtom(next)) && next.nodeName !== "BR";
    next = next.firstChild
  )
    start = next;
  range.setStart(start, 0);
  range.collapse(true);
}

/** Puts a caret where text can go: out of an atom, into an isolated part of a frame, from between lines into one. */
export function settle(range: Range): void {
  range.collapse(true);
  const atom = atomAround(range.startContainer);
  if (atom) {
    // Some browsers enter a link that starts a line.
    range[hasContent(fromStartOf(atom, range).cloneContents()) ? "setStartAfter" : "setStartBefore"](atom);
  }
  const frame = frameAround(range.startContainer);
  if (frame) enterFrame(range, frame);
  range.collapse(true);
  const { startContainer: node, startOffset } = range;
  if (!isBlock(node)) {
    const { block, nodes } = lineAt(range);
    if (nodes[0] && holdsLines(block)) wrapInLine(nodes[0]);
    // Moving a node takes the caret out of it.
    range.setStart(node, startOffset);
    range.collapse(true);
    return;
  }
  const [before, after] = [node.childNodes[startOffset - 1], node.childNodes[startOffset]];
  // Behind the break that holds a line open is no place of its own.
  if (before?.nodeName === "BR" && endsLine(before)) {
    range.setStartBefore(before);
    range.collapse(true);
    return;
  }
  const inline = [after, before].find((child) => isInline(child));
  if (inline && holdsLines(node)) {
    const line = wrapInLine(inline);
    range.setStart(line, inline === after ? [...line.childNodes].indexOf(inline) : line.childNodes.length);
  } else if (!inline && isOpen(after)) {
    range.setStart(after, 0);
    settle(range);
  } else if (!inline && isOpen(before)) {
    range.setStart(before, before.childNodes.length);
    settle(range);
  } else if (!inline) {
    if (holdsLines(node) || !isHollow(node)) {
      const line = createEmptyLine();
      range.insertNode(line);
      range.setStart(line, 0);
    } else {
      (node as Element).replaceChildren(document.createElement("br"));
      range.setStart(node, 0);
    }
  }
  range.collapse(true);
}

/** To the nearest isolated part, in front of which a caret among the frame's own parts stands or behind. */
function enterFrame(range: Range, frame: HTMLElement): void {
  const parts = partsOf(frame);
  const next = parts.find((part) => range.comparePoint(part, 0) > 0);
  const part = next ?? parts.at(-1);
  if (part) {
    range.setStart(part, next ? 0 : part.childNodes.length);
    return;
  }
  range.setStartAfter(frame);
  const outer = frameAround(range.startContainer);
  if (outer) enterFrame(range, outer);
}

/**
 * Whether a caret stands in a text that can be typed in. Browsers keep a no-break space that starts a text, and drop a
 * blank or a break between a picture and the caret.
 */
export function isWithinText(caret: Range): boolean {
  const { startContainer: node, startOffset } = caret;
  const next = neighborOf(caret, "nextSibling");
  return (
    isText(node) &&
    next?.nodeName !== "BR" &&
    !(isText(next) && isBlank(next.data)) &&
    !/^\u00a0?$/.test(node.data) &&
    ![node.data.slice(0, startOffset), node.data.slice(startOffset)].some((part) =>
      /^[ \t\n\f\r]+$/.test(part),
    ) &&
    !holdsLines(node.parentNode) &&
    !frameAround(node) &&
    !atomAround(node)
  );
}

/** What a caret meets on its way through its area: texts, breaks, atoms and frames, and the blocks that it enters or leaves. */
export function* pathFrom(start: Node, offset: number, side: Side): Generator<Node> {
  const isForward = side === "nextSibling";
  let parent = isText(start) ? start.parentNode : start;
  let next = isText(start) ? start[side] : (start.childNodes[isForward ? offset : offset - 1] ?? null);
  while (parent) {
    if (next) {
      yield next;
      if (
        isElement(next) &&
        next.localName !== "br" &&
        !isAtom(next) &&
        !isFrame(next) &&
        !isIsolated(next)
      ) {
        parent = next;
        next = isForward ? next.firstChild : next.lastChild;
      } else next = next[side];
    } else {
      if (isIsolated(parent)) return;
      yield parent;
      [next, parent] = [parent[side], parent.parentNode];
    }
  }
}

/** The text, break, atom or border of a block that a caret touches on one side. */
export function neighborOf({ startContainer, startOffset }: Range, side: Side): Node | undefined {
  const edge = side === "nextSibling" ? startContainer.nodeValue?.length : 0;
  if (isText(startContainer) && startOffset !== edge) return startContainer;
  for (const node of pathFrom(startContainer, startOffset, side))
    if (isText(node) ? node.length > 0 : node.nodeName === "BR" || isAtom(node) || isBlock(node)) return node;
  return undefined;
}

/** Extends a range to the breaks or blocks that its line, or its first and last, lie between. */
export function extendToLine(range: Range): void {
  const { startContainer, startOffset, endContainer, endOffset } = range;
  const edgeFrom = (node: Node, offset: number, side: Side): Node | undefined => {
    let edge: Node | undefined = isText(node) ? node : undefined;
    for (const next of pathFrom(node, offset, side)) {
      if (next.nodeName === "BR" || isBlock(next)) break;
      edge = next;
    }
    return edge;
  };
  const first = edgeFrom(startContainer, startOffset, "previousSibling");
  const last = edgeFrom(endContainer, endOffset, "nextSibling");
  if (first) range.setStartBefore(first);
  if (last) range.setEndAfter(last);
}

/**
 * Cuts an element in two at the caret, which ends up between the halves. Each half that isn't empty starts and ends
 * with the markup that was cut. An id stays on one half.
 */
export function splitElement(range: Range, element: HTMLElement): HTMLElement {
  const heads: HTMLElement[] = [];
  for (let node: Node | null = range.startContainer; node && node !== element; node = node.parentNode)
    if (isElement(node)) heads.unshift(node);
  range.setEndAfter(element);
  const tail = range.extractContents().firstElementChild as HTMLElement;
  element.after(tail);
  range.setStartAfter(element);
  range.collapse(true);
  const cut = [{ head: element, half: tail }];
  for (const head of heads) cut.push({ head, half: cut.at(-1)?.half.firstElementChild as HTMLElement });
  for (const { head, half } of cut.reverse()) {
    const lost = [head, half].filter(isBare);
    if (isBlock(head)) for (const part of lost) part.append(document.createElement("br"));
    else for (const part of lost) part.remove();
    if (isBlock(head) || lost.length === 0) half.removeAttribute("id");
  }
  return tail;
}

/**
 * Removes an emptied block, and whatever held nothing else. The nested list of an item goes to the item before it, or
 * takes its place.
 */
export function prune(block: HTMLElement): void {
  let emptied = block;
  while (!isIsolated(emptied) && !isFrame(emptied)) {
    const rest = [...emptied.childNodes].filter((node) => !isText(node) || !isBlank(node.data));
    const { parentElement, previousSibling, nextSibling } = emptied;
    const isNested = emptied.localName === "li" && rest.every(isList);
    if (isNested && isElement(previousSibling)) addLists(previousSibling, rest);
    else if (rest.length > 0) {
      if (isNested) emptied.replaceWith(...rest.flatMap((list) => [...list.childNodes]));
      // The item around a nested list can have lost its own text.
      const isInItem = isList(emptied) && parentElement?.localName === "li";
      if (!isInItem || !parentElement.previousElementSibling) return;
      emptied = parentElement;
      continue;
    }
    const last = previousSibling && [previousSibling, ...leavesOf(previousSibling)].at(-1);
    const isBetweenLines = isInline(previousSibling) && last?.nodeName !== "BR" && isInline(nextSibling);
    emptied.replaceWith(...(isBetweenLines ? [document.createElement("br")] : []));
    if (!parentElement) return;
    emptied = parentElement;
  }
}

/** The first goes on with a list that ends the item, if they look alike. */
function addLists(item: HTMLElement, lists: ChildNode[]): void {
  for (const list of lists)
    if (isElement(item.lastChild) && looksLike(item.lastChild, list))
      item.lastChild.append(...list.childNodes);
    else item.append(list);
}

/** Whether two elements are the same but for what they hold. An id stays on one half of what was cut in two. */
export function looksLike(node: Node, other: Node | null): boolean {
  return !!other && emptyCopyOf(node).isEqualNode(emptyCopyOf(other));
}

/** Holds not even a blank or a break. */
export function isBare(element: HTMLElement): boolean {
  return element.textContent === "" && !hasContent(element) && !element.querySelector("br");
}

/** Holds nothing but white space that doesn't show. */
function isHollow(block: Node): boolean {
  return [...block.childNodes].every((node) => isText(node) && !isInline(node));
}

export function isInline(node: Node | null | undefined): node is ChildNode {
  if (!node || isBlock(node)) return false;
  if (!isText(node) || !isBlank(node.data)) return true;
  // White space between blocks.
  if (isEdge(node.previousSibling) && isEdge(node.nextSibling))
    return node.length > 0 && !collapsesBlanks(node);
  return true;
}

function isEdge(sibling: Node | null): boolean {
  return sibling === null || isBlock(sibling);
}

export function isList({ nodeName }: Node): boolean {
  return /^[UO]L$/.test(nodeName);
}

/** A block whose border an edit may cross. */
export function isOpen(node: Node | null | undefined): node is HTMLElement {
  return isElement(node) && isBlock(node) && !isAtom(node) && !isFrame(node) && !isIsolated(node);
}
