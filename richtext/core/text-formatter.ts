import {
  areaOf,
  isAtom,
  isMarker,
  keepBlanks,
  neighborOf,
  textBeside,
  textOnlyAround,
  topLevelNode,
  wrapInLine,
} from "#richtext/editing";
import {
  changeTag,
  closestElement,
  isBlank,
  isBlockElement,
  isElement,
  replaceLegacyElements,
  textNodesOf,
} from "#richtext/html";
import {
  classFormat,
  createSpanIfNeeded,
  dropIfBare,
  propertyFormat,
  removeFormat,
  wrap,
} from "./inline-formats.ts";
import { SelectedText } from "./selected-text.ts";
import type { SelectionStore } from "./selection-store.ts";
import {
  hasOnlyFormatClasses,
  StyleClassManager,
  type StyleCommand,
  styleClassTable,
  textBlockClass,
} from "./style-classes.ts";

const fontProperties = ["font-family", "font-size", "line-height"];
const inlineCommands: StyleCommand[] = ["bold", "italic", "underline", "strikethrough"];
const textBlocks = "h1, h2, h3, h4, h5, h6, p, blockquote, pre";

/** Formats the selected text, which stays selected. With only a caret, a style goes to the text that is typed next. */
export class TextFormatter {
  constructor(
    private readonly container: HTMLElement,
    private readonly selector: SelectionStore,
    private readonly onToggleAtCaret: (command: StyleCommand) => void = () => {},
    private readonly onEdit: () => void = () => {},
  ) {}

  getSelection(): Selection | null {
    return this.selector.getLiveSelection();
  }

  isBlockLevelCommand(command: StyleCommand): boolean {
    return styleClassTable[command].block;
  }

