import {
  atomAround,
  coverAtoms,
  extendToLine,
  isBlock,
  isIsolated,
  isPicture,
  settle,
} from "#richtext/editing";
import { closestElement } from "#richtext/html";
import type { HtmlEditor } from "./editor.ts";
import { placeAt } from "./transfers.ts";

/**
 * Browsers differ in what a click or a drag selects where something read-only is involved, such as a link: they leave the
 * caret where it was, or within, and a selection that they keep within takes no text.
 * @returns What should be selected instead, if anything.
 */
export function selectionAfterClick(
  editor: HtmlEditor,
  event: MouseEvent,
  press: MouseEvent = event,
): Range | undefined {
  // Without a selection yet, a click on a picture makes none in some browsers.
  const range = editor.getRange() ?? editor.getContainer().ownerDocument.createRange();
  const atom = atomAround(event.target as Node);
  if (atom && (event.detail === 2 || isPicture(atom))) {
    range.selectNode(atom);
    return range;
  }
  // In details, some can't cut a selection that doesn't start in a text.
  if (event.detail === 3 && !closestElement(range.startContainer, "pre, details")) {
    // Some select only up to what is read-only in the line, or leave out its end, so that it would be moved as mere text.
    const line = range.cloneRange();
    line.collapse(true);
    extendToLine(line);
    const { endContainer: block, endOffset } = line;
    if (isBlock(block) && !isIsolated(block) && endOffset === block.childNodes.length)
      line.setEndAfter(block);
    extendTo(range, line.startContainer, line.startOffset);
    extendTo(range, line.endContainer, line.endOffset);
    return range;
  }
  const way = Math.hypot(event.clientX - press.clientX, event.clientY - press.clientY);
  // It can leave the selection that was there before.
  const isPlainClick = event.detail === 1 && !event.shiftKey && way < 4;
  if (atom && (isPlainClick || range.collapsed || !range.intersectsNode(atom))) {
    range.selectNode(atom);
    range.collapse(false);
    return range;
  }
  if (range.collapsed && atomAround(range.startContainer)) {
    settle(range);
    return range;
  }
  if ([range.startContainer, range.endContainer].some(atomAround)) {
    const { startContainer, startOffset } = placeAt(editor, event);
    extendTo(range, startContainer, startOffset);
    coverAtoms(range);
    return range;
  }
  // Behind a line, a double click selects its end in some browsers, and typing would join the next line to it.
  if (event.detail < 2 || !/^\n?$/.test(String(range))) return undefined;
  range.collapse(true);
  return range;
}

function extendTo(range: Range, node: Node, offset: number): void {
  const side = range.comparePoint(node, offset);
  if (side !== 0) range[side < 0 ? "setStart" : "setEnd"](node, offset);
}
