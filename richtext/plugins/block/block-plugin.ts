import blockIcon from "@phosphor-icons/core/regular/square.svg?raw";
import { inlineKey, keysOf, listStep } from "#base/keys";
import type { HotkeyRecord } from "#richtext/core";
import { isAtom, settle } from "#richtext/editing";
import { closestElement, isElement } from "#richtext/html";
import { BasePlugin, ElementResizer } from "#richtext/ui";
import styles from "./block.css?inline";
import { BlockContextMenu } from "./block-context-menu.ts";
import {
  type BlockType,
  contentOf,
  isBlankBlock,
  isBlock,
  isEditable,
  isTextBlock,
  neighborOf,
  setEditable,
} from "./blocks.ts";
import { InsertBlockCommand, MergeBlocksCommand } from "./commands.ts";

/** Milliseconds between the focus leaving the content and the merge of a blank block. */
const autoMergeDelay = 100;

/** Lays the document out in frames that are split, merged, moved and resized as a whole. */
export class BlockPlugin extends BasePlugin {
  readonly name = "block";
  readonly hotkeys: HotkeyRecord[] = [
    { keys: "Ctrl+Alt+N", description: "Insert block", command: "block", icon: "🧱" },
    { keys: "Ctrl+Alt+T", description: "Insert text block", command: "block-text", icon: "📝" },
    { keys: "Ctrl+Alt+C", description: "Insert container", command: "block-container", icon: "📦" },
  ];
  #activeBlock: HTMLElement | undefined;
  #currentResizer: ElementResizer | undefined;
  /** Where the caret was in a block when an arrow key went down. */
  #arrowStart: Range | null = null;

