import { Bounds, type NodeStencil } from "#diagram/core";
import { type Docker, type Edge, type Edit, Node } from "#diagram/shapes";
import { layoutEdges, recordAims } from "../routes/layout-edges.ts";
import { dockingPoint } from "./connect-shapes.ts";
import { borderNodesOf, edgesAt } from "./move-shapes.ts";

/**
 * Replaces a node by one of another stencil. Keeps the resource id, shared properties, content, border nodes, and the
 * edges that the rules still allow.
 */
export function morphNode(edit: Edit, node: Node, stencil: NodeStencil): Node {
  const { rules } = edit;
  const { parent, dock, bounds } = node;
  if (!parent) return node;
  const aims = recordAims(edit, edgesAt(node));
  const keepsBounds = rules.preserveBounds(stencil);
  const morphed = new Node(
    node.resourceId,
    stencil,
    keepsBounds ? bounds : Bounds.centered(bounds.center, stencil.figure.size),
  );
  edit.add(morphed, parent, parent.children.indexOf(node));
  edit.setBounds(morphed, morphed.bounds);
  for (const [key, value] of node.properties) {
    const property = stencil.properties.get(key);
    // Nobody could switch on again what is hidden here: an error event always interrupts.
    const isStuck = property?.isHidden && `${value}` === "false";
    if (property && !isStuck) edit.setProperty(morphed, key, value);
  }
  for (const [key, value] of node.hiddenProperties) edit.setProperty(morphed, key, value);
  if (keepsBounds) edit.setLabels(morphed, node.labels);

  if (dock) edit.attach(morphed, dock.shape, dock.referencePoint);
  edit.addAll(node.children, morphed);
  for (const borderNode of borderNodesOf(node))
    edit.attach(borderNode, morphed, borderNode.dock?.referencePoint);
  for (const edge of aims.keys()) reconnect(edit, edge, node, morphed);
  edit.remove(node);
  layoutEdges(edit, aims);
  return morphed;
}

/** Removes an edge that the new stencil doesn't allow. */
function reconnect(edit: Edit, edge: Edge, before: Node, now: Node): void {
  const [source, target] = [edge.getSource(), edge.getTarget()].map((end) => (end === before ? now : end));
  if (!edit.rules.canConnect({ edge, source, target })) {
    edit.remove(edge);
    return;
  }
  const isSameSize = now.bounds.equals(before.bounds);
  const reference = (docker: Docker | undefined) =>
    isSameSize ? docker?.dock?.referencePoint : dockingPoint(now);
  if (edge.getSource() === before) edit.dock(edge, "source", now, reference(edge.dockers[0]));
  if (edge.getTarget() === before) edit.dock(edge, "target", now, reference(edge.dockers.at(-1)));
}
