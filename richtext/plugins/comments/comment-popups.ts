import type { HtmlEditor } from "#richtext/core";
import {
  createButtonElement,
  createDivElement,
  createParagraphElement,
  createTextareaElement,
  EditorPopup,
} from "#richtext/ui";

/** The text is trimmed and not empty for "save", and empty for "delete". */
type CommentCallback = (text: string, action: "save" | "delete") => void;

/** Takes the text of a new or an existing comment. */
export class CommentMenu {
  readonly #popup: EditorPopup;
  readonly #textarea = createTextareaElement("Add your comment...");
  readonly #deleteButton: HTMLElement;
  #callback: CommentCallback | undefined;

  constructor(editor: HtmlEditor) {
    const title = editor.t("Insert Comment");
    this.#textarea.ariaLabel = title;
    this.#textarea.className =
      "comment-content w-full h-32 p-2 border rounded-lg resize-none focus:outline-none focus:ring-2 focus:ring-blue-500";
    this.#deleteButton = createButtonElement(editor.t("Delete Comment"), () => this.#finish("", "delete"));
    this.#deleteButton.className =
      "delete-comment hidden px-3 py-1.5 text-sm text-red-600 hover:text-red-700 transition-colors";
    const hint = editor.t("Use comments to provide feedback or suggestions.");
    const row = createDivElement("flex justify-between items-center mt-4");
    row.append(createParagraphElement("text-sm text-gray-500", hint), this.#deleteButton);
    const content = createDivElement("p-4");
    content.append(this.#textarea, row);
    this.#popup = new EditorPopup(editor, {
      title,
      className: "comment-menu",
      items: [{ type: "custom", id: "comment-content", content }],
      buttons: [
        { label: editor.t("Cancel"), variant: "secondary", onClick: () => this.#popup.hide() },
        { label: editor.t("Save"), variant: "primary", onClick: () => this.#submit() },
      ],
    });
  }

  show(callback: CommentCallback, text = "", showDelete = false): void {
    this.#callback = callback;
    this.#textarea.value = text;
    this.#deleteButton.classList.toggle("hidden", !showDelete);
    this.#popup.show();
    this.#textarea.focus();
  }

  destroy(): void {
    this.#popup.destroy();
  }

  #submit(): void {
    const text = this.#textarea.value.trim();
    if (text) this.#finish(text, "save");
  }

  #finish(...result: Parameters<CommentCallback>): void {
    this.#popup.hide();
    this.#callback?.(...result);
  }
}

export class CommentErrorModal {
  readonly #popup: EditorPopup;

  constructor(editor: HtmlEditor) {
    this.#popup = new EditorPopup(editor, {
      title: editor.t("Error"),
      className: "error-modal",
      buttons: [{ label: "OK", variant: "primary", onClick: () => this.#popup.hide() }],
    });
  }

  show(message: string): void {
    this.#popup.setItems([{ type: "text", id: "error-message", value: message }]);
    this.#popup.show();
  }

  destroy(): void {
    this.#popup.destroy();
  }
}
