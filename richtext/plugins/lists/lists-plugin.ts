import bulletsIcon from "@phosphor-icons/core/regular/list-bullets.svg?raw";
import numbersIcon from "@phosphor-icons/core/regular/list-numbers.svg?raw";
import type { HotkeyRecord } from "#richtext/core";
import {
  areaOf,
  extendToLine,
  leaveTouched,
  liftItem,
  selectedLines,
  settle,
  takeLines,
} from "#richtext/editing";
import { closestElement, hasContent } from "#richtext/html";
import {
  BasePlugin,
  createBreakElement,
  createParagraphElement,
  createTaggedElement,
  setButtonActive,
} from "#richtext/ui";
import { itemsToLines, linesToItems, listSelector } from "./list-items.ts";
import styles from "./lists.css?inline";

const kinds = {
  unordered: { tag: "ul", marker: "list-disc" },
  ordered: { tag: "ol", marker: "list-decimal" },
} as const;

type ListKind = keyof typeof kinds;

/** Bullet lists and numbered lists. */
export class ListsPlugin extends BasePlugin {
  readonly name = "lists";
  readonly hotkeys: HotkeyRecord[] = [
    { keys: "Ctrl+Shift+B", description: "Bulleted list", command: "lists-unordered", icon: "•" },
    { keys: "Ctrl+Shift+N", description: "Numbered list", command: "lists-ordered", icon: "1\uFE0F\u20E3" },
  ];
  readonly #buttons = new Map<ListKind, HTMLElement>();

  /**
   * Makes a list, changes its kind, or dissolves one that has this kind already. A caret means only its line or item.
   */
  toggleList(kind: ListKind): void {
    this.editor.edit((range) => {
      if (!range.collapsed) leaveTouched(range);
      const list = this.#closest(range.commonAncestorContainer, listSelector);
      const item = range.collapsed && this.#closest(range.startContainer, "li");
      // Its items are the only store of the footnotes' texts.
      if (list?.matches(".footnotes-list")) return;
      if (!list) this.createNewList(range, kind);
      else if (list.localName !== kinds[kind].tag) this.replaceList(list, kind, range);
      else if (item) liftItem(range, item);
      else range.selectNodeContents(this.unwrapList(list));
    });
  }

  unwrapList(list: HTMLElement): HTMLElement {
    const block = itemsToLines(list);
    list.replaceWith(block);
    return block;
  }

  replaceList(list: HTMLElement, kind: ListKind, range: Range): void {
    const selected = new StaticRange(range);
    const replacement = createTaggedElement(kinds[kind].tag);
    replacement.append(...list.childNodes);
    list.replaceWith(replacement);
    this.applyListStyles(replacement, kind);
    const moved = (node: Node) => (node === list ? replacement : node);
    range.setStart(moved(selected.startContainer), selected.startOffset);
    range.setEnd(moved(selected.endContainer), selected.endOffset);
  }

  /** The range becomes the last item's content, or stays a caret in its text. */
  createNewList(range: Range, kind: ListKind): void {
    const caret = range.collapsed ? markCaret(range) : undefined;
    const [first, second] = selectedLines(range);
    // A mouse that selects several lines rarely stops behind the last letter, and may start behind the line above.
    if (first && second) {
      range.setStart(first.startContainer, first.startOffset);
      extendToLine(range);
    }
    this.#includeTouchedLists(range);
    const items = linesToItems(takeLines(range));
    const list = createTaggedElement(kinds[kind].tag);
    list.append(...(items.length > 0 ? items : [createTaggedElement("li")]));
    range.insertNode(list);
    this.applyListStyles(list, kind);
    const last = list.lastElementChild ?? list;
    if (caret) joinLists(list);
    range.selectNodeContents(last);
    if (caret && last.contains(caret)) {
      range.setStartBefore(caret);
      range.collapse(true);
    }
    const parent = caret?.parentNode;
    caret?.remove();
    parent?.normalize();
    if (!hasContent(last)) {
      last.textContent = this.t("List item");
      range.selectNodeContents(last);
    }
  }

  applyListStyles(list: HTMLElement, kind: ListKind): void {
    list.className = `${kinds[kind].marker} pl-8 my-4 space-y-2`;
    // Its markers stand where its text begins: at the right in Arabic.
    list.dir = "auto";
    for (const item of list.querySelectorAll("li")) item.className = "pl-2";
  }

  exitListAndInsertBreak(): void {
    const list = this.#closest(this.editor.getRange()?.commonAncestorContainer, "li")?.parentElement;
    if (!list) return;
    const paragraph = createParagraphElement("my-4");
    // Without the break, the paragraph has no line for the caret.
    paragraph.append(createBreakElement());
    list.after(paragraph);
    this.editor.getSelector().setCaret(paragraph, 0);
  }

  handleSelectionChange(): void {
    const list = this.#closest(this.editor.getRange()?.commonAncestorContainer, listSelector);
    for (const [kind, button] of this.#buttons) setButtonActive(button, list?.localName === kinds[kind].tag);
  }

  protected setUp(): void {
    this.addStyles(styles);
    this.#addKind("unordered", bulletsIcon, this.t("Bullet List"));
    this.#addKind("ordered", numbersIcon, this.t("Numbered List"));
    this.on("selectionchange", () => this.handleSelectionChange());
    this.listen("keydown", (event) => {
      if (event.key !== "Enter" || !(event.ctrlKey || event.metaKey) || event.defaultPrevented) return;
      event.preventDefault();
      this.exitListAndInsertBreak();
    });
  }

  #addKind(kind: ListKind, icon: string, title: string): void {
    const toggle = () => {
      this.editor.ensureEditorFocus();
      this.toggleList(kind);
      this.handleSelectionChange();
    };
    this.#buttons.set(kind, this.addButton({ icon, title, onClick: toggle }));
    this.on(`lists-${kind}`, toggle);
  }

  /** A list that the selection reaches into joins the new one whole. */
  #includeTouchedLists(range: Range): void {
    const listAt = (node: Node) => this.#closest(node, listSelector);
    for (let list = listAt(range.startContainer); list; list = listAt(range.startContainer))
      range.setStartBefore(list);
    for (let list = listAt(range.endContainer); list; list = listAt(range.endContainer))
      range.setEndAfter(list);
  }

  /** Around a cell or the editor itself may be another list. */
  #closest(node: Node | undefined, selector: string): HTMLElement | null {
    const found = closestElement(node ?? null, selector);
    return node && found && areaOf(found) === areaOf(node) ? found : null;
  }
}

/** Selects the caret's line, with an element that keeps the caret's place in it. */
function markCaret(range: Range): HTMLElement {
  const marker = createTaggedElement("img");
  settle(range);
  range.insertNode(marker);
  range.selectNode(marker);
  extendToLine(range);
  return marker;
}

/** An item that was taken out of a list and put back is a part of it again. */
function joinLists(list: Element): void {
  const { previousElementSibling: previous, nextElementSibling: next } = list;
  if (next?.localName === list.localName) {
    list.append(...next.childNodes);
    next.remove();
  }
  if (previous?.localName === list.localName) {
    previous.append(...list.childNodes);
    list.remove();
  }
}