  protected setUp(): void {
    this.addStyles(styles);
    this.showMenuOn(".editor-block", this.own(new BlockContextMenu(this.editor)));
    this.addCommand("block", blockIcon, this.t("Insert Block"), () => this.#insert("text"));
    this.on("block-text", () => this.#insert("text"));
    this.on("block-container", () => this.#insert("container"));
    // Stored markup only says which contents are read-only.
    this.onElement(".block-content:not([contenteditable])", (content) =>
      content.setAttribute("contenteditable", "true"),
    );
    this.listen("click", (event) => this.#handleClick(event));
    this.listen("pointerdown", ({ target, button }) => {
      if (button === 0 && isElement(target) && isBlock(target)) this.#reportOnRelease();
    });
    this.listen("keydown", (event) => this.#handleKey(event), { capture: true });
    this.listen("keyup", (event) => this.#leaveAfterArrow(event));
    this.listen("focusin", ({ target }) => {
      const block = blockOfContent(target);
      if (block && block !== this.#activeBlock) this.#activate(block);
    });
    this.listen(
      "focusout",
      this.debounce(() => this.#hasFocus() || this.autoMergeEmptyBlocks(), autoMergeDelay),
    );
    this.onDestroy(() => this.#deactivate());
  }

  /** Merges the first blank block that another follows with that one. */
  autoMergeEmptyBlocks(): void {
    for (const block of this.editor.getContainer().querySelectorAll<HTMLElement>(".editor-block")) {
      const next = neighborOf(block, "nextElementSibling");
      if (!next || !isBlankBlock(block)) continue;
      new MergeBlocksCommand().setData({ blocks: [block, next] }).execute();
      return;
    }
  }

  /** A popup or menu only borrows the focus, and may be about to fill the blank block. */
  #hasFocus(): boolean {
    const focused = this.editor.getDOMContext().getRoot().activeElement;
    return this.editor.getContainer().contains(focused) || !!focused?.closest(".popup, .context-menu");
  }

  #insert(type: BlockType): HTMLElement {
    return new InsertBlockCommand(this.editor).execute({ type });
  }

  #handleClick({ target }: MouseEvent): void {
    const block = closestElement(target, ".editor-block");
    if (!block) {
      this.#deactivate();
      return;
    }
    if (block !== this.#activeBlock) this.#activate(block);
    if (!isTextBlock(block)) return;
    setEditable(block, true);
    // From a click beside the text, typing wouldn't get there.
    if (target === block) contentOf(block)?.focus();
    this.#currentResizer ??= new ElementResizer(block, {
      handleSize: 8,
      handleColor: "#2563eb",
      editor: this.editor,
    });
  }

  /** A drag of the browser's own resize grip is one change, like a drag of the handle. */
  #reportOnRelease(): void {
    const { editor } = this;
    const press = new AbortController();
    const { signal } = press;
    this.signal.addEventListener("abort", () => press.abort(), { signal });
    editor.disableObserver();
    signal.addEventListener("abort", () => {
      editor.enableObserver();
      editor.handleContentChange();
    });
    for (const type of ["pointerup", "pointercancel"])
      editor
        .getDOMContext()
        .getDocument()
        .addEventListener(type, () => press.abort(), { signal, capture: true });
  }

  #activate(block: HTMLElement): void {
    this.#deactivate();
    this.#activeBlock = block;
    block.classList.add("active");
    setEditable(block, isTextBlock(block));
  }

  #deactivate(): void {
    this.#activeBlock?.classList.remove("active");
    this.#currentResizer?.destroy();
    this.#activeBlock = undefined;
    this.#currentResizer = undefined;
  }

  #handleKey(event: KeyboardEvent): void {
    const block = blockOfContent(event.target);
    this.#arrowStart = block && keysOf(event).startsWith("Arrow") ? this.editor.getRange() : null;
    if (!block || event.isComposing || event.defaultPrevented) return;
    const { key, shiftKey } = event;
    if (key === "Enter" && !shiftKey) this.#continueInNewBlock(block, event);
    else if (key === "Tab") this.#focusNeighbor(block, event);
    else if ((key === "Backspace" || key === "Delete") && isEmpty(block)) {
      event.preventDefault();
      this.#mergeWithNeighbor(block, key === "Backspace");
    }
  }

  /** In some browsers the caret can't get out of what is editable within something that isn't. */
  #leaveAfterArrow(event: KeyboardEvent): void {
    const [start, caret] = [this.#arrowStart, this.editor.getRange()];
    this.#arrowStart = null;
    if (!start?.collapsed || !caret?.collapsed) return;
    if (caret.comparePoint(start.startContainer, start.startOffset) !== 0) return;
    const isForward = listStep(inlineKey(event)) === 1;
    const side = isForward ? "nextElementSibling" : "previousElementSibling";
    let next: Element | null | undefined = blockOfContent(event.target);
    while (next && !next[side]) next = next.parentElement?.closest(".editor-block");
    do next = next?.[side];
    while (next && isAtom(next));
    if (!next) return;
    caret.setStart(next, isForward ? 0 : next.childNodes.length);
    settle(caret);
    closestElement(caret.startContainer, "[contenteditable='true']")?.focus();
    this.editor.getSelector().select(caret);
  }

  #continueInNewBlock(block: HTMLElement, event: KeyboardEvent): void {
    const caret = this.editor.getRange()?.startContainer ?? null;
    // These have their own use for Enter.
    if (block.contains(closestElement(caret, "li, pre, table, .html-editor-table"))) return;
    event.preventDefault();
    // From the content element, rather than from its text, the new block follows this one.
    this.editor.getSelector().setCaret(event.target as Node, 0);
    this.#selectContent(this.#insert("text"));
  }

  /** Without such a neighbor, Tab moves on as it does elsewhere. */
  #focusNeighbor(block: HTMLElement, event: KeyboardEvent): void {
    const neighbor = neighborOf(block, event.shiftKey ? "previousElementSibling" : "nextElementSibling");
    if (!neighbor || !isEditable(neighbor)) return;
    event.preventDefault();
    contentOf(neighbor)?.focus();
  }

  #mergeWithNeighbor(block: HTMLElement, isBackward: boolean): void {
    const neighbor = neighborOf(block, isBackward ? "previousElementSibling" : "nextElementSibling");
    if (!neighbor) return;
    const blocks = isBackward ? [neighbor, block] : [block, neighbor];
    const merged = new MergeBlocksCommand().setData({ blocks }).execute();
    if (merged) this.#selectContent(merged, isBackward ? "end" : "start");
  }

  /** Selects all of the block's content, or puts the caret at one of its ends. */
  #selectContent(block: HTMLElement, edge?: "start" | "end"): void {
    const content = contentOf(block);
    if (!content) return;
    const range = content.ownerDocument.createRange();
    range.selectNodeContents(content);
    if (edge) range.collapse(edge === "start");
    content.focus();
    this.editor.getSelector().select(range);
  }
}

/** The block, if the target of an event is a content element. */
function blockOfContent(target: EventTarget | null): HTMLElement | null {
  return isElement(target) && target.matches(".block-content") ? target.closest(".editor-block") : null;
}

function isEmpty(block: HTMLElement): boolean {
  return contentOf(block)?.textContent === "" && isBlankBlock(block);
}
