import icon from "@phosphor-icons/core/regular/chat-text.svg?raw";
import type { HotkeyRecord } from "#richtext/core";
import { closestElement } from "#richtext/html";
import { BasePlugin, createDivElement } from "#richtext/ui";
import { CommentManager } from "./comment-manager.ts";
import { markComment, unmarkComment } from "./comment-markup.ts";
import { CommentErrorModal, CommentMenu } from "./comment-popups.ts";
import styles from "./comments.css?inline";

/** Pixels between a marker and its tooltip. */
const tooltipGap = 8;

/** Attaches review comments to selected text. */
export class CommentsPlugin extends BasePlugin {
  readonly name = "comments";
  readonly hotkeys: HotkeyRecord[] = [
    { keys: "Ctrl+Alt+J", description: "Insert comment", command: "comment", icon: "💬" },
  ];
  #manager = new CommentManager();
  #menu: CommentMenu | undefined;
  #errorModal: CommentErrorModal | undefined;

  addComment(): void {
    const [range, ...further] = this.editor.getSelector().getRanges();
    if (!range && this.editor.getSelector().getLiveSelection()?.rangeCount)
      this.#errorModal?.show(this.t("Please select text inside the editor"));
    else if (!range || range.collapsed)
      this.#errorModal?.show(this.t("Please select some text to comment on"));
    else this.#menu?.show((text) => this.#insertMarker(this.#manager.createComment(text).id, range, further));
  }

  protected setUp(): void {
    this.addStyles(styles);
    this.#menu = this.own(new CommentMenu(this.editor));
    this.#errorModal = this.own(new CommentErrorModal(this.editor));
    this.addButton({ icon, title: this.t("Insert Comment"), onClick: () => this.addComment() });
    this.on("comment", () => this.addComment());
    this.onActivate(".comment-marker", (marker) => this.#editComment(marker));
    this.onElement(".comment-marker", ({ dataset }) => this.#manager.restoreComment(dataset.commentId ?? ""));
    this.#setUpTooltip();
    this.onDestroy(() => {
      this.#manager = new CommentManager();
    });
  }

  #setUpTooltip(): void {
    const tooltip = this.own(
      Object.assign(createDivElement("comment-tooltip"), { role: "tooltip", hidden: true }),
    );
    this.editor.getDOMContext().appendChild(tooltip);
    this.listen("mouseover", ({ target }) => {
      const { marker, comment } = this.#commentAt(target);
      if (!marker || !comment) return;
      const { left, width, bottom } = marker.getBoundingClientRect();
      Object.assign(tooltip, { textContent: comment.content, hidden: false });
      Object.assign(tooltip.style, { left: `${left + width / 2}px`, top: `${bottom + tooltipGap}px` });
    });
    const hide = () => {
      tooltip.hidden = true;
    };
    this.listen("mouseout", hide);
    // A marker that is deleted under the pointer sends no event.
    this.listen("input", hide);
  }

  #insertMarker(id: string, range: Range, further: Range[]): void {
    try {
      this.editor.getSelector().select(range);
      this.editor.edit((selected) => markComment(selected, id, further));
    } catch (error) {
      console.error("Failed to insert comment:", error);
      this.#errorModal?.show(this.t("Failed to insert comment. Please try selecting a simpler text range."));
    }
  }

  /** The marker of a loaded document has lost its text, but can get a new one or be deleted. */
  #editComment(marker: HTMLElement): void {
    const { id, comment } = this.#commentAt(marker);
    if (!id) return;
    const apply = (text: string, action: string) => {
      if (action === "delete") {
        this.#manager.deleteComment(id);
        unmarkComment(this.editor.getContainer(), id);
      } else if (comment) this.#manager.updateComment(id, text);
      else this.#manager.createComment(text, id);
    };
    this.#menu?.show(apply, comment?.content, true);
  }

  #commentAt(target: EventTarget | null) {
    const marker = closestElement(target, ".comment-marker");
    const id = marker?.dataset.commentId ?? "";
    return { marker, id, comment: this.#manager.getComment(id) };
  }
}
