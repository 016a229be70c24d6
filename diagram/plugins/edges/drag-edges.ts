import { add, getDistancePointToPoint, type Point, roundPoint, subtract } from "#diagram/core";
import { type Editor, trackPointer } from "#diagram/editor";
import type { Edge, EdgeEnd, Edit, Shape } from "#diagram/shapes";
import { lineOf } from "../routes/edge-line.ts";
import { DockMarks } from "./dock-marks.ts";
import { type DockTarget, dockAt, findDockTarget } from "./dock-target.ts";
import { addDocker, findBend, moveBend, moveSegment, snapBend } from "./reshape-edge.ts";

/** How far a docked end must be dragged before it undocks. */
const undockDistance = 10;

/** Shift or Ctrl turns snapping off. */
export const isExact = ({ shiftKey, ctrlKey, metaKey }: PointerEvent): boolean =>
  shiftKey || ctrlKey || metaKey;

export function dragDocker(editor: Editor, press: PointerEvent, edge: Edge, index: number): void {
  if (index === 0) dragEnd(editor, press, edge, "source");
  else if (index === edge.dockers.length - 1) dragEnd(editor, press, edge, "target");
  else dragBend(editor, press, edge, index);
}

function dragBend(editor: Editor, press: PointerEvent, edge: Edge, index: number): void {
  const line = lineOf(edge);
  const grabOffset = subtract(line[index] ?? placeOf(editor, press), placeOf(editor, press));
  const change = (edit: Edit, point: Point, event: PointerEvent) => {
    const place = add(point, grabOffset);
    moveBend(edit, edge, index, isExact(event) ? place : snapBend(line, index, place));
  };
  follow(editor, press, edge, "Move bend point", change, (event) => select(editor, edge, event));
}

/** Bends the edge where it is pressed. */
export function dragNewBend(editor: Editor, press: PointerEvent, edge: Edge): void {
  const start = placeOf(editor, press);
  const index = findBend(edge, start);
  if (index === undefined) return;
  const line = lineOf(edge).toSpliced(index, 0, start);
  follow(editor, press, edge, "Add bend point", (edit, point, event) => {
    addDocker(edit, edge, index, start);
    moveBend(edit, edge, index, isExact(event) ? point : snapBend(line, index, point));
  });
}

/** Drags a horizontal segment vertically, or a vertical one horizontally. */
export function dragSegment(editor: Editor, press: PointerEvent, edge: Edge, index: number): void {
  const start = lineOf(edge)[index - 1] ?? placeOf(editor, press);
  const grabOffset = subtract(start, placeOf(editor, press));
  follow(editor, press, edge, "Move segment", (edit, point, event) =>
    moveSegment(edit, edge, index, add(point, grabOffset), !isExact(event)),
  );
}

const placeOf = (editor: Editor, event: PointerEvent) => roundPoint(editor.eventCoordinates(event));

function follow(
  editor: Editor,
  press: PointerEvent,
  edge: Edge,
  label: string,
  change: (edit: Edit, point: Point, event: PointerEvent) => void,
  // A press on the line itself has selected it already.
  click = (_event: PointerEvent) => editor.view.focus(),
): void {
  const { diagram } = editor;
  trackPointer(editor, press, {
    move: (point, event) =>
      diagram.preview(label, (edit) => {
        change(edit, roundPoint(point), event);
        edit.selection = [edge];
      }),
    end(_point, event, moved) {
      if (moved) diagram.commitPreview();
      else click(event);
    },
    cancel: () => diagram.cancelPreview(),
  });
}

/** As a click on the shape itself does. */
function select(editor: Editor, shape: Shape, { shiftKey, ctrlKey, metaKey }: PointerEvent): void {
  const kept = shiftKey || ctrlKey || metaKey ? editor.selection : [];
  editor.setSelection(kept.includes(shape) ? kept.filter((each) => each !== shape) : [...kept, shape]);
  editor.view.focus();
}

/** Drags an end of the edge to another shape, or to another point on the same one. */
function dragEnd(editor: Editor, press: PointerEvent, edge: Edge, end: EdgeEnd): void {
  const { diagram } = editor;
  const { rules } = diagram;
  const start = placeOf(editor, press);
  const marks = new DockMarks(editor);
  const label = "Move end";
  let isUndocked = edge.getEnd(end) === undefined;
  let target: DockTarget | undefined;
  let change = (_edit: Edit) => {};
  trackPointer(editor, press, {
    move(point, event) {
      isUndocked ||= getDistancePointToPoint(point, start) >= undockDistance;
      if (!isUndocked) return;
      target = findDockTarget(diagram, point, edge, (shape) =>
        rules.canConnect({ edge, source: edge.getSource(), target: edge.getTarget(), [end]: shape }),
      );
      marks.show(target);
      change = (edit) => {
        placeEnd(edit, edge, end, target, roundPoint(point), isExact(event));
        edit.selection = [edge];
      };
      diagram.preview(label, change);
    },
    end(point, event, moved) {
      marks.remove();
      const shape = target?.accepts ? target.shape : undefined;
      // What listeners change is part of the same step.
      editor.apply(label, (edit) => {
        change(edit);
        const docker = edge.dockers.at(end === "source" ? 0 : -1);
        if (shape && docker)
          editor.handleEvents({ type: "dragDocker.docked", docker, parent: edge, target: shape });
      });
      if (moved && isUndocked) return;
      // The end lies on a shape's border, so a click there may be meant for that shape.
      const docked = edge.getEnd(end);
      const isOnDocked = docked && diagram.shapes.getAbstractShapesAtPosition(point).includes(docked);
      select(editor, isOnDocked ? docked : edge, event);
    },
    cancel() {
      marks.remove();
      diagram.cancelPreview();
    },
  });
}

function placeEnd(
  edit: Edit,
  edge: Edge,
  end: EdgeEnd,
  target: DockTarget | undefined,
  point: Point,
  isExact: boolean,
) {
  if (target?.accepts) {
    dockAt(edit, edge, end, target.shape, point, isExact);
    return;
  }
  const line = lineOf(edge);
  edit.dock(edge, end, undefined);
  edit.moveEnd(edge, end, isExact ? point : snapBend(line, end === "source" ? 0 : line.length - 1, point));
}
