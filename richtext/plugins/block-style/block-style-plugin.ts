/*
 * Opens a popup in which the style and class attributes of the nearest listed element around the
 * selection can be edited. Opening it builds a fresh form from that element, and applying writes
 * the form's strings back to the same element. The pair of element and form is the state that
 * links the two steps, and closing the popup drops it.
 */
import icon from "@phosphor-icons/core/regular/pencil-ruler.svg?raw";
import { applyStyleAttributes } from "#base/styles";
import { closestElement } from "#richtext/html";
import { BasePlugin, createParagraphElement, type EditorPopup, setButtonActive } from "#richtext/ui";
import styles from "./block-style.css?inline";
import { StyleForm } from "./style-form.ts";
import { BlockElementTags } from "./style-tables.ts";

/** Edits the inline styles and the classes of the element that holds the caret. */
export class BlockStylePlugin extends BasePlugin {
  readonly name = "block-style";
  private popup: EditorPopup | undefined;
  /**
   * Both are set together, so Apply writes to the element the form was read from, even if the
   * selection has moved since.
   */
  #editing: { block: HTMLElement; form: StyleForm } | undefined;

  isBlockElement(element: Element): boolean {
    // HTML elements report upper-case tag names in an HTML document, like the entries of the set.
    // An SVG "a" reports lower case and doesn't match.
    return BlockElementTags.has(element.tagName);
  }

  findNearestBlockElement(element: HTMLElement | null): HTMLElement | null {
    // The search stops below the container, so the container's own attributes can't be edited
    // here.
    if (!element || element === this.editor.getContainer()) return null;
    return this.isBlockElement(element) ? element : this.findNearestBlockElement(element.parentElement);
  }

  getCurrentBlockElement(): HTMLElement | null {
    const range = this.editor.getRange();
    return range && this.findNearestBlockElement(closestElement(range.commonAncestorContainer, "*"));
  }

  showPopup(): void {
    const block = this.getCurrentBlockElement();
    this.#editing = block ? { block, form: new StyleForm(this.editor, block) } : undefined;
    this.popup?.setContent(
      this.#editing?.form.element ??
        createParagraphElement("", this.t("Please select a block element to style.")),
    );
    this.popup?.show();
  }

  applyStyles(): void {
    if (!this.#editing) return;
    // Closing clears the field, so the pair is taken out before the popup is hidden.
    const { block, form } = this.#editing;
    this.popup?.hide();
    block.removeAttribute("style");
    block.setAttribute("style", form.getStyle());
    applyStyleAttributes([block]);
    block.setAttribute("class", form.getClassName());
  }

  protected setUp(): void {
    this.addStyles(styles);
    this.popup = this.createPopup({
      title: this.t("Block Style Editor"),
      className: "block-style-editor",
      buttons: [
        { label: this.t("Apply"), variant: "primary", onClick: () => this.applyStyles() },
        { label: this.t("Cancel"), variant: "secondary", onClick: () => this.popup?.hide() },
      ],
      onClose: () => {
        this.#editing = undefined;
      },
    });
    const button = this.addButton({ icon, title: this.t("Block Style"), onClick: () => this.showPopup() });
    this.on("selectionchange", () => setButtonActive(button, this.getCurrentBlockElement() !== null));
  }
}
