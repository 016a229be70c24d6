/*
 * Draws the states of the undo stack as a list beside a diff of one state against its predecessor,
 * and hands a chosen state's content to a callback, which does the restoring. Each showing takes
 * new states and a new callback, rebuilds the list, opens the popup and then fills the diff; a
 * click on an item refills only the diff. The list's children stand in the order of the states, so
 * one index serves both.
 */
import type { HtmlEditor } from "#richtext/core";
import { closestElement, isElement, parseDocument } from "#richtext/html";
import { createButtonElement, createDivElement, createSpanElement, EditorPopup } from "#richtext/ui";
import { diffHtml, renderDiff } from "./diff.ts";
import type { HistoryState } from "./history-manager.ts";

/** A popup that lists the versions, shows what each has changed, and restores one. */
export class HistoryViewer {
  readonly #list = createDivElement("history-list");
  readonly #diff = createDivElement("diff-view");
  readonly #popup: EditorPopup;
  #states: readonly HistoryState[] = [];
  #onRestore: ((content: string) => void) | undefined;

  constructor(private readonly editor: HtmlEditor) {
    const columns = createDivElement("history-columns");
    columns.append(this.#list, this.#diff);
    // The focus lets the keyboard scroll it.
    this.#diff.tabIndex = 0;
    // Links copied from the document look the same in the diff, but a click on one must not leave
    // the page.
    this.#diff.addEventListener("click", (event) => {
      if (closestElement(event.target, "a")) event.preventDefault();
    });
    this.#popup = new EditorPopup(editor, {
      title: editor.t("Edit History"),
      className: "history-viewer-modal",
      items: [{ type: "custom", id: "html-viewer-content", content: columns }],
      // The copy of the document repeats its ids.
      onClose: () => this.#diff.replaceChildren(),
    });
  }

  show(states: readonly HistoryState[], currentIndex: number, onRestore: (content: string) => void): void {
    this.#states = states;
    this.#onRestore = onRestore;
    this.renderHistoryList(currentIndex);
    this.#popup.show();
    // Comes after the popup is shown, because scrolling to a mark has no effect on elements that
    // aren't laid out.
    this.showDiff(currentIndex);
    this.#list.children[currentIndex]?.scrollIntoView({ block: "nearest" });
  }

  renderHistoryList(currentIndex: number): void {
    this.#list.replaceChildren(...this.#states.map((state, index) => this.#createItem(state, index)));
    this.#list.children[currentIndex]?.classList.add("current", "selected");
  }

  showDiff(index: number): void {
    const { editor } = this;
    for (const [position, button] of this.#list.querySelectorAll(".history-version").entries()) {
      button.ariaPressed = String(position === index);
    }
    // Index 0 has no state before it, so the first version is compared with an empty text and its
    // words show as added.
    const diff = diffHtml(this.#states[index - 1]?.content ?? "", this.#states[index]?.content ?? "");
    const content = createDivElement("diff-content html-editor");
    content.append(parseDocument(renderDiff(diff)));
    content.querySelectorAll("ul, ol").forEach(wrapRemovedItems);
    const caption = index > 0 ? editor.t("Changes from previous version:") : editor.t("Initial version");
    this.#diff.replaceChildren(createDivElement("diff-caption", caption), content);
    content.querySelector(".diff-add, .diff-remove")?.scrollIntoView({ block: "nearest" });
  }

  destroy(): void {
    this.#popup.destroy();
    this.#states = [];
    this.#onRestore = undefined;
  }

  #createItem({ content, timestamp }: HistoryState, index: number): HTMLElement {
    const version = createButtonElement(this.editor.t("Version {{number}}", { number: index + 1 }));
    version.className = "history-version";
    version.append(createSpanElement("history-age", this.#describeAge(timestamp)));
    const restore = createButtonElement(this.editor.t("Restore"), (event) => {
      // Otherwise the click would bubble to the item, whose listener would fill the diff again
      // after the popup was hidden.
      event.stopPropagation();
      this.#popup.hide();
      this.#onRestore?.(content);
    });
    restore.className = "restore-button";
    const item = createDivElement("history-item");
    item.dataset.index = String(index);
    item.addEventListener("click", () => this.showDiff(index));
    item.append(version, restore);
    return item;
  }

  #describeAge(timestamp: number): string {
    const { editor } = this;
    // Both units are rounded down: 59 minutes give 0 hours and are told in minutes, 119 minutes
    // give "1 hour ago". A time in the future, after the clock was set back, gives negative
    // minutes and so "Just now".
    const minutes = Math.floor((Date.now() - timestamp) / 60_000);
    const hours = Math.floor(minutes / 60);
    if (minutes < 1) return editor.t("Just now");
    if (minutes === 1) return editor.t("1 minute ago");
    if (hours < 1) return editor.t("{{count}} minutes ago", { count: minutes });
    if (hours === 1) return editor.t("1 hour ago");
    if (hours < 24) return editor.t("{{count}} hours ago", { count: hours });
    return new Date(timestamp).toLocaleString();
  }
}

/** The words of an item that is gone stand between the others. They become an item again. */
function wrapRemovedItems(list: Element): void {
  let item: HTMLElement | undefined;
  for (const node of [...list.childNodes]) {
    if (!isElement(node) || node.localName === "li") {
      item = undefined;
      continue;
    }
    // The first stray element of a run opens an item in its own place, and those that follow
    // directly join it. An existing item or a text node ends the run. The loop goes over a copy of
    // the child nodes, since this moves them.
    item ??= list.insertBefore(document.createElement("li"), node);
    item.append(node);
  }
}
