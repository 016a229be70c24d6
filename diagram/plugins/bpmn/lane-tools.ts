import { Bounds, type NodeStencil } from "#diagram/core";
import type { Editor } from "#diagram/editor";
import { type Edit, Node, provideId, type Shape } from "#diagram/shapes";
import { getLeafLanes, getParentPool, isLane, isPool } from "../lanes/swimlanes.ts";
import type { Tool } from "../shapes/tool-menu.ts";

/** Adds lanes to a pool, and beside or inside a lane. */
export function laneTools(editor: Editor, shape: Shape): Tool[] {
  const stencil = editor.diagram.stencilSet.stencil("Lane");
  if (stencil?.type !== "node" || !(shape instanceof Node)) return [];
  const tool = (label: string, icon: string, add: (edit: Edit) => Node): Tool => ({
    label,
    icon,
    run: () =>
      editor.apply(label, (edit) => {
        edit.selection = [add(edit)];
      }),
  });
  if (isPool(shape)) {
    return [tool("Add lane", "lane_below", (edit) => addLane(edit, stencil, shape, shape.bounds.height))];
  }
  const { parent } = shape;
  if (!isLane(shape) || !(parent instanceof Node) || !getParentPool(parent)) return [];
  const { top, bottom } = shape.bounds;
  return [
    tool("Add lane above", "lane_above", (edit) => addLane(edit, stencil, parent, top)),
    tool("Add lane below", "lane_below", (edit) => addLane(edit, stencil, parent, bottom)),
    ...(getLeafLanes(shape)[0] === shape
      ? [tool("Divide lane", "lane", (edit) => divideLane(edit, stencil, shape))]
      : []),
  ];
}

/** Adds a lane below the one that the shape is or lies in, or below all of a pool. */
export function addNextLane(edit: Edit, stencil: NodeStencil, shape: Shape): Node | undefined {
  const { parent } = shape;
  if (shape instanceof Node && isPool(shape)) return addLane(edit, stencil, shape, shape.bounds.height);
  if (!(parent instanceof Node)) return undefined;
  return isLane(shape)
    ? addLane(edit, stencil, parent, shape.bounds.bottom)
    : addNextLane(edit, stencil, parent);
}

/** @param border between the lanes above and below the new one */
function addLane(edit: Edit, stencil: NodeStencil, parent: Node, border: number): Node {
  const { size } = stencil.figure;
  const lane = new Node(provideId(), stencil, Bounds.at({ x: 0, y: border - size.height / 2 }, size));
  edit.add(lane, parent);
  return lane;
}

/** The upper part takes over the height of the lane and all in it. */
function divideLane(edit: Edit, stencil: NodeStencil, lane: Node): Node {
  const { width, height } = lane.bounds;
  edit.add(new Node(provideId(), stencil, new Bounds(0, 0, width, height)), lane);
  return addLane(edit, stencil, lane, height + stencil.figure.size.height);
}
