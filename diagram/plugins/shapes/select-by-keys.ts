import { type Point, subtract } from "#diagram/core";
import type { Editor, Plugin } from "#diagram/editor";
import { Node } from "#diagram/shapes";

const directions = {
  Left: { x: -1, y: 0 },
  Right: { x: 1, y: 0 },
  Up: { x: 0, y: -1 },
  Down: { x: 0, y: 1 },
};

/** Selects all or nothing, and goes from shape to shape with Alt and the arrow keys. */
export const selectByKeys: Plugin = {
  name: "SelectByKeys",
  start(editor) {
    const { diagram } = editor;
    const hasShapes = () => diagram.shapes.size > 0;
    editor.addCommand({
      id: "selectAll",
      label: "Select all",
      keys: ["mod+A"],
      canRun: hasShapes,
      run: () => editor.select([...diagram.canvas.descendants()]),
    });
    editor.addCommand({
      id: "selectNothing",
      label: "Clear selection",
      keys: ["Escape"],
      canRun: () => diagram.selection.length > 0,
      run: () => editor.select([]),
    });
    for (const [name, direction] of Object.entries(directions)) {
      editor.addCommand({
        id: `select${name}`,
        label: `Go ${name.toLowerCase()} to the next shape`,
        keys: [`Alt+Arrow${name}`],
        canRun: hasShapes,
        run: () => selectNext(editor, direction),
      });
    }
  },
};

/** Selects the nearest shape in that direction or, without a selection, the one nearest the viewport's center. */
function selectNext(editor: Editor, direction: Point): void {
  const { diagram, view, selection } = editor;
  const present = selection.find((shape) => shape instanceof Node);
  const from = (present?.absoluteBounds ?? view.visible).center;
  const cost = ({ absoluteBounds }: Node): number => {
    const { x, y } = subtract(absoluteBounds.center, from);
    if (!present) return Math.hypot(x, y);
    const ahead = x * direction.x + y * direction.y;
    const aside = Math.abs(x * direction.y) + Math.abs(y * direction.x);
    return ahead > 0 ? ahead + 2 * aside : Number.POSITIVE_INFINITY;
  };
  const [next] = [...diagram.canvas.descendants()]
    .filter((shape) => shape instanceof Node)
    .filter((node) => !node.contains(present) && cost(node) < Number.POSITIVE_INFINITY)
    .sort((a, b) => cost(a) - cost(b));
  if (!next) return;
  editor.select([next]);
  view.scrollTo(next);
}
