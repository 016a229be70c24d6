import icon from "@phosphor-icons/core/regular/at.svg?raw";
import { selectedLines } from "#richtext/editing";
import { closestElement, isBlockElement, isText } from "#richtext/html";
import { BasePlugin, createSpanElement, type EditorPopup } from "#richtext/ui";

const fieldId = "mention-value";

/** Inserts "@name" as one piece. The name is written as it was typed; nothing looks it up. */
export class MentionsPlugin extends BasePlugin {
  readonly name = "mentions";
  #popup: EditorPopup | undefined;
  /** What the mention replaces: a caret, or the "@" that opened the popup. */
  #target: Range | undefined;
  /** Whether the field's text is new, and not the last name. */
  #isTyped = false;

  insertMentionText(text: string): void {
    const id = text.replace(/^@+/, "");
    const mention = Object.assign(createSpanElement("mention", `@${id}`), { contentEditable: "false" });
    mention.dataset.userId = id;
    if (this.#target) this.editor.getSelector().select(this.#target);
    this.#target = undefined;
    this.editor.insertContent(mention);
  }

  protected setUp(): void {
    this.#popup = this.createPopup({
      title: this.t("Insert Mention"),
      className: "mentions-popup",
      items: [
        { type: "input", id: fieldId, label: this.t("User"), placeholder: this.t("Enter username or id") },
      ],
      buttons: [
        { label: this.t("Cancel"), variant: "secondary", onClick: () => this.#popup?.hide() },
        { label: this.t("Insert"), variant: "primary", onClick: () => this.#handleInsert() },
      ],
      onClose: () => this.#keepTypedText(),
    });
    this.#popup
      .getElement()
      .querySelector("input")
      ?.addEventListener("input", () => {
        this.#isTyped = true;
      });
    this.addButton({ icon, title: this.t("Mentions"), onClick: () => this.#openAtCaret() });
    this.listen("input", (event) => this.#onInput(event as InputEvent));
  }

  #onInput({ inputType, data }: InputEvent): void {
    if (inputType !== "insertText" || data !== "@") return;
    const range = this.editor.getRange();
    if (!range || !isText(range.startContainer) || range.startOffset === 0) return;
    // In source code an "@" starts a decorator or a rule.
    if (closestElement(range.startContainer, ".code-block")) return;
    range.setStart(range.startContainer, range.startOffset - 1);
    if (range.toString() === "@" && !isInAddress(range)) this.#open(range);
  }

  #openAtCaret(): void {
    this.editor.ensureEditorFocus();
    const range = this.editor.getRange();
    range?.collapse(true);
    if (range) this.#open(range);
  }

  #open(target: Range): void {
    this.#target = target;
    this.#isTyped = false;
    this.#popup?.show();
    this.#popup?.setFocus(fieldId);
    // The last name stays in the field, and typing replaces it.
    this.#popup?.getElement().querySelector("input")?.select();
  }

  #handleInsert(): void {
    const text = this.#popup?.getText(fieldId).trim();
    if (text) this.#isTyped = false;
    this.#popup?.hide();
    if (text) this.insertMentionText(text);
  }

  /** Whoever went on typing after an "@" that was to be no mention finds the text behind it. */
  #keepTypedText(): void {
    const text = this.#popup?.getText(fieldId);
    if (text && this.#isTyped && this.#target?.collapsed === false) this.editor.insertTextAtCursor(text);
    this.#isTyped = false;
  }
}

/** Whether an "@" follows a letter or digit, as in an e-mail address. Scripts without blanks have mentions there. */
function isInAddress(at: Range): boolean {
  let block: Node = at.startContainer;
  while (block.parentNode && !isBlockElement(block)) block = block.parentNode;
  const line = at.cloneRange();
  line.setStart(block, 0);
  for (const mention of (block as Element).querySelectorAll(".mention"))
    if (line.comparePoint(mention, 0) === 0) line.setStartAfter(mention);
  return /\w@$/.test(String(selectedLines(line).at(-1)));
}
