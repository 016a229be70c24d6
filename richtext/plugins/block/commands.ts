import type { HtmlEditor } from "#richtext/core";
import { areaOf, copyRange, deleteRange, insertNodes, textOnlyAround } from "#richtext/editing";
import { closestElement, hasContent, isText, parsePiece } from "#richtext/html";
import { createBreakElement } from "#richtext/ui";
import {
  type BlockType,
  contentOf,
  copyOf,
  createBlock,
  createSplitContainer,
  type Direction,
  isBlankBlock,
  isBlock,
  isEditable,
  isTextBlock,
  setEditable,
} from "./blocks.ts";

// Each command changes the document at once, or not at all if it doesn't apply to its blocks.

interface InsertOptions {
  type?: BlockType;
  /** Of a split container. */
  direction?: Direction;
  /** Of a text block. */
  content?: string;
}

export class InsertBlockCommand {
  readonly name = "insertBlock";

  constructor(private readonly editor: HtmlEditor) {}

  /** Inserts at the selection, or else at the end. What is selected becomes the block's content. */
  execute(options: InsertOptions = {}): HTMLElement {
    const { editor } = this;
    const block = this.#build(options);
    const nodes = document.createDocumentFragment();
    nodes.append(block, createBreakElement());
    const range = editor.getRange();
    const ancestor = range?.commonAncestorContainer ?? null;
    const enclosing = closestElement(ancestor, ".editor-block");
    if (!range) editor.getContainer().append(nodes);
    else if (enclosing && !isText(ancestor)) {
      // A split container keeps to its two halves.
      (enclosing.parentElement?.matches(".split-container") ? enclosing.parentElement : enclosing).after(
        nodes,
      );
    } else
      editor.edit((caret) => {
        const selected = this.#takeSelected(caret);
        // A blank half of a split container would be merged away, and with it the container.
        if (selected && (options.type !== "split" || hasContent(selected)))
          contentOf(block)?.replaceChildren(selected);
        insertNodes(caret, nodes);
      });
    markActive(block);
    return block;
  }

  /** Takes the selection out of the document, unless that lies in code or in several cells. */
  #takeSelected(range: Range): DocumentFragment | undefined {
    if (range.collapsed) return isText(range.startContainer) ? document.createDocumentFragment() : undefined;
    const ends = this.editor
      .getSelector()
      .getRanges()
      .flatMap((one) => [one.startContainer, one.endContainer]);
    if (textOnlyAround(range.startContainer) || new Set(ends.map(areaOf)).size > 1) {
      range.collapse(true);
      return undefined;
    }
    const selected = parsePiece(copyRange(range));
    deleteRange(range);
    // The selection may end where the next line starts.
    const { lastElementChild: last } = selected;
    if (last && last !== selected.firstElementChild && !hasContent(last) && !last.querySelector("br"))
      last.remove();
    for (const { id } of this.editor.getContainer().querySelectorAll("[id]"))
      selected.getElementById(id)?.removeAttribute("id");
    return selected;
  }

  #build({ type = "text", direction = "horizontal", content }: InsertOptions): HTMLElement {
    const { editor } = this;
    if (type === "split") return createSplitContainer(direction, ...createDefaultHalves(editor));
    if (type === "container") return createBlock("container", editor.t("Container Block"));
    return createBlock("text", content ?? editor.t("New Block"));
  }
}

/** A command that takes its input before it is executed. */
abstract class BlockCommand<Data> {
  abstract readonly name: string;
  #data: Data | undefined;

  setData(data: Data): this {
    this.#data = data;
    return this;
  }

  /** Returns the block that was made, if any. */
  execute(): HTMLElement | undefined {
    return this.#data && this.apply(this.#data);
  }

  protected abstract apply(data: Data): HTMLElement | undefined;
}

/** Both halves get the block's content. */
export class SplitBlockCommand extends BlockCommand<{ block: HTMLElement; direction: Direction }> {
  readonly name = "splitBlock";

  constructor(private readonly editor: HtmlEditor) {
    super();
  }

  protected apply({ block, direction }: { block: HTMLElement; direction: Direction }) {
    const content = contentOf(block);
    if (!content || !isBlock(block) || block.matches(".split-container")) return undefined;
    const copy = copyOf(content);
    const [first, second] = isBlankBlock(block)
      ? createDefaultHalves(this.editor)
      : [createBlock("text", ...content.childNodes), createBlock("text", ...copy.childNodes)];
    const container = createSplitContainer(direction, first, second);
    block.replaceWith(container);
    markActive(first);
    return container;
  }
}

/** Joins adjacent text blocks, given in document order, with a line feed between their contents. */
export class MergeBlocksCommand extends BlockCommand<{ blocks: HTMLElement[] }> {
  readonly name = "mergeBlocks";

  protected apply({ blocks }: { blocks: HTMLElement[] }) {
    const [first, ...rest] = blocks;
    const areAdjacent = rest.every((block, index) => block.previousElementSibling === blocks[index]);
    if (!first || rest.length === 0 || !areAdjacent || !blocks.every(isTextBlock)) return undefined;
    const contents = blocks.filter((block) => !isBlankBlock(block)).map(trimmedNodesOf);
    const merged = createBlock("text", ...contents.flatMap((nodes) => ["\n", ...nodes]).slice(1));
    first.replaceWith(merged);
    for (const block of rest) block.remove();
    markActive(merged);
    return merged;
  }
}

/** The copy has the block's kind and size, and a text of its own. */
export class DuplicateBlockCommand extends BlockCommand<{ block: HTMLElement }> {
  readonly name = "duplicateBlock";

  constructor(private readonly editor: HtmlEditor) {
    super();
  }

  protected apply({ block }: { block: HTMLElement }) {
    if (!isBlock(block)) return undefined;
    const copy = copyOf(block);
    copy.contentEditable = "false";
    contentOf(copy)?.replaceChildren(this.editor.t("Duplicated Block"));
    setEditable(copy, true);
    block.after(copy);
    markActive(copy);
    return copy;
  }
}

export class DeleteBlockCommand extends BlockCommand<HTMLElement> {
  readonly name = "deleteBlock";

  setBlock(block: HTMLElement): this {
    return this.setData(block);
  }

  protected apply(block: HTMLElement): undefined {
    if (isBlock(block)) block.remove();
  }
}

function createDefaultHalves(editor: HtmlEditor): [HTMLElement, HTMLElement] {
  return [createBlock("text", editor.t("Block 1")), createBlock("text", editor.t("Block 2"))];
}

function markActive(block: HTMLElement): void {
  if (isEditable(block)) block.classList.add("active");
}

function trimmedNodesOf(block: HTMLElement): Node[] {
  const nodes = [...(contentOf(block)?.childNodes ?? [])];
  const [first, last] = [nodes[0], nodes.at(-1)];
  if (isText(first)) first.data = first.data.trimStart();
  if (isText(last)) last.data = last.data.trimEnd();
  return nodes;
}
