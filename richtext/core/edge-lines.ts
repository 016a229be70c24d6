import { createEmptyLine, isFrame, topLevelNode } from "#richtext/editing";
import { closestElement, isBlank, isElement, isText } from "#richtext/html";
import type { SelectionStore } from "./selection-store.ts";

/** The caret has no place beside these, and Enter doesn't leave them. */
const closedBlocks = "table, pre, .html-editor-table, .chart-container, .code-block, .editor-block";

/**
 * Where a table, chart, text block or code block starts or ends the document, an arrow key that can go no further adds an empty
 * line beyond it and puts the caret there.
 * @returns The new line, if the key made one.
 */
export function addEdgeLine(
  container: HTMLElement,
  selector: SelectionStore,
  { key, shiftKey, ctrlKey, altKey, metaKey }: KeyboardEvent,
): HTMLElement | undefined {
  if (!key.startsWith("Arrow") || shiftKey || ctrlKey || altKey || metaKey) return undefined;
  const isVertical = key === "ArrowUp" || key === "ArrowDown";
  const forwardKey = getComputedStyle(container).direction === "rtl" ? "ArrowLeft" : "ArrowRight";
  const isForward = key === "ArrowDown" || key === forwardKey;
  const block = closedBlockAtEdge(container, isForward);
  const caret = selector.getRange();
  if (!block || !caret?.collapsed || !isNear(container, block, caret.startContainer)) return undefined;
  if (canMove(selector, caret, isForward ? "forward" : "backward", isVertical)) return undefined;
  const line = createEmptyLine();
  if (isForward) container.append(line);
  else container.prepend(line);
  selector.setCaret(line, 0);
  return line;
}

function closedBlockAtEdge(parent: Node, isEnd: boolean): HTMLElement | undefined {
  let node = isEnd ? parent.lastChild : parent.firstChild;
  while (isText(node) && isBlank(node.data)) node = isEnd ? node.previousSibling : node.nextSibling;
  if (!isElement(node)) return undefined;
  return node.matches(closedBlocks) ? node : closedBlockAtEdge(node, isEnd);
}

/** In the block's line or one beside it, and in nothing read-only: within that, the caret stops short of the edge. */
function isNear(container: HTMLElement, block: HTMLElement, node: Node): boolean {
  if (!closestElement(node, "*")?.isContentEditable) return false;
  const line = topLevelNode(container, block) as HTMLElement;
  const besides = [line.previousElementSibling, line.nextElementSibling];
  // From another such block, the caret goes into this one.
  const isBeside = besides.some((other) => other?.contains(node) && !other.matches(closedBlocks));
  return node === container || line.contains(node) || isBeside;
}

/** Only the browser knows where lines wrap and where a caret can stand, so this tries the move and takes it back. */
function canMove(selector: SelectionStore, caret: Range, direction: string, byLine: boolean): boolean {
  const selection = selector.getLiveSelection();
  if (byLine) selection?.modify("move", direction, "lineboundary");
  selection?.modify("extend", direction, "character");
  // Some browsers go on from a table's last cell to the table itself, where no caret can stand.
  const end = selection?.focusNode ?? null;
  const hasMoved = !selector.getRange()?.collapsed && !(isFrame(end) && end?.contains(caret.startContainer));
  selector.select(caret);
  return hasMoved;
}
