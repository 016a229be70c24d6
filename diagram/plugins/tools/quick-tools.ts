/*
 * Builds lists of tools for one shape: appending a node to it, drawing an edge from it, or
 * changing its stencil. Each exported function asks the diagram's stencil set or rules what is
 * possible and returns an empty list when nothing fits. A tool carries its looks and a `run`
 * action; appending and connecting also have `press`, which starts a drag from the pointer event.
 */
import type { NodeStencil, Stencil } from "#diagram/core";
import type { Editor } from "#diagram/editor";
import { Node, type Shape } from "#diagram/shapes";
import { textOf } from "#diagram/stencilsets";
import { iconOf } from "#diagram/view";
import { addInView, appendableStencils, appendingEdge, appendNode } from "../edges/append-node.ts";
import { newEdges } from "../edges/draw-edges.ts";
import { firstEdgeFrom } from "../edges/edge-preview.ts";
import { morphNode } from "../shapes/morph-node.ts";
import type { Tool } from "../shapes/tool-menu.ts";
import { dragNewNode } from "./new-shapes.ts";

/** Tools that append a common node to the shape. */
export const appendingTools = (editor: Editor, shape: Shape): Tool[] =>
  appendableStencils.flatMap((id) => {
    const stencil = editor.diagram.stencilSet.stencil(id);
    // Becomes falsy when the set lacks the id, the stencil is no node, or no edge can join the
    // two; the check below then drops the entry.
    const edge = stencil?.type === "node" && appendingEdge(editor.diagram, shape, stencil);
    if (!edge) return [];
    return [
      {
        ...appearanceOf(stencil),
        label: `Append ${textOf(stencil.title).toLowerCase()}`,
        press: (event) => dragNewNode(editor, stencil, event, shape),
        run: () => addInView(editor, (edit) => appendNode(editor.diagram, edit, shape, stencil, edge)),
      },
    ];
  });

/** Draws an edge from the shape to another one. */
export const connectingTools = (editor: Editor, shape: Shape): Tool[] => {
  const edges = editor.service(newEdges);
  const stencil = firstEdgeFrom(editor.diagram, shape);
  if (!edges || !stencil) return [];
  return [
    {
      label: "Connect",
      icon: iconOf(stencil),
      press: (event) => edges.dragFrom(shape, event),
      run: () => edges.drawFrom(shape),
    },
  ];
};

/** Tools that change the node's stencil. */
export const morphingTools = (editor: Editor, shape: Shape): Tool[] => {
  const { rules } = editor.diagram;
  if (!(shape instanceof Node) || !rules.showInShapeMenu(shape.stencil)) return [];
  const host = shape.dock?.shape;
  // A node docked to a host is offered just the kinds that may dock there too. The rule query
  // takes the candidate as both edge and target, with the host as source.
  return rules
    .morphStencils(shape.stencil)
    .filter((stencil): stencil is NodeStencil => stencil.type === "node" && stencil !== shape.stencil)
    .filter((stencil) => !host || rules.canConnect({ edge: stencil, source: host, target: stencil }))
    .map((stencil) => ({
      ...appearanceOf(stencil),
      run: () =>
        editor.apply("Change kind", (edit) => {
          edit.selection = [morphNode(edit, shape, stencil)];
        }),
    }));
};

const appearanceOf = (stencil: Stencil) => ({
  label: textOf(stencil.title),
  icon: iconOf(stencil),
  color: stencil.iconColor,
});
