/*
 * Puts numbered marks into the text and keeps a section with their texts in step with them. Data
 * goes in a circle: the manager is synchronized from the container's markup, then changed, and the
 * section is written back from the manager. One popup collects the text for both inserting and
 * editing, and hands it to the callback of whichever opened it.
 */
import icon from "@phosphor-icons/core/regular/text-superscript.svg?raw";
import type { HotkeyRecord, HtmlEditor } from "#richtext/core";
import { insertNodes, selectedLines } from "#richtext/editing";
import { BasePlugin, createDivElement, createParagraphElement, EditorPopup } from "#richtext/ui";
import { FootnoteManager } from "./footnote-manager.ts";
import { createReference, readFootnotes, referenceSelector, writeFootnotes } from "./footnote-markup.ts";
import styles from "./footnotes.css?inline";

/** Numbered references in the text, and a section with their texts. That section stays when the plugin goes. */
export class FootnotesPlugin extends BasePlugin {
  readonly name = "footnotes";
  readonly hotkeys: HotkeyRecord[] = [
    { keys: "Ctrl+Alt+X", description: "Insert footnote", command: "footnotes", icon: "👣" },
  ];
  readonly #manager = new FootnoteManager();
  #menu: FootnoteMenu | undefined;

  insertFootnote(): void {
    this.editor.ensureEditorFocus();
    // The range is taken before the popup opens, because the popup moves the focus to its own text
    // field.
    const range = this.editor.getSelector().getRanges().at(-1);
    this.#menu?.show((text) => {
      // The document is read on submitting, not on opening, so that changes made in between count.
      // The new footnote then goes to the end: after two others it gets number 3, even if its mark
      // stands before theirs.
      this.#synchronize();
      const { id } = this.#manager.createFootnote(text);
      if (range) {
        // Without reading the document again, memory would lack a mark that went into an item.
        // Writing the list would then find the item's text changed, rebuild it from memory and
        // drop the mark.
        this.insertFootnoteReference(id, range);
        // The reference may have gone into another footnote's item.
        this.#synchronize();
      }
      this.updateFootnotesList();
    });
  }

  /** Behind the selected text, which it explains. */
  insertFootnoteReference(id: string, range: Range): void {
    this.editor.getSelector().select(range);
    this.editor.edit((selected) => {
      const { endContainer, endOffset } = selectedLines(selected).at(-1) ?? selected;
      selected.setStart(endContainer, endOffset);
      // The start was just moved to the end of the selected text, so collapsing to the start keeps
      // that text from being replaced.
      selected.collapse(true);
      // The footnote must already be in the manager, or its number would be 0.
      insertNodes(selected, createReference(id, this.#manager.getFootnoteNumber(id)));
    });
  }

  updateFootnotesList(): void {
    writeFootnotes(this.editor.getContainer(), this.#manager.getAllFootnotes(), this.t("Footnotes"));
  }

  protected setUp(): void {
    this.addStyles(styles);
    this.own(this.#manager);
    this.#menu = this.own(new FootnoteMenu(this.editor));
    this.addButton({ icon, title: this.t("Insert Footnote"), onClick: () => this.insertFootnote() });
    this.on("footnotes", () => this.insertFootnote());
    this.onActivate(referenceSelector, ({ dataset: { footnoteId: id } }) => {
      if (id) this.#editFootnote(id);
    });
  }

  #editFootnote(id: string): void {
    // A footnote of a loaded document isn't in memory yet, and the user may have typed into its
    // item. Both must be read before the popup shows the text.
    this.#synchronize();
    const save = (text: string) => {
      this.#manager.updateFootnote(id, text);
      this.updateFootnotesList();
    };
    this.#menu?.show(save, this.#manager.getFootnote(id)?.content);
  }

  #synchronize(): void {
    this.#manager.synchronize(readFootnotes(this.editor.getContainer()));
  }
}

const textareaId = "footnote-textarea";

/** Takes the text of a new or an existing footnote. */
class FootnoteMenu {
  readonly #popup: EditorPopup;
  #callback: ((text: string) => void) | undefined;

  constructor(editor: HtmlEditor) {
    const title = editor.t("Add Footnote");
    const hint = createDivElement("p-0");
    hint.append(createParagraphElement("mt-2 text-sm text-gray-500"));
    const explanation = editor.t(
      "Add explanatory or reference text that will appear at the bottom of the document",
    );
    this.#popup = new EditorPopup(editor, {
      title,
      className: "footnote-menu",
      items: [
        { type: "custom", id: "footnote-hint", content: hint },
        { type: "textarea", id: textareaId },
        { type: "text", id: "footnote-text", value: explanation },
      ],
      buttons: [
        { label: editor.t("Cancel"), variant: "secondary", onClick: () => this.#popup.hide() },
        { label: editor.t("Insert"), variant: "primary", onClick: () => this.#submit() },
      ],
    });
    this.#popup.getElement().querySelector("textarea")?.setAttribute("aria-label", title);
  }

  show(callback: (text: string) => void, text = ""): void {
    this.#callback = callback;
    this.#popup.setValue(textareaId, text);
    this.#popup.show();
    // The focus comes last, since a field that isn't displayed can't take it.
    this.#popup.setFocus(textareaId);
  }

  destroy(): void {
    this.#popup.destroy();
  }

  #submit(): void {
    // The popup closes first, because the callback selects and edits in the editor. Its field
    // still holds the text afterwards.
    this.#popup.hide();
    this.#callback?.(this.#popup.getText(textareaId));
  }
}
