/** The library gets records of its own, so that its bookkeeping never reaches the stored model. */

import { type Edge, MarkerType, type Node } from "@xyflow/react";
import { classNames } from "#base/class-names";
import { type EditorState, selectedNode } from "../editor.ts";
import {
  type DrdEdge,
  type DrdNode,
  decisionSize,
  getClassName,
  isDecision,
  sections,
} from "../model/drd-json.ts";
import { canConnect } from "../model/edits.ts";

export type FlowNode = Node<{ label: string }>;

export const captions: Readonly<Record<string, string>> = {
  [sections.output.id]: "Output decisions",
  [sections.encapsulated.id]: "Input decisions",
};

const layers = { frame: 1050, section: 1060, selectedSection: 1100, decision: 1200, edge: 2000 };

/**
 * Converts the nodes of successive states. An unchanged node gives the same object, so it isn't drawn again.
 * The order is that of first appearance, since moving an element in the DOM would take the focus from it.
 */
export function createNodeConverter(): (state: EditorState) => FlowNode[] {
  const known = new Map<string, { record: DrdNode; node: FlowNode }>();
  return (state) => {
    const ids = new Set(state.nodes.map(({ id }) => id));
    for (const id of known.keys()) if (!ids.has(id)) known.delete(id);
    for (const [index, record] of state.nodes.entries()) {
      const [className, zIndex] = [classesOf(record, state), layerOf(record, index)];
      const last = known.get(record.id);
      if (last?.record === record && last.node.className === className && last.node.zIndex === zIndex)
        continue;
      known.set(record.id, { record, node: { ...toFlowNode(record), className, zIndex } });
    }
    return Array.from(known.values(), ({ node }) => node);
  };
}

export const toFlowEdge = ({ id, source, target, selected = false }: DrdEdge): Edge => ({
  id,
  source,
  target,
  selected,
  type: "floating",
  markerEnd: { type: MarkerType.ArrowClosed },
  zIndex: layers.edge,
  ariaLabel: "Information requirement",
});

function toFlowNode(record: DrdNode): FlowNode {
  const { id, position, selected = false, width = decisionSize.width, height = decisionSize.height } = record;
  const label = record.data?.label ?? "";
  const node = { id, position, selected, width, height, measured: { width, height }, data: { label } };
  return isDecision(record)
    ? { ...node, type: "custom", ariaLabel: label || "Unnamed decision" }
    : { ...node, type: "parent", draggable: false, focusable: id in captions, ariaLabel: captions[id] ?? "" };
}

function classesOf(record: DrdNode, state: EditorState): string {
  const source = state.connection?.targetId === record.id && selectedNode(state);
  return classNames(
    getClassName(record),
    source && "hoverNodeClass",
    source && !canConnect(state.edges, source, record) && "restrictNodeClass",
    record.id === sections.expanded.id && state.resizedIds.length > 0 && "parentDecision",
  );
}

/** Later decisions lie above earlier ones, and all of them below the edges. */
function layerOf(record: DrdNode, index: number): number {
  if (isDecision(record)) return Math.min(layers.decision + index, layers.edge - 1);
  if (record.id === sections.expanded.id) return layers.frame;
  return record.selected ? layers.selectedSection : layers.section;
}
