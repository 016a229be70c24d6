import { atomAround, isBlock, isInLabel } from "#richtext/editing";
import { emptyCopyOf, isBlank, isBlockElement, isText, textNodesOf } from "#richtext/html";
import { isFormatSpan } from "./style-classes.ts";

/** The editable text nodes that the selected ranges touch, in document order. */
export class SelectedText {
  readonly nodes: Text[] = [];
  /** The selected part of the first and last node, where it isn't the whole node. */
  readonly #parts = new Map<Text, { start: number; end: number }>();
  readonly #members = new Set<Text>();
  readonly #covered = new Map<Element, boolean>();

  constructor(
    private readonly container: HTMLElement,
    private readonly ranges: Range[],
  ) {
    for (const range of ranges) if (!range.collapsed) this.#add(range);
  }

  #add(range: Range): void {
    for (const text of touchedTexts(range)) {
      const start = text === range.startContainer ? range.startOffset : 0;
      const end = text === range.endContainer ? range.endOffset : text.length;
      if (start === end || !isFormattable(text)) continue;
      if (end - start < text.length) this.#parts.set(text, { start, end });
      this.nodes.push(text);
      this.#members.add(text);
    }
  }

  /** Splits the nodes at the ends of the range, so that each of `nodes` is selected whole. */
  splitEnds(): void {
    for (const [text, { start, end }] of this.#parts) {
      if (end < text.length) text.splitText(end);
      if (start > 0) {
        text.before(text.data.slice(0, start));
        text.deleteData(0, start);
      }
    }
    this.#parts.clear();
  }

  /** Whether any of the node is selected, also if it is no text. */
  reaches(node: Node): boolean {
    return this.ranges.some((range) => range.intersectsNode(node));
  }

  /** Whether all of the element's text is selected. */
  covers(element: Element): boolean {
    const isSelected = (text: Text) => this.#members.has(text) && !this.#parts.has(text);
    const isCovered =
      this.#covered.get(element) ??
      textNodesOf(element).every((text) => isSelected(text) || isBlank(text.data) || !isFormattable(text));
    this.#covered.set(element, isCovered);
    return isCovered;
  }

  /** The elements around the node, innermost first, without the content area. */
  ancestorsOf(node: Node): HTMLElement[] {
    const ancestors: HTMLElement[] = [];
    for (
      let parent = node.parentElement;
      parent && parent !== this.container;
      parent = parent.parentElement
    ) {
      ancestors.push(parent);
    }
    return ancestors;
  }

  /** The selected nodes by the innermost block that holds them. */
  byBlock(): Map<HTMLElement, Text[]> {
    const groups = new Map<HTMLElement, Text[]>();
    for (const text of this.nodes) {
      const block = this.ancestorsOf(text).find(isBlock) ?? this.container;
      const group = groups.get(block) ?? [];
      group.push(text);
      groups.set(block, group);
    }
    return groups;
  }

  /** Moves the unselected start and end of an inline element into copies beside it. */
  isolate(element: HTMLElement): void {
    const inside = textNodesOf(element).filter((text) => this.#members.has(text));
    const [first, last] = [inside[0], inside.at(-1)];
    if (!first || !last) return;
    if (first === this.nodes[0]) splitOff(element, first, "previousSibling");
    if (last === this.nodes.at(-1)) splitOff(element, last, "nextSibling");
    this.#covered.clear();
  }

  /** The range from the first to the last node, wherever they have moved. */
  toRange(): Range {
    const range = this.container.ownerDocument.createRange();
    const [first, last] = [this.nodes[0], this.nodes.at(-1)];
    if (first && last) {
      range.setStart(first, 0);
      range.setEnd(last, last.length);
    }
    return range;
  }
}

function touchedTexts(range: Range): Text[] {
  const root = range.commonAncestorContainer;
  if (isText(root)) return [root];
  const walker = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  const { startContainer, startOffset, endContainer, endOffset } = range;
  // Asking the range about each node would take time that grows with the node's index.
  const first = isText(startContainer) ? startContainer : textAfter(walker, startContainer, startOffset);
  const stop = textAfter(walker, endContainer, endOffset);
  const texts: Text[] = [];
  if (first) walker.currentNode = first;
  for (let text = first; text && text !== stop; text = walker.nextNode()) texts.push(text as Text);
  return texts;
}

/** The first text node that begins after a boundary point. */
function textAfter(walker: TreeWalker, node: Node, offset: number): Node | null {
  const child = node.childNodes[offset];
  if (isText(child)) return child;
  let before = child ?? node;
  if (!child) while (before.lastChild) before = before.lastChild;
  walker.currentNode = before;
  return walker.nextNode();
}

/** Neither a part of an atom, nor the header of a code block, nor the white space between blocks. */
function isFormattable(text: Text): boolean {
  if (atomAround(text) || isInLabel(text)) return false;
  return !isBlank(text.data) || !(isBlockElement(text.previousSibling) || isBlockElement(text.nextSibling));
}

/** Splits every element from the node's parent up to `outer`, on one side of the node. */
function splitOff(outer: HTMLElement, node: Node, side: "previousSibling" | "nextSibling"): void {
  for (let inner = node; inner !== outer && inner.parentElement; inner = inner.parentElement) {
    const parent = inner.parentElement;
    const copy = emptyCopyOf(parent);
    for (let sibling = inner[side]; sibling; sibling = inner[side]) {
      if (side === "nextSibling") copy.append(sibling);
      else copy.prepend(sibling);
    }
    // A text format means nothing around an image alone.
    const isNeedless = copy.textContent === "" && (!copy.firstElementChild || isFormatSpan(copy));
    parent[side === "nextSibling" ? "after" : "before"](...(isNeedless ? copy.childNodes : [copy]));
  }
}
