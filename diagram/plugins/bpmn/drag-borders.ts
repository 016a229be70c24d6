import { Bounds, type Point } from "#diagram/core";
import { type Plugin, trackPointer } from "#diagram/editor";
import { type Edit, Node } from "#diagram/shapes";
import { minimumLaneSize } from "../lanes/minimum-size.ts";
import { getLeafLanes, getParentPool, isLane, isPool } from "../lanes/swimlanes.ts";
import { resizeNode } from "../shapes/resize-node.ts";

/** Distance at which the pointer grabs a border, in pixels. */
const hitDistance = 4;

/** The border between two lanes, or the lower one of a pool. */
interface Border {
  readonly above: Node;
  readonly below: Node | undefined;
}

/** Moves the borders of lanes with the pointer. */
export const dragBorders: Plugin = {
  name: "LaneBorders",
  partOf: "DIAGRAM.Plugins.BPMN2_0",
  start(editor) {
    const { diagram, view } = editor;
    view.addStyles("[data-lane-border] { cursor: row-resize; }");
    editor.registerOnEvent("mousemove", (event, shape) => {
      const border = borderAt(shape, editor.eventCoordinates(event), hitDistance / view.zoom);
      view.element.toggleAttribute("data-lane-border", border !== undefined);
    });
    editor.registerOnEvent("mousedown", (event, shape) => {
      const start = editor.eventCoordinates(event);
      const border = borderAt(shape, start, hitDistance / view.zoom);
      if (!border || !(event instanceof PointerEvent) || event.button !== 0) return;
      // Keeps other plugins from starting a gesture.
      event.preventDefault();
      editor.handleEvents({ type: "dragdrop.start" });
      const end = () => editor.handleEvents({ type: "dragdrop.end" });
      trackPointer(editor, event, {
        move: (point) =>
          diagram.preview("Move lane border", (edit) =>
            moveBorder(edit, border, Math.round(point.y - start.y)),
          ),
        end() {
          diagram.commitPreview();
          end();
        },
        cancel() {
          diagram.cancelPreview();
          end();
        },
      });
    });
  },
};

/** @param shape the one under the pointer */
function borderAt(shape: unknown, { y }: Point, within: number): Border | undefined {
  const pool = shape instanceof Node ? getParentPool(shape) : undefined;
  if (!pool || !(shape instanceof Node) || !(isLane(shape) || isPool(shape))) return undefined;
  const { top, bottom } = shape.absoluteBounds;
  const lanes = getLeafLanes(pool);
  const own = getLeafLanes(shape);
  const isAtBottom = bottom - y <= within;
  if (!isAtBottom && y - top > within) return undefined;
  const index = isAtBottom ? lanes.indexOf(own.at(-1) ?? shape) : lanes.indexOf(own[0] ?? shape) - 1;
  const above = lanes[index];
  return above && { above, below: lanes[index + 1] };
}

/** Resizes the lanes on both sides of the border. A lane at its minimum height pushes the lanes below it down. */
export function moveBorder(edit: Edit, { above, below }: Border, by: number): void {
  const { left, top, right, bottom, height } = above.absoluteBounds;
  const down = Math.max(by, minimumLaneSize(above, "southeast").height - height);
  resizeNode(edit, above, new Bounds(left, top, right, bottom + down));
  if (!below) return;
  const box = below.absoluteBounds;
  const given = Math.min(down, box.height - minimumLaneSize(below, "northwest").height);
  resizeNode(edit, below, new Bounds(box.left, box.top + given, box.right, box.bottom));
}
