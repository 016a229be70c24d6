import { extendToLine, isAtom, isBlock, isFrame, neighborOf } from "#richtext/editing";
import { closestElement, isText } from "#richtext/html";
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

/**
 * Some browsers take in the next letter, too, when Shift and an arrow key extend the selection over something read-only
 * in the line, such as a mention. Some go on from a table's last cell to the front of the table, rather than behind it.
 * @returns Whether it was extended over such a thing alone, or out of the table.
 */
export function extendByArrowKey(
  selector: SelectionStore,
  { key, shiftKey, ctrlKey, altKey, metaKey }: KeyboardEvent,
): boolean {
  const selection = selector.getLiveSelection();
  const range = selector.getRange();
  if (!/^Arrow(Left|Right)$/.test(key) || !shiftKey || altKey || metaKey) return false;
  if (!range || !selection?.anchorNode || !selection.focusNode) return false;
  const { anchorNode, anchorOffset, focusNode, focusOffset } = selection;
  const around = closestElement(focusNode, "*");
  const isForward =
    key === (around && getComputedStyle(around).direction === "rtl" ? "ArrowLeft" : "ArrowRight");
  range.setStart(focusNode, focusOffset);
  range.collapse(true);
  const next = neighborOf(range, isForward ? "nextSibling" : "previousSibling");
  if (isText(next)) return false;
  if (isForward) {
    selection.modify("extend", "forward", ctrlKey ? "word" : "character");
    const { focusNode: frame, focusOffset: offset } = selection;
    const isTurned = frame && isFrame(frame) && range.comparePoint(frame, offset) < 0;
    if (isTurned) range.setStartAfter(frame);
    selection.setBaseAndExtent(anchorNode, anchorOffset, range.startContainer, range.startOffset);
    if (isTurned) return true;
  }
  if (!next || !isAtom(next) || isBlock(next)) return false;
  if (isForward) range.setStartAfter(next);
  else range.setStartBefore(next);
  selection.setBaseAndExtent(anchorNode, anchorOffset, range.startContainer, range.startOffset);
  return true;
}
