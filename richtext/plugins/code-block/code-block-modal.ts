/*
 * Collects a language and a text in one popup and hands them to whoever opened it. `show` stores
 * the caller's callback and fills both fields, and pressing Save sends the trimmed text to that
 * callback. The popup is built once and used again for each insertion or edit.
 */
import type { HtmlEditor } from "#richtext/core";
import { EditorPopup } from "#richtext/ui";

/** Those without a definition are shown as plain text. */
const codeBlockLanguages =
  "plaintext javascript typescript jsx tsx html css scss python java c cpp csharp go rust sql json yaml markdown bash php ruby".split(
    " ",
  );

/**
 * `#submit` passes a code that is trimmed and not empty.
 */
type SaveCode = (code: string, language: string) => void;

/** Asks for the language and the code of a new or an existing block. */
export class CodeBlockModal {
  readonly #popup: EditorPopup;
  /**
   * Belongs to the latest call of `show`, which replaces the one before. Cancel leaves it set, but
   * it can't run until Save is pressed.
   */
  #onSave: SaveCode | undefined;

  /**
   * The button handlers read `#popup` only when clicked, by which time the assignment is done.
   */
  constructor(editor: HtmlEditor) {
    this.#popup = new EditorPopup(editor, {
      title: editor.t("Insert Code Block"),
      className: "code-block-modal",
      items: [
        { type: "list", id: "language", label: editor.t("Language"), options: codeBlockLanguages },
        {
          type: "textarea",
          id: "code",
          label: editor.t("Code"),
          placeholder: editor.t("Enter your code here..."),
        },
      ],
      buttons: [
        { label: editor.t("Cancel"), variant: "secondary", onClick: () => this.#popup.hide() },
        { label: editor.t("Save"), variant: "primary", onClick: () => this.#submit() },
      ],
    });
  }

  /**
   * Sets both fields even when the caller gives neither, so nothing from an earlier use is left in
   * them.
   */
  show(onSave: SaveCode, code = "", language = "plaintext"): void {
    this.#onSave = onSave;
    this.#popup.setValue("language", language);
    this.#popup.setValue("code", code);
    this.#popup.show();
    this.#popup.setFocus("code");
  }

  destroy(): void {
    this.#popup.destroy();
    this.#onSave = undefined;
  }

  /**
   * A text of white space only, such as " ", keeps the popup open and saves nothing. Trimming also
   * takes the indentation of the first line, but not that of later ones.
   */
  #submit(): void {
    const code = this.#popup.getText("code").trim();
    if (code === "") return;
    // Hiding has to come before the callback, which may call `show` again, as an edit does when
    // its question is declined. In the other order the reopened popup would be closed at once.
    this.#popup.hide();
    this.#onSave?.(code, this.#popup.getText("language"));
  }
}
