/** The canvas's keys. The library adds Enter and Space to select, and the arrow keys to move a decision. */
import { arrowSteps } from "#base/keys";
import { type DrdEditor, selectedNode } from "../editor.ts";
import { boxOf, type DrdNode, getNodeById, isDecision, type Point } from "../model/drd-json.ts";
import { minSectionSize } from "../model/resize.ts";
import { cornersOf } from "./node-views.tsx";

/** Canvas units by which an arrow key moves a section's corner. */
const resizeStep = 10;

/** Handles a key that is pressed on a node, and tells whether it did. */
export function handleNodeKey(editor: DrdEditor, nodeId: string, key: string): boolean {
  const node = getNodeById(nodeId, editor.state.nodes);
  const direction = arrowSteps[key];
  if (!node) return false;
  if (editor.state.connection && ["Enter", " ", "Escape"].includes(key)) {
    editor.endConnection(key === "Escape" ? undefined : nodeId);
  } else if (key === "F2" && isDecision(node)) {
    editor.openEditLabel(nodeId);
  } else if (key === "C" && node === selectedNode(editor.state)) {
    editor.setView({ connection: { by: "keyboard" } });
  } else if (direction && node.selected && !isDecision(node)) {
    moveCorner(editor, node, direction);
  } else {
    return false;
  }
  return true;
}

/** Delete works wherever the focus is, except in a field, in a dialog and on other parts of the host's page. */
export function handleDeleteKey(editor: DrdEditor, event: KeyboardEvent): void {
  const path = event.composedPath();
  const [origin] = path;
  const isOurs = origin === document.body || path.includes(editor.host);
  const isExempt = origin instanceof Element && origin.closest("input, textarea, dialog");
  if (event.key === "Delete" && isOurs && !isExempt) editor.deleteSelection();
}

function moveCorner(editor: DrdEditor, section: DrdNode, direction: Point): void {
  const corner = cornersOf[section.id]?.at(-1);
  if (!corner) return;
  const start = boxOf(section);
  const isTop = corner === "top-right";
  const width = Math.max(minSectionSize.width, start.width + direction.x * resizeStep);
  const height = Math.max(
    minSectionSize.height,
    start.height + direction.y * (isTop ? -resizeStep : resizeStep),
  );
  const y = isTop ? start.y + start.height - height : start.y;
  editor.onResizeEnd(corner, start, { x: start.x, y, width, height });
  // A resize deselects the section, but the next key should go on.
  editor.selectNodes(new Map([[section.id, true]]));
}
