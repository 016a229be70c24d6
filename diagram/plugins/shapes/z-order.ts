import type { Plugin } from "#diagram/editor";
import { Edge, type Edit, type Shape } from "#diagram/shapes";
import { formsNamespace } from "#diagram/stencilsets";

/** Changes the stacking order among siblings. Edges always lie above nodes. */
export const zOrder: Plugin = {
  name: "ZOrder",
  partOf: "DIAGRAM.Plugins.Arrangement",
  notUsesIn: [formsNamespace],
  start(editor) {
    const add = (id: string, label: string, key: string, stack: Stack) =>
      editor.addCommand({
        id,
        label,
        keys: [`Shift+${key}`],
        canRun: ({ selection }) => selection.length > 0,
        run: ({ selection }) => editor.apply(label, (edit) => stack(edit, inOrder(selection))),
      });
    add("setToTop", "Bring To Front", "Home", setToTop);
    add("setToBack", "Bring To Back", "End", setToBack);
    add("setForward", "Bring Forward", "PageUp", (edit, shapes) => step(edit, shapes, 1));
    add("setBackward", "Bring Backward", "PageDown", (edit, shapes) => step(edit, shapes, -1));
  },
};

/** @param shapes from the lowest to the topmost */
type Stack = (edit: Edit, shapes: readonly Shape[]) => void;

const placeOf = (shape: Shape): number => shape.parent?.children.indexOf(shape) ?? -1;

const inOrder = (shapes: readonly Shape[]): Shape[] => [...shapes].sort((a, b) => placeOf(a) - placeOf(b));

const setToTop: Stack = (edit, shapes) => {
  for (const shape of shapes) if (shape.parent) edit.add(shape, shape.parent);
};

const setToBack: Stack = (edit, shapes) => {
  for (const shape of shapes.toReversed()) if (shape.parent) edit.add(shape, shape.parent, 0);
};

/** Of adjacent shapes, only the one next to another shape changes places with it. */
function step(edit: Edit, shapes: readonly Shape[], by: 1 | -1): void {
  for (const shape of by > 0 ? shapes : shapes.toReversed()) {
    const { parent } = shape;
    const siblings =
      parent?.children.filter((other) => other instanceof Edge === shape instanceof Edge) ?? [];
    const next = siblings[siblings.indexOf(shape) + by];
    if (parent && next && !shapes.includes(next)) edit.add(shape, parent, placeOf(next));
  }
}
