/*
 * Frames the selected nodes and resizes a single one, by dragging a corner handle or by keys. Both
 * ways calculate the new bounds with dragCorner and apply them with resizeNode, followed by
 * takeInCovered. While a handle is dragged, each pointer move replaces a preview, and releasing
 * commits it. The show function brings the frame and handles in line with the selection and runs
 * again whenever either may have changed.
 */
import { add, CONFIG, type Point, subtract } from "#diagram/core";
import { type Editor, type Plugin, trackPointer } from "#diagram/editor";
import { Node, type Shape } from "#diagram/shapes";
import { takeInCovered } from "./drop-target.ts";
import { GuideLines } from "./guide-lines.ts";
import { type Corner, dragCorner, resizeNode } from "./resize-node.ts";
import { boundsOf, SelectedRect } from "./selection-frame.ts";
import { findSnapLine } from "./snapping.ts";

/** How Ctrl+Shift and an arrow key move a shape's lower right corner, in canvas units. */
const steps = {
  Left: { x: -20, y: 0 },
  Right: { x: 20, y: 0 },
  Up: { x: 0, y: -20 },
  Down: { x: 0, y: 20 },
};

/**
 * Puts a frame around the selected nodes. A single one is resized by the squares at two of its corners, or by keys.
 */
export const resizeShapes: Plugin = {
  name: "DIAGRAM.Plugins.Resizer",
  partOf: "DIAGRAM.Plugins.DragDropResize",
  start(editor) {
    const { view } = editor;
    const frame = new SelectedRect(view.marks);
    const handles = (["northwest", "southeast"] as const).map((corner) => {
      const handle = document.createElement("div");
      handle.className = `resizer_${corner}`;
      handle.hidden = true;
      handle.addEventListener("pointerdown", (event) => {
        // Read at the press, because the handles outlive the selection they were last shown for.
        const [node] = editor.selection;
        if (event.button === 0 && node instanceof Node) startResize(editor, event, node, corner, show);
      });
      view.overlay.append(handle);
      return { corner, handle };
    });

    const show = () => {
      const nodes = editor.selection.filter((shape) => shape instanceof Node);
      const [first] = nodes;
      if (!first) frame.hide();
      else frame.show(boundsOf(nodes));
      // An edge counts here too: a node selected together with an edge gets the frame but no
      // handles.
      const isResizable = editor.selection.length === 1 && first !== undefined && canResize(first);
      for (const { corner, handle } of handles) {
        handle.hidden = !isResizable;
        if (!isResizable) continue;
        // The same padding as in SelectedRect, so the handles sit on the corners of the frame.
        const { upperLeft, lowerRight } = first.absoluteBounds.widen(CONFIG.SELECTED_AREA_PADDING);
        const { x, y } = corner === "northwest" ? upperLeft : lowerRight;
        // The browser works out the position again when the zoom variable changes, so zooming
        // needs no call of show.
        handle.style.left = `calc(var(--zoom) * ${x}px)`;
        handle.style.top = `calc(var(--zoom) * ${y}px)`;
      }
    };
    for (const [name, by] of Object.entries(steps)) {
      const resizable = ([node, ...others]: readonly Shape[]) =>
        node instanceof Node && others.length === 0 && canResize(node) ? node : undefined;
      editor.addCommand({
        id: `resize${name}`,
        label: `Move the lower right corner ${name.toLowerCase()}`,
        keys: [`mod+Shift+Arrow${name}`],
        canRun: ({ selection }) => resizable(selection) !== undefined,
        run({ selection }) {
          const node = resizable(selection);
          if (node)
            editor.apply("Resize shape", (edit) => {
              resizeNode(edit, node, dragCorner(node, "southeast", by, false));
              takeInCovered(edit, node);
            });
        },
      });
    }
    editor.registerOnEvent("selectionchanged", show);
    // A shape drag draws a frame of its own that follows the ghosts. Its end event comes after the
    // drop, or after a cancel, so show then reads the final bounds.
    editor.registerOnEvent("dragdrop.start", () => frame.hide());
    editor.registerOnEvent("dragdrop.end", show);
  },
};

const canResize = ({ stencil: { figure } }: Node) => figure.resizableX || figure.resizableY;

/** Snap distance for sides, in pixels. */
const snapDistance = 5;

/** Previews each size; only the last becomes an undo step. */
function startResize(
  editor: Editor,
  press: PointerEvent,
  node: Node,
  corner: Corner,
  show: () => void,
): void {
  const { view, diagram } = editor;
  const start = editor.eventCoordinates(press);
  const guides = new GuideLines(view.marks);
  const box = node.absoluteBounds;
  // What lies inside the node is left out, or a container would snap to its own content. The
  // bounds are those at the press.
  const others = [...diagram.shapes.within(view.visible)]
    .filter((shape) => shape instanceof Node && !node.contains(shape))
    .map((shape) => shape.absoluteBounds);
  /** Snaps the two sides at the dragged corner to other shapes. */
  const align = (by: Point, axis: "x" | "y") =>
    findSnapLine(
      box.moveBy(by),
      axis,
      corner === "southeast" ? "end" : "start",
      others,
      snapDistance / view.zoom,
    );

  const end = () => {
    guides.remove();
    show();
  };
  editor.handleEvents({ type: "resize.start" });
  trackPointer(editor, press, {
    move(point, { shiftKey, ctrlKey, metaKey }) {
      const keepsRatio = shiftKey || ctrlKey || metaKey;
      const by = subtract(point, start);
      const [x, y] = keepsRatio ? [] : [align(by, "x"), align(by, "y")];
      const aligned = add(by, { x: x?.distance ?? 0, y: y?.distance ?? 0 });
      // The offset counts from the press, while dragCorner adds it to the node's present bounds.
      // This relies on each preview taking back the one before; otherwise the offsets would add
      // up.
      diagram.preview("Resize shape", (edit) => {
        resizeNode(edit, node, dragCorner(node, corner, aligned, keepsRatio));
        takeInCovered(edit, node);
      });
      guides.show({ x: x?.line, y: y?.line }, diagram.canvas.bounds);
      show();
    },
    end(_point, _event, moved) {
      diagram.commitPreview();
      // Calls the function above, not this method. It has to follow the commit, so that the frame
      // is drawn around the final bounds.
      end();
      if (moved) editor.handleEvents({ type: "resize.end" });
    },
    cancel() {
      diagram.cancelPreview();
      end();
    },
  });
}
