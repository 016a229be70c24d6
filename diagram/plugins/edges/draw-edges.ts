import { type EdgeStencil, type Point, roundPoint } from "#diagram/core";
import { type Editor, type Plugin, trackPointer } from "#diagram/editor";
import { Edge, provideId, type Shape } from "#diagram/shapes";
import { connectShapes } from "../shapes/connect-shapes.ts";
import { DockMarks } from "./dock-marks.ts";
import { type DockTarget, findDockTarget } from "./dock-target.ts";
import { isExact } from "./drag-edges.ts";
import { EdgePreview, edgeBetween, firstEdgeFrom } from "./edge-preview.ts";
import { followPointer } from "./follow-pointer.ts";

/** Without a stencil, the connection rules choose one. */
export interface NewEdges {
  /** Draws an edge from the shape to where the pointer is released. A click does nothing. */
  dragFrom(source: Shape, press: PointerEvent, stencil?: EdgeStencil): void;
  /** Draws an edge from the shape to where the pointer is pressed next. */
  drawFrom(source: Shape, stencil?: EdgeStencil): void;
  /** Drags an edge from a palette. Dropped on a shape it starts there; on the canvas both ends stay free. */
  drag(stencil: EdgeStencil, press: PointerEvent): void;
  /** Joins the two selected shapes, or draws from the selected one, or else from the one that is pressed next. */
  add(stencil?: EdgeStencil): void;
}

/** Draws new edges between shapes. */
export const newEdges: Plugin<NewEdges> = {
  name: "NewEdges",
  start(editor) {
    const { diagram } = editor;
    const service: NewEdges = {
      dragFrom: (source, press, stencil) => dragFrom(editor, source, press, stencil),
      drawFrom: (source, stencil) => drawFrom(editor, source, stencil),
      drag: (stencil, press) => drag(editor, stencil, press),
      add(stencil) {
        const [source, target, ...others] = diagram.selection;
        const edge = source && target && others.length === 0 && edgeBetween(diagram, source, target, stencil);
        if (edge) join(editor, edge, source, target);
        else if (source && !target && firstEdgeFrom(diagram, source, stencil))
          drawFrom(editor, source, stencil);
        else pickSource(editor, stencil);
      },
    };
    editor.addCommand({
      id: "connect",
      label: "Connect",
      keys: ["mod+L"],
      canRun: () => diagram.shapes.size > 0,
      run: () => service.add(),
    });
    return service;
  },
};

const join = (editor: Editor, stencil: EdgeStencil, source: Shape, target: Shape) =>
  editor.apply("Connect shapes", (edit) => {
    edit.selection = [connectShapes(edit, stencil, source, target)];
  });

/** @param click called if the pointer never moved */
function dragFrom(
  editor: Editor,
  source: Shape,
  press: PointerEvent,
  stencil?: EdgeStencil,
  click?: () => void,
) {
  const preview = new EdgePreview(editor, source, stencil);
  trackPointer(editor, press, {
    move: (point, event) => preview.follow(point, isExact(event)),
    end(_point, _event, moved) {
      if (moved) preview.finish();
      else {
        preview.cancel();
        click?.();
      }
    },
    cancel: () => preview.cancel(),
  });
}

function drawFrom(editor: Editor, source: Shape, stencil?: EdgeStencil): void {
  const preview = new EdgePreview(editor, source, stencil);
  followPointer(editor, {
    move: (point, event) => preview.follow(point, isExact(event)),
    press: () => preview.finish(),
    cancel: () => preview.cancel(),
  });
}

/** Lets the user press the source, and then drag to the target or press it. */
function pickSource(editor: Editor, stencil?: EdgeStencil): void {
  const marks = new DockMarks(editor);
  let source: DockTarget | undefined;
  followPointer(editor, {
    move(point) {
      source = findSource(editor, point, stencil);
      marks.show(source);
    },
    press(event) {
      marks.remove();
      if (!source?.accepts) return;
      const { shape } = source;
      dragFrom(editor, shape, event, stencil, () => drawFrom(editor, shape, stencil));
    },
    cancel: () => marks.remove(),
  });
}

function drag(editor: Editor, stencil: EdgeStencil, press: PointerEvent): void {
  const { diagram, view } = editor;
  const marks = new DockMarks(editor);
  const edge = new Edge(provideId(), stencil);
  const length = edge.bounds.width;
  let source: DockTarget | undefined;
  const finish = (keeps: boolean) => {
    marks.remove();
    if (keeps) diagram.commitPreview();
    else diagram.cancelPreview();
  };
  trackPointer(editor, press, {
    move(point) {
      const isInView = view.visible.isIncluded(point);
      source = isInView ? findSource(editor, point, stencil, edge) : undefined;
      marks.show(source);
      diagram.preview("Add edge", (edit) => {
        if (!isInView) return;
        edit.add(edge, edit.canvas);
        const { x, y } = roundPoint(point);
        edit.moveEnd(edge, "source", { x: x - length / 2, y });
        edit.moveEnd(edge, "target", { x: x + length / 2, y });
        edit.selection = [edge];
      });
    },
    end(_point, _event, moved) {
      finish(moved && !source?.accepts);
      if (moved && source?.accepts) drawFrom(editor, source.shape, stencil);
    },
    cancel: () => finish(false),
  });
}

const findSource = ({ diagram }: Editor, point: Point, stencil?: EdgeStencil, ignored?: Edge) =>
  findDockTarget(diagram, point, ignored, (shape) => firstEdgeFrom(diagram, shape, stencil) !== undefined);
