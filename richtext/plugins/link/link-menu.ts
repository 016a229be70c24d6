/*
 * Asks for a link's details in one popup and hands them to the callback given for that opening.
 * Opening stores the callback and fills the fields, and submitting reads them back into a new
 * record. Inserting and editing can share the popup, because each opening replaces both the
 * callback and the values.
 */
import type { HtmlEditor } from "#richtext/core";
import { EditorPopup } from "#richtext/ui";

export interface LinkRecord {
  url: string;
  /** The link's text. */
  anchor: string;
  title: string;
  nofollow: boolean;
  targetBlank: boolean;
}

/** The popup for a link's address and options. */
export class LinkMenu {
  readonly #popup: EditorPopup;
  /**
   * Stays set after a cancel, until the next opening replaces it or destroy drops it.
   */
  #callback: ((link: LinkRecord) => void) | undefined;

  constructor(editor: HtmlEditor) {
    this.#popup = new EditorPopup(editor, {
      title: editor.t("Insert Link"),
      className: "link-menu",
      items: [
        { type: "input", id: "link-url", label: editor.t("URL") },
        { type: "input", id: "link-anchor", label: editor.t("Anchor") },
        { type: "input", id: "link-title", label: editor.t("Title") },
        { type: "checkbox", id: "link-nofollow", label: editor.t('Add rel="nofollow"') },
        { type: "checkbox", id: "link-blank", label: editor.t('Open in new tab (target="_blank")') },
      ],
      buttons: [
        { label: editor.t("Cancel"), variant: "secondary", onClick: () => this.#popup.hide() },
        { label: editor.t("Insert"), variant: "primary", onClick: () => this.handleSubmit() },
      ],
    });
  }

  /** `callback` is called after the popup has closed. */
  show(callback: (link: LinkRecord) => void, initial: Partial<LinkRecord>): void {
    const popup = this.#popup;
    this.#callback = callback;
    // Every field is written, the missing ones as empty or unchecked, so nothing is left over from
    // the link before.
    popup.setValue("link-url", initial.url ?? "");
    popup.setValue("link-anchor", initial.anchor ?? "");
    popup.setValue("link-title", initial.title ?? "");
    popup.setValue("link-nofollow", initial.nofollow ?? false);
    popup.setValue("link-blank", initial.targetBlank ?? false);
    popup.show();
    popup.setFocus("link-url");
  }

  /** Without an address the popup stays open. */
  handleSubmit(): void {
    const popup = this.#popup;
    // Texts are trimmed before the check below, so an address of blanks alone counts as none. A
    // caller that compares the anchor with a text of its own has to trim that too.
    const link = {
      url: popup.getText("link-url").trim(),
      anchor: popup.getText("link-anchor").trim(),
      title: popup.getText("link-title").trim(),
      nofollow: popup.getValue("link-nofollow") === true,
      targetBlank: popup.getValue("link-blank") === true,
    };
    if (link.url === "") return;
    popup.hide();
    this.#callback?.(link);
  }

  destroy(): void {
    this.#callback = undefined;
    this.#popup.destroy();
  }
}
