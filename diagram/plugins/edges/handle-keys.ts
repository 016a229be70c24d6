/*
 * Gives a focused edge handle the keyboard counterpart of dragging. `pressHandleKey` picks the
 * action from the key and the handle's kind and runs it through `editor.apply` under a label;
 * arrow keys go on through `moveHandle`, which shifts a bend point, a segment or an end. The
 * result tells the caller whether the key was used.
 */
import { arrowSteps } from "#base/keys";
import { add, Bounds, type Point } from "#diagram/core";
import type { Editor } from "#diagram/editor";
import { type Edge, type Edit, Node } from "#diagram/shapes";
import { drawLine, lineOf } from "../routes/edge-line.ts";
import { aimAreaOf } from "../routes/route-edge.ts";
import type { Handle } from "./handle.ts";
import { addDocker, moveBend, moveSegment, removeDocker } from "./reshape-edge.ts";

const labels = { end: "Move end", bend: "Move bend point", segment: "Move segment" };

/** Handles a key on a focused handle. False for keys that it doesn't use. */
export function pressHandleKey(editor: Editor, edge: Edge, handle: Handle, event: KeyboardEvent): boolean {
  const { kind, index, place } = handle;
  const direction = arrowSteps[event.key];
  // On an end or a segment these keys fall through to false, so the caller may still act on them.
  const isRemoval = event.key === "Delete" || event.key === "Backspace";
  if (direction) {
    // Ctrl or Cmd makes the finer step.
    const length = event.ctrlKey || event.metaKey ? 5 : 20;
    const offset = { x: direction.x * length, y: direction.y * length };
    editor.apply(labels[kind], (edit) => moveHandle(edit, edge, handle, offset));
  } else if (isRemoval && kind === "bend")
    editor.apply("Remove bend point", (edit) => removeDocker(edit, edge, index));
  else if (event.key === "Enter" && kind === "segment") {
    // The index is that of the docker after the segment, and the place is the segment's middle.
    editor.apply("Add bend point", (edit) => addDocker(edit, edge, index, place));
  } else if (event.key === "Escape") editor.view.focus();
  else return false;
  return true;
}

function moveHandle(edit: Edit, edge: Edge, { kind, index, place }: Handle, offset: Point): void {
  if (kind === "bend") moveBend(edit, edge, index, add(place, offset));
  else if (kind === "segment") moveSegment(edit, edge, index, add(place, offset), false);
  else moveEnd(edit, edge, index, offset);
}

/** An end slides along the shape that it is docked to. */
function moveEnd(edit: Edit, edge: Edge, index: number, offset: Point): void {
  const line = lineOf(edge);
  const [present, shape] = [line[index], index === 0 ? edge.getSource() : edge.getTarget()];
  if (!present) return;
  const wanted = add(present, offset);
  // The wanted point becomes an empty box that is pushed back into the shape's aim area; a loose
  // end moves freely.
  const place =
    shape instanceof Node ? Bounds.around([wanted]).moveInside(aimAreaOf(shape, present)).upperLeft : wanted;
  drawLine(edit, edge, line.with(index, place));
}
