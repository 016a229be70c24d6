import type { NodeStencil, Stencil } from "#diagram/core";
import type { Editor } from "#diagram/editor";
import { Node, type Shape } from "#diagram/shapes";
import { textOf } from "#diagram/stencilsets";
import { appendingEdge, appendNode } from "./append-node.ts";
import { morphNode } from "./morph-node.ts";
import { dragNewNode } from "./new-shapes.ts";

/** What can follow a shape at one click. Kinds that a stencil set lacks are passed over. */
const usualKinds = ["UserTask", "ExclusiveGateway", "EndNoneEvent", "TextAnnotation"];

/** Something that can be done with one shape. */
export interface Tool {
  readonly label: string;
  readonly icon: string | undefined;
  readonly color?: string | undefined;
  /** Begins a gesture that does the same at a place of the user's choice. */
  press?(event: PointerEvent): void;
  run(): void;
}

/** Adds a shape of a usual kind, joined with this one. */
export const appendingTools = (editor: Editor, shape: Shape): Tool[] =>
  usualKinds.flatMap((id) => {
    const stencil = editor.diagram.stencilSet.stencil(id);
    const edge = stencil?.type === "node" && appendingEdge(editor.diagram, shape, stencil);
    if (!edge) return [];
    return [
      {
        ...looksOf(stencil),
        label: `Append ${textOf(stencil.title).toLowerCase()}`,
        press: (event) => dragNewNode(editor, stencil, event, shape),
        run() {
          editor.apply("Append shape", (edit) => {
            edit.selection = [appendNode(editor.diagram, edit, shape, stencil, edge)];
          });
        },
      },
    ];
  });

/** Makes the node one of another kind. */
export const morphingTools = (editor: Editor, shape: Shape): Tool[] => {
  const { rules } = editor.diagram.stencilSet;
  if (!(shape instanceof Node) || !rules.showsInShapeMenu(shape.stencil)) return [];
  return rules
    .morphs(shape.stencil)
    .filter((stencil): stencil is NodeStencil => stencil.type === "node" && stencil !== shape.stencil)
    .map((stencil) => ({
      ...looksOf(stencil),
      run: () =>
        editor.apply("Change kind", (edit) => {
          edit.selection = [morphNode(edit, shape, stencil)];
        }),
    }));
};

const looksOf = ({ title, icon, iconColor }: Stencil) => ({ label: textOf(title), icon, color: iconColor });
