import { arrowSteps } from "#base/keys";
import { type Point, subtract } from "#diagram/core";
import type { Editor, Plugin } from "#diagram/editor";
import { Edge, Node, type Shape } from "#diagram/shapes";
import { isPlanModel } from "./background.ts";

/**
 * Selects all or nothing, and goes from shape to shape with Alt and the arrow keys. With Shift too, the shape joins the
 * selection. Alt+Enter goes through the edges that leave a shape.
 */
export const selectByKeys: Plugin = {
  name: "SelectByKeys",
  start(editor) {
    const { diagram, view } = editor;
    const hasShapes = () => diagram.shapes.size > 0;
    const go = (next: Shape | undefined, others: readonly Shape[] = []) => {
      if (!next) return;
      editor.setSelection([...others.filter((shape) => shape !== next), next]);
      view.scrollTo(next);
    };
    editor.addCommand({
      id: "selectAll",
      label: "Select all",
      keys: ["mod+A"],
      canRun: hasShapes,
      // Another case has a plan model already, and can take only what this one holds.
      run: () =>
        editor.setSelection(diagram.canvas.getChildShapes(true).filter((shape) => !isPlanModel(shape))),
    });
    editor.addCommand({
      id: "selectNothing",
      label: "Clear selection",
      keys: ["Escape"],
      canRun: () => diagram.selection.length > 0,
      run: () => editor.setSelection([]),
    });
    editor.addCommand({
      id: "selectEdge",
      label: "Go to the next edge",
      keys: ["Alt+Enter"],
      canRun: ({ selection }) => selection.length === 1 && nextEdge(selection[0]) !== undefined,
      run: ({ selection: [shape] }) => go(nextEdge(shape)),
    });
    for (const [key, step] of Object.entries(arrowSteps)) {
      const direction = key.replace("Arrow", "");
      editor.addCommand({
        id: `select${direction}`,
        label: `Go ${direction.toLowerCase()} to the next shape`,
        keys: [`Alt+${key}`],
        canRun: hasShapes,
        run: ({ selection: [present] }) => go(nextNode(editor, present, step)),
      });
      editor.addCommand({
        id: `add${direction}`,
        label: `Add the next shape ${direction.toLowerCase()} to the selection`,
        keys: [`Alt+Shift+${key}`],
        canRun: hasShapes,
        run: ({ selection }) => go(nextNode(editor, selection.at(-1), step), selection),
      });
    }
  },
};

/** The edge after this one that leaves the same shape, or the first that leaves the node. */
function nextEdge(shape: Shape | undefined): Edge | undefined {
  const source = shape instanceof Edge ? shape.getSource() : shape;
  const edges = source?.outgoing.filter((other) => other instanceof Edge) ?? [];
  return edges[(edges.indexOf(shape as Edge) + 1) % edges.length];
}

/** The nearest node in that direction or, if nothing is selected, the one nearest the viewport's center. */
function nextNode({ diagram, view }: Editor, present: Shape | undefined, direction: Point): Node | undefined {
  const from =
    present instanceof Edge ? present.meetingPoint : (present?.absoluteBounds ?? view.visible).center;
  const cost = ({ absoluteBounds }: Node): number => {
    const { x, y } = subtract(absoluteBounds.center, from);
    if (!present) return Math.hypot(x, y);
    const ahead = x * direction.x + y * direction.y;
    const aside = Math.abs(x * direction.y) + Math.abs(y * direction.x);
    return ahead > 0 ? ahead + 2 * aside : Number.POSITIVE_INFINITY;
  };
  const [next] = diagram.canvas
    .getChildShapes(true)
    .filter((shape) => shape instanceof Node)
    .filter((node) => !node.contains(present) && cost(node) < Number.POSITIVE_INFINITY)
    .sort((a, b) => cost(a) - cost(b));
  return next;
}
