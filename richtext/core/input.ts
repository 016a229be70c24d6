import {
  deleteRange,
  deleteTo,
  isAtom,
  isBlock,
  isWithinText,
  neighborOf,
  separateLine,
  settle,
  type Unit,
} from "#richtext/editing";
import type { HtmlEditor, TypingLook } from "./editor.ts";
import type { StyleCommand } from "./style-classes.ts";

/** As in "deleteContentBackward", "deleteSoftLineForward" and "deleteByCut". */
const deletions = /^delete(?:Content|ByCut|(?:Soft|Hard)?(Word|Line))(Forward)?/;

const formats: Record<string, StyleCommand> = {
  formatBold: "bold",
  formatItalic: "italic",
  formatUnderline: "underline",
  formatStrikeThrough: "strikethrough",
};

/** What browsers leave to themselves: composed text can't be taken from them, and has no history of ours. */
const foreign = /Composition|^history/;

/**
 * Turns input into edits. Browsers differ in how they change a document, and know nothing of what may not be torn, so
 * only typing within a text is left to them.
 */
export function handleInput(editor: HtmlEditor, event: InputEvent): void {
  const { inputType } = event;
  const range = editor.getRange();
  if (!range || event.isComposing || foreign.test(inputType)) return;
  const text = event.data ?? event.dataTransfer?.getData("text/plain") ?? "";
  const isTyping = inputType === "insertText";
  if (isTyping && range.collapsed && isWithinText(range) && !editor.getTypingLook()) return;
  event.preventDefault();
  const format = formats[inputType];
  const deletion = deletions.exec(inputType);
  if (inputType === "insertReplacementText") {
    const [target] = event.getTargetRanges();
    if (target) editor.getSelector().select(target);
  }
  if (format) editor.getTextFormatter().toggleStyle(format);
  else if (deletion) {
    const [, unit = "character", isForward] = deletion;
    const side = isForward ? "nextSibling" : "previousSibling";
    editor.replaceSelection((caret) => deleteTo(caret, unit.toLowerCase() as Unit, side));
  } else if (isTyping || inputType === "insertReplacementText") editor.insertTextAtCursor(text);
  else if (inputType === "insertLineBreak") editor.insertTextAtCursor("\n");
  else if (inputType === "insertParagraph") editor.breakLine();
  else return;
  const options = { inputType, data: event.data, bubbles: true, composed: true };
  editor.getContainer().dispatchEvent(new InputEvent("input", options));
}

/**
 * Composed text takes the place of the selection, and goes where text can stand.
 * @returns The look that it gets once it is complete: browsers know nothing of it.
 */
export function prepareComposition(editor: HtmlEditor): TypingLook | undefined {
  const range = editor.getRange();
  const look = editor.getTypingLook();
  const above = range && neighborOf(range, "previousSibling");
  const isBehindPicture = above && isAtom(above) && isBlock(above);
  if (range && !(range.collapsed && isWithinText(range) && !isBehindPicture))
    editor.replaceSelection((caret) => {
      const formats = caret.collapsed ? settle(caret) : deleteRange(caret);
      // Behind a read-only picture, Chromium would insert the text twice.
      separateLine(caret);
      return formats;
    });
  return look ?? editor.getTypingLook();
}
