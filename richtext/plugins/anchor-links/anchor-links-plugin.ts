/*
 * Inserts a link that carries an id and points to itself, so that other links can lead to it. The
 * toolbar button opens a popup with two optional fields, and its "Insert" button calls `insert`,
 * which reads them, returns to the editor's selection and makes the change in one `edit`. A
 * missing id is derived from the selected line by `slugify` and made unique by `#unusedId`.
 */
import icon from "@phosphor-icons/core/regular/anchor-simple.svg?raw";
import { asciiLetters } from "#base/names";
import { insertNodes, selectedLines } from "#richtext/editing";
import { BasePlugin, createTaggedElement, type EditorPopup, type PopupItem } from "#richtext/ui";
import styles from "./anchor-links.css?inline";

/** Inserts named anchors, which other links can point to. */
export class AnchorLinksPlugin extends BasePlugin {
  readonly name = "anchor-links";
  /**
   * Undefined until `setUp` has run, hence the `?.` at each use.
   */
  private popup: EditorPopup | undefined;

  /** Puts the anchor in front of the selected text. */
  insert(): void {
    const [typedId, text] = ["anchor-id", "anchor-text"].map((id) => this.popup?.getText(id).trim());
    this.popup?.hide();
    this.editor.ensureEditorFocus();
    const range = this.editor.getRange();
    const [line] = range ? selectedLines(range) : [];
    // An empty field falls through to the slug of the first selected line, and a line that leaves
    // no usable characters to "section".
    const id = typedId || this.#unusedId(this.slugify(line?.toString() ?? "") || "section");
    const anchor = Object.assign(createTaggedElement("a", "", text || `#${id}`), {
      id,
      href: `#${id}`,
      className: "anchor-link",
    });
    this.editor.edit((selected) => {
      // Collapsing to the start keeps the selected text, with the anchor in front of it.
      selected.collapse(true);
      insertNodes(selected, anchor);
    });
  }

  slugify(text: string): string {
    // Other characters go before blanks are joined: "a & b" first becomes "a  b" and then "a-b".
    // The other order would give "a--b".
    return asciiLetters(text)
      .trim()
      .replace(/[^a-z\d\s-]/g, "")
      .replace(/\s+/g, "-");
  }

  protected setUp(): void {
    const title = this.t("Insert Anchor");
    this.addStyles(styles);
    this.popup = this.createPopup({
      title,
      className: "anchor-popup",
      items: this.items(),
      buttons: [
        { label: this.t("Cancel"), variant: "secondary", onClick: () => this.popup?.hide() },
        { label: this.t("Insert"), variant: "primary", onClick: () => this.insert() },
      ],
    });
    this.addButton({ icon, title, onClick: () => this.#open() });
  }

  private items(): PopupItem[] {
    return [
      { type: "input", id: "anchor-id", label: this.t("Anchor ID") },
      { type: "input", id: "anchor-text", label: this.t("Text") },
    ];
  }

  #open(): void {
    this.editor.ensureEditorFocus();
    this.popup?.show();
    this.popup?.setFocus("anchor-id");
  }

  /** The sanitizer drops an id that would hide a member of a document or form, such as "title". */
  #unusedId(slug: string): string {
    // A slug may start with a digit, which a selector doesn't allow after "#" unless it is
    // escaped.
    const isTaken = (id: string) =>
      id in document ||
      id in document.createElement("form") ||
      this.editor.getContainer().querySelector(`#${CSS.escape(id)}`);
    let id = slug;
    // With "section" and "section-2" taken, this ends at "section-3".
    for (let number = 2; isTaken(id); number++) id = `${slug}-${number}`;
    return id;
  }
}
