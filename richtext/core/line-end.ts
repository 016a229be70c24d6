import { extendToLine } from "#richtext/editing";
import type { SelectionStore } from "./selection-store.ts";

/**
 * Browsers pass the end of a line that ends with something read-only, such as a link, and go on to the next line or
 * even cell. There, the End key puts the caret behind it instead.
 * @returns Whether it has.
 */
export function moveToLineEnd(
  selector: SelectionStore,
  { key, shiftKey, ctrlKey, altKey, metaKey }: KeyboardEvent,
): boolean {
  const selection = selector.getLiveSelection();
  const line = selector.getRange();
  if (key !== "End" || ctrlKey || altKey || metaKey || !line || !selection?.focusNode) return false;
  const { anchorNode, anchorOffset, focusNode, focusOffset } = selection;
  line.setStart(focusNode, focusOffset);
  line.collapse(true);
  extendToLine(line);
  selection.modify("move", "forward", "lineboundary");
  const isBeyond = line.comparePoint(selection.focusNode, selection.focusOffset) > 0;
  const end = isBeyond ? line.endContainer : focusNode;
  const offset = isBeyond ? line.endOffset : focusOffset;
  if (isBeyond && !shiftKey) selector.setCaret(end, offset);
  else selection.setBaseAndExtent(anchorNode ?? end, anchorOffset, end, offset);
  return isBeyond;
}