  /** An inline style comes off if all selected text has it, and goes on otherwise. */
  toggleStyle(command: StyleCommand): void {
    if (this.isBlockLevelCommand(command)) {
      this.#toggleAlignment(command);
      return;
    }
    if (this.selector.getRange()?.collapsed) this.onToggleAtCaret(command);
    const format = classFormat(command);
    this.#edit((selected) => {
      const isStyled = (text: Text) => selected.ancestorsOf(text).some(format.isOn);
      if (selected.nodes.every(isStyled)) return removeFormat(selected, format);
      for (const [block, texts] of selected.byBlock()) {
        if (texts.every(isStyled)) continue;
        const isWholeLine = texts.length > 1 && this.#isWholeLine(selected, block);
        if (isWholeLine) StyleClassManager.set(wrap([...block.childNodes], "span"), command);
        for (const text of texts)
          if (!isStyled(text)) StyleClassManager.set(createSpanIfNeeded(text), command);
      }
    });
  }

  /** Whether some selected text has the style. An alignment counts for lines that are selected whole. */
  hasClass(command: StyleCommand): boolean {
    const selected = this.#readSelection();
    const counts = (element: HTMLElement) =>
      StyleClassManager.has(element, command) &&
      (!this.isBlockLevelCommand(command) || selected.covers(element));
    return selected.nodes.some((text) => selected.ancestorsOf(text).some(counts));
  }

  /** The inline value that applies to the first selected text, such as that of "fontFamily". */
  getStyle(property: keyof CSSStyleDeclaration & string): string | null {
    const selected = this.#readSelection();
    const [first] = selected.nodes;
    if (!first) return null;
    const values = selected.ancestorsOf(first).map(({ style }) => String(style[property] ?? ""));
    return values.find(Boolean) ?? "";
  }

  /** Calls `change` with each line that is selected whole, and with a span around all other selected text. */
  applyStyleToSelectedNodes(change: (element: HTMLElement) => void): void {
    this.#edit((selected) => {
      for (const root of this.#getSelectedRoot(selected)) change(root);
    });
  }

  setColor(color: string): void {
    this.#setProperties({ color });
  }

  setBackgroundColor(color: string): void {
    this.#setProperties({ "background-color": color });
  }

  /** An empty text leaves that property as it is. */
  setFont(family: string, size: string, lineHeight: string): void {
    const values = Object.entries({ "font-family": family, "font-size": size, "line-height": lineHeight });
    this.#setProperties(Object.fromEntries(values.filter(([, value]) => value !== "")));
  }

  clearFont(): void {
    this.#edit((selected) => removeFormat(selected, propertyFormat(...fontProperties)));
  }

  /** Makes the selection a heading or another block, with its links and images. List items and cells stay around it. */
  applyBlock(tag = "span"): void {
    this.#edit((selected) => {
      for (const [block, texts] of selected.byBlock()) {
        if (block.closest(".code-block")) continue;
        const isWhole = this.#isWholeLine(selected, block);
        const isReplaced = block.matches(textBlocks) || (isWhole && this.#isPlainLine(block));
        const wrapRuns = () => {
          const children = isWhole ? [...block.childNodes] : isolateChildren(selected, block, texts);
          const made = inlineRuns(children).map((run) => wrap(run, tag));
          made.forEach(takeLineBreak);
          for (const [before, after] of made.flatMap(textsAtBorders)) {
            keepBlanks(before, undefined);
            keepBlanks(undefined, after);
          }
          return made;
        };
        for (const made of isReplaced ? [changeBlock(block, tag)] : wrapRuns())
          made.classList.add(textBlockClass);
      }
    });
  }

  /** Makes the selection plain text again. Links and images stay. */
  clearBlock(): void {
    this.#edit((selected) => {
      for (const block of selected.byBlock().keys()) {
        if (block.closest(".code-block")) continue;
        if (block.matches(textBlocks)) {
          // Only a block that was made from a part of a line goes back into that line, and never glues words.
          const parent = block.parentElement;
          const isPartOfLine =
            parent !== this.container &&
            [...(parent?.children ?? [])].filter(isBlockElement).length === 1 &&
            !textsAtBorders(block).some(
              ([before, after]) =>
                /[\p{L}\p{N}\p{Pe}.,:;!?]$/u.test(before?.data ?? "") &&
                /^[\p{L}\p{N}]/u.test(after?.data ?? ""),
            );
          const plain = changeBlock(block, isPartOfLine ? "span" : "div");
          plain.removeAttribute("class");
          dropIfBare(plain);
        } else if (!selected.covers(block)) continue;
        else if (this.#isPlainLine(block)) block.removeAttribute("class");
        // It takes off any alignment.
        else StyleClassManager.remove(block, "alignLeft");
      }
      for (const command of inlineCommands) removeFormat(selected, classFormat(command));
      removeFormat(selected, propertyFormat("color", "background-color", ...fontProperties));
    });
  }

  #readSelection(): SelectedText {
    return new SelectedText(this.container, this.selector.getRanges());
  }

  #edit(change: (selected: SelectedText) => void): void {
    const selected = this.#readSelection();
    if (selected.nodes.length === 0) return;
    this.onEdit();
    replaceLegacyElements(this.container);
    selected.splitEnds();
    change(selected);
    if (this.container.contains(selected.nodes[0] ?? null)) this.#select(selected.toRange());
  }

  /** Cells that are selected by a range each stay so. */
  #select(range: Range): void {
    if (this.selector.getRanges().length < 2) this.selector.select(range);
  }

  #setProperties(values: Record<string, string>): void {
    this.#edit((selected) => {
      removeFormat(selected, propertyFormat(...Object.keys(values)));
      for (const root of this.#getSelectedRoot(selected)) {
        for (const [name, value] of Object.entries(values)) root.style.setProperty(name, value);
        dropIfBare(root);
      }
    });
  }

  #getSelectedRoot(selected: SelectedText): HTMLElement[] {
    return [...selected.byBlock()].flatMap(([block, texts]) => {
      const takesStyle = this.#isPlainLine(block) || block.matches(`li, ${textBlocks}`);
      if (!takesStyle || !this.#isWholeLine(selected, block)) return texts.map(createSpanIfNeeded);
      // A link has a color of its own, which the line's wouldn't replace.
      return [
        block,
        ...texts
          .filter((text) => block.contains(text.parentElement?.closest("a") ?? null))
          .map(createSpanIfNeeded),
      ];
    });
  }

  #toggleAlignment(command: StyleCommand): void {
    const range = this.selector.getRange();
    if (!range || range.collapsed) return;
    const lines = new Set<HTMLElement>();
    const addLineOf = (node: ChildNode) => {
      // A cell has lines of its own, but code can't hold one.
      const area = textOnlyAround(node) ? this.container : areaOf(node);
      const top = topLevelNode(area ?? this.container, node) ?? node;
      const block = isElement(top) && isBlockElement(top) ? top : wrapInLine(top);
      const item = closestElement(node, "li");
      // Stored lists can be aligned as a whole, up to items that have an alignment of their own.
      const isAsWhole =
        StyleClassManager.has(block, command) && closestElement(node, '[class*="format-align-"]') === block;
      if (!item || !block.contains(item) || isAsWhole) lines.add(block);
      else lines.add(lineInItem(item, node));
    };
    this.onEdit();
    const images = [...this.container.querySelectorAll("img")].filter((image) => range.intersectsNode(image));
    const { startContainer, startOffset, endContainer, endOffset } = range;
    const [first, last] = [startContainer.childNodes[startOffset], endContainer.childNodes[endOffset - 1]];
    for (const node of [...this.#readSelection().nodes, ...images]) addLineOf(node);
    // What was moved into a line has left the selection.
    if (first) range.setStartBefore(first);
    else range.setStart(startContainer, startOffset);
    if (last) range.setEndAfter(last);
    else range.setEnd(endContainer, endOffset);
    this.#select(range);
    for (const line of lines) {
      if (StyleClassManager.has(line, command)) StyleClassManager.remove(line, command);
      else StyleClassManager.set(line, command);
    }
  }

  /** A block of inline content, all of whose text is selected. */
  #isWholeLine(selected: SelectedText, block: HTMLElement): boolean {
    return block !== this.container && selected.covers(block) && ![...block.children].some(isBlockElement);
  }

  /** A top-level `div` that no plugin owns. */
  #isPlainLine(block: HTMLElement): boolean {
    return block.localName === "div" && block.parentNode === this.container && hasOnlyFormatClasses(block);
  }
}

