import { I18N } from "#diagram/core";
import type { Plugin } from "#diagram/editor";
import { Edge, type Edit, type Shape } from "#diagram/shapes";
import { formsNamespace } from "#diagram/stencilsets";

/** Changes the stacking order among siblings, by keys and for hosts. Edges always lie above nodes. */
export const zOrder: Plugin = {
  name: "ZOrder",
  partOf: "DIAGRAM.Plugins.Arrangement",
  notUsesIn: [formsNamespace],
  start(editor) {
    const { diagram } = editor;
    const add = (id: Operation, text: "btf" | "btb" | "bf" | "bb", key: string, stack: Stack) => {
      const label = I18N.Arrangement[text];
      const run = (edit: Edit) => stack(edit, inOrder(diagram.selection));
      editor.addCommand({
        id,
        group: I18N.Arrangement.groupZ,
        label,
        description: I18N.Arrangement[`${text}Desc`],
        keys: [`Shift+${key}`],
        canRun: ({ selection }) => selection.length > 0,
        run: () => editor.apply(label, run),
      });
      editor.registerOnEvent(`arrangement.${id}`, ({ excludeCommand }) => {
        if (excludeCommand) diagram.amend(run);
        else editor.apply(label, run);
      });
    };
    add("setToTop", "btf", "Home", setToTop);
    add("setToBack", "btb", "End", setToBack);
    add("setForward", "bf", "PageUp", (edit, shapes) => step(edit, shapes, 1));
    add("setBackward", "bb", "PageDown", (edit, shapes) => step(edit, shapes, -1));

    // A line can be followed by eye among others that cross it.
    editor.registerOnEvent("selectionchanged", ({ elements: [shape, ...others], force }) => {
      // What was undone keeps its order until it is done again.
      const isUndone = force && diagram.redoLabel !== undefined;
      if (shape instanceof Edge && others.length === 0 && !isUndone)
        diagram.amend((edit) => setToTop(edit, [shape]));
    });
  },
};

type Operation = "setToTop" | "setToBack" | "setForward" | "setBackward";

/** @param shapes from the lowest to the topmost */
type Stack = (edit: Edit, shapes: readonly Shape[]) => void;

const placeOf = (shape: Shape): number => shape.parent?.children.indexOf(shape) ?? -1;

const inOrder = (shapes: readonly Shape[]): Shape[] => [...shapes].sort((a, b) => placeOf(a) - placeOf(b));

const setToTop: Stack = (edit, shapes) => {
  for (const shape of shapes) {
    if (shape.parent && shape.parent.children.at(-1) !== shape) edit.add(shape, shape.parent);
  }
};

const setToBack: Stack = (edit, shapes) => {
  for (const shape of shapes.toReversed()) {
    if (shape.parent && shape.parent.children[0] !== shape) edit.add(shape, shape.parent, 0);
  }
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
