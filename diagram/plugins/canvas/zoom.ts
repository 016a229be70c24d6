import { Bounds } from "#diagram/core";
import type { Editor, Plugin } from "#diagram/editor";

const step = 0.1;
const least = 0.1;
const most = 2.5;
/** Small diagrams aren't blown up to fill the view. */
const mostToFit = 1.5;
/** Labels reach out of their shapes. */
const labelRoom = 50;

/** Zooms around the middle of the view, or around the pointer with Ctrl and the wheel. */
export const zoom: Plugin = {
  name: "DIAGRAM.Plugins.View",
  start(editor) {
    const { view, host, signal } = editor;
    const command = (id: string, label: string, canRun: () => boolean, run: () => void) =>
      editor.addCommand({ id, label, canRun, run });
    command(
      "zoomIn",
      "Zoom in",
      () => view.zoom < most,
      () => zoomTo(editor, view.zoom * (1 + step)),
    );
    command(
      "zoomOut",
      "Zoom out",
      () => view.zoom > least,
      () => zoomTo(editor, view.zoom * (1 - step)),
    );
    command(
      "zoomActual",
      "Actual size",
      () => view.zoom !== 1,
      () => zoomTo(editor, 1),
    );
    command(
      "zoomFit",
      "Zoom to fit",
      () => editor.diagram.shapes.size > 0,
      () => zoomToFit(editor),
    );

    const turn = (event: WheelEvent) => {
      if (!event.ctrlKey && !event.metaKey) return;
      event.preventDefault();
      zoomTo(editor, view.zoom * Math.exp(-event.deltaY / 500), { x: event.clientX, y: event.clientY });
    };
    host.addEventListener("wheel", turn, { passive: false, signal });
  },
};

/** Keeps the part of the canvas at a place in the window where it is. */
function zoomTo({ view, host }: Editor, wanted: number, place = middleOf(host)): void {
  const point = view.toCanvas(place);
  const before = view.zoom;
  view.zoom = Math.min(most, Math.max(least, wanted));
  const grown = view.zoom - before;
  host.scrollBy({ left: point.x * grown, top: point.y * grown, behavior: "instant" });
}

function zoomToFit(editor: Editor): void {
  const { canvas } = editor.diagram;
  const { width, height } = editor.host.getBoundingClientRect();
  const boxes = canvas.children.map((shape) => shape.absoluteBounds);
  const content = Bounds.around(boxes.flatMap((box) => [box.upperLeft, box.lowerRight])).widen(labelRoom);
  zoomTo(editor, Math.min(mostToFit, width / content.width, height / content.height));
  const { x, y } = content.center;
  editor.host.scrollTo({
    left: x * editor.view.zoom - width / 2,
    top: y * editor.view.zoom - height / 2,
    behavior: "instant",
  });
}

function middleOf(host: HTMLElement) {
  const { left, top, width, height } = host.getBoundingClientRect();
  return { x: left + width / 2, y: top + height / 2 };
}