/** Preformatted text keeps its lines and blanks. */
function changeBlock(block: HTMLElement, tag: string): HTMLElement {
  const changed = changeTag(block, tag);
  if (block.localName === "pre" && tag !== "pre") changed.style.whiteSpace = "pre-wrap";
  return changed;
}

/** An item that holds a nested list or other blocks isn't a line itself. */
function lineInItem(item: HTMLElement, node: Node): HTMLElement {
  const part = topLevelNode(item, node);
  if (!part || item.matches(`.${textBlockClass}`) || ![...item.children].some(isBlockElement)) return item;
  return isElement(part) && isBlockElement(part) ? part : wrapInLine(part);
}

/** The selected children of the block, split so that they hold nothing else. */
function isolateChildren(selected: SelectedText, block: HTMLElement, texts: Text[]): ChildNode[] {
  const children = texts.map((text) => topLevelNode(block, text) ?? text);
  for (const child of new Set(children)) if (isElement(child)) selected.isolate(child);
  const all = [...block.childNodes];
  let [first, last] = [children[0], children.at(-1)];
  if (!first || !last) return [];
  const isSelectedAtom = (node: ChildNode | null) => isAtom(node) && selected.reaches(node as ChildNode);
  while (isSelectedAtom(first.previousSibling)) first = first.previousSibling as ChildNode;
  while (isMarker(last.nextSibling) || isSelectedAtom(last.nextSibling)) last = last.nextSibling as ChildNode;
  const [start, end] = [lineEnd(first, "previousSibling"), lineEnd(last, "nextSibling")];
  return all.slice(all.indexOf(start && end ? start : first), all.indexOf((start && end) ?? last) + 1);
}

/** The last node of the line on one side, if only links, pictures and the like lie between. */
function lineEnd(node: ChildNode, side: "previousSibling" | "nextSibling"): ChildNode | undefined {
  let end = node;
  for (let next = node[side]; next && !isBlockElement(next) && next.nodeName !== "BR"; next = next[side]) {
    if (!isAtom(next) && !isBlank(next.textContent)) return undefined;
    end = next;
  }
  return end;
}

/** Behind a block, the break that ended its line would show as an empty one. Within, it is there for `clearBlock`. */
function takeLineBreak(block: HTMLElement): void {
  const end = document.createRange();
  end.setStartAfter(block);
  const next = neighborOf(end, "nextSibling");
  if (next?.nodeName === "BR") block.append(next);
}

/** The texts that meet at the start and at the end of a block within a line. */
function textsAtBorders(block: HTMLElement): [before?: Text, after?: Text][] {
  const texts = textNodesOf(block);
  const endsLine = block.lastChild?.nodeName === "BR";
  return [
    [textBeside(block, "previousSibling"), texts[0]],
    [texts.at(-1), endsLine ? undefined : textBeside(block, "nextSibling")],
  ];
}

/** The stretches between the blocks among these siblings. */
function inlineRuns(siblings: ChildNode[]): ChildNode[][] {
  const runs: ChildNode[][] = [[]];
  for (const node of siblings) {
    if (isBlockElement(node)) runs.push([]);
    else runs.at(-1)?.push(node);
  }
  return runs.filter((run) => run.some((node) => isElement(node) || !isBlank(node.textContent)));
}
