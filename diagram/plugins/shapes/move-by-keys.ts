import { arrowSteps } from "#base/keys";
import type { Point } from "#diagram/core";
import type { Plugin } from "#diagram/editor";
import { type Edit, Node, type Shape } from "#diagram/shapes";
import { contentArea } from "./keep-visible.ts";
import { isFreeEdge, moveShapes, movingNodes } from "./move-shapes.ts";

/** How far an arrow key moves shapes, alone and with Ctrl. */
const steps = [
  { modifier: "", length: 20 },
  { modifier: "mod+", length: 5 },
];

/** Moves the selection with the arrow keys. */
export const moveByKeys: Plugin = {
  name: "DIAGRAM.Plugins.KeysMove",
  start(editor) {
    for (const { modifier, length } of steps) {
      for (const [key, { x, y }] of Object.entries(arrowSteps)) {
        const direction = key.replace("Arrow", "");
        editor.addCommand({
          id: `move${direction}By${length}`,
          label: `Move ${direction.toLowerCase()}`,
          keys: [modifier + key],
          canRun: ({ selection }) => selection.some((shape) => shape instanceof Node || isFreeEdge(shape)),
          run: ({ selection }) =>
            editor.apply("Move shapes", (edit) =>
              moveWithin(edit, selection, { x: x * length, y: y * length }),
            ),
        });
      }
    }
  },
};

/** Shapes stop at their parent's border. A border node slides along its host, and detaches further out. */
function moveWithin(edit: Edit, shapes: readonly Shape[], wanted: Point): void {
  const nodes = movingNodes(shapes);
  let offset = wanted;
  for (const { absoluteBounds: bounds, parent } of [...nodes, ...shapes.filter(isFreeEdge)]) {
    if (!parent) continue;
    // A node that already sticks out isn't pushed back.
    const area = contentArea(parent).include(bounds);
    const moved = bounds.moveBy(offset).moveInside(area);
    offset = { x: moved.left - bounds.left, y: moved.top - bounds.top };
  }
  if (offset.x === 0 && offset.y === 0) return;
  const hosts = nodes.map((node) => node.dock?.shape);
  moveShapes(edit, shapes, offset);
  for (const [index, node] of nodes.entries()) {
    const host = hosts[index];
    if (host instanceof Node && host.isPointOverOffset(node.absoluteBounds.center)) edit.attach(node, host);
  }
}
