import { type NodeStencil, type Point, subtract } from "#diagram/core";
import { type Edit, Node, newResourceId, type Parent } from "#diagram/shapes";

/** A new node with its middle at a point of the canvas, or as near as it can lie on the canvas. */
export function addNode(edit: Edit, stencil: NodeStencil, center: Point, parent: Parent = edit.canvas): Node {
  const node = new Node(newResourceId(), stencil);
  const { upperLeft } = node.bounds.centerAt(center).moveInside(edit.canvas.bounds);
  const place = { x: Math.round(upperLeft.x), y: Math.round(upperLeft.y) };
  edit.add(node, parent);
  edit.setBounds(node, node.bounds.moveTo(subtract(place, parent.origin)));
  return node;
}
