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
 * in the line, such as a mention. They go on to behind it where it starts the line that is reached, so that it would be
 * selected. Some go on from a table's last cell to the front of the table, rather than behind it.
 * @returns Whether the selection was extended to a better place.
 */
export function extendByArrowKey(
  selector: SelectionStore,
  { key, shiftKey, ctrlKey, altKey, metaKey }: KeyboardEvent,
): boolean {
  const selection = selector.getLiveSelection();
  const range = selector.getRange();
  const isByLine = /^Arrow(Up|Down)$/.test(key);
  if (!key.startsWith("Arrow") || !shiftKey || altKey || metaKey || (isByLine && ctrlKey)) return false;
  if (!range || !selection?.anchorNode || !selection.focusNode) return false;
  const { anchorNode, anchorOffset, focusNode, focusOffset } = selection;
  const around = closestElement(focusNode, "*");
  const forwardKey = around && getComputedStyle(around).direction === "rtl" ? "ArrowLeft" : "ArrowRight";
  const isForward = key === (isByLine ? "ArrowDown" : forwardKey);
  range.setStart(focusNode, focusOffset);
  range.collapse(true);
  const next = neighborOf(range, isForward ? "nextSibling" : "previousSibling");
  if (isByLine ? !startsLine(range) : isText(next)) return false;
  let isBetter = !isByLine && isInlineAtom(next);
  if (isBetter) range[isForward ? "setStartAfter" : "setStartBefore"](next as Node);
  else if (isByLine || isForward) {
    const unit = isByLine ? "line" : ctrlKey ? "word" : "character";
    selection.modify("extend", isForward ? "forward" : "backward", unit);
    const { focusNode: place, focusOffset: offset } = selection;
    const reached = range.cloneRange();
    reached.setStart(place, offset);
    reached.collapse(true);
    const passed = neighborOf(reached, "previousSibling");
    if (isForward && isFrame(place) && range.comparePoint(place, offset) < 0) {
      range.setStartAfter(place);
      isBetter = true;
    } else if (isInlineAtom(passed)) {
      reached.setStartBefore(passed);
      isBetter = startsLine(reached);
      if (isBetter && passed === next) {
        // It has only passed what stands in front of the line's text.
        selection.modify("extend", "forward", "line");
        selection.modify("extend", "backward", "lineboundary");
        return true;
      }
      if (isBetter) range.setStartBefore(passed);
    }
  }
  selection.setBaseAndExtent(anchorNode, anchorOffset, range.startContainer, range.startOffset);
  return isBetter;
}

const isInlineAtom = (node: Node | undefined): node is Node => !!node && isAtom(node) && !isBlock(node);

function startsLine(caret: Range): boolean {
  const before = neighborOf(caret, "previousSibling");
  return !isText(before) && !isInlineAtom(before);
}
