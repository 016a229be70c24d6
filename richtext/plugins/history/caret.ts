import type { CursorPosition, HtmlEditor } from "#richtext/core";
import { closestElement, isBlockElement, textNodesOf } from "#richtext/html";

/** A caret that outlasts replacing the document by another version of it. */
interface SavedCaret {
  position: CursorPosition;
  /** The indexes of the elements from the content area down to the caret's line. */
  linePath: number[];
}

export function saveCaret(editor: HtmlEditor): SavedCaret | null {
  const position = editor.saveCursorPosition();
  const container = editor.getContainer();
  const linePath: number[] = [];
  let element = closestElement(editor.getRange()?.startContainer ?? null, "*");
  for (; element?.parentElement && element !== container; element = element.parentElement) {
    if (linePath.length > 0 || isBlockElement(element))
      linePath.unshift([...element.parentElement.children].indexOf(element));
  }
  return position && { position, linePath };
}

/** Goes to the same character offset, but not beyond the end of a line, cell or block that has become shorter. */
export function restoreCaret(editor: HtmlEditor, { position, linePath }: SavedCaret): void {
  editor.restoreCursorPosition(position);
  let line: Element | undefined = editor.getContainer();
  for (const index of linePath) line = line?.children[index];
  const caret = editor.getRange();
  if (!line || !caret || linePath.length === 0 || line.contains(caret.startContainer)) return;
  if (caret.comparePoint(line, 0) > 0 || !(line as HTMLElement).isContentEditable) return;
  const last = textNodesOf(line).findLast(({ parentElement }) => parentElement?.isContentEditable);
  editor.getSelector().setCaret(last ?? line, last?.length ?? 0);
}
