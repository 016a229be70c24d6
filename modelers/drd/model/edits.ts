/** The edits of a diagram. Each gives new lists, in which the records that it doesn't touch stay the same objects. */
import {
  type Box,
  boxOf,
  canvasName,
  type Drd,
  type DrdEdge,
  type DrdNode,
  decisionSize,
  dockersOf,
  generateId,
  getNodeById,
  isDecision,
  type Point,
  sections,
} from "./drd-json.ts";

/** Canvas units around a decision that is placed without a pointer. */
const spacing = 20;

/** Appends a decision as the only selected element. `droppedOn` is the id of the node under the pointer. */
export function addDecision({ nodes, edges }: Drd, position: Point, droppedOn: string): Drd {
  const output = getNodeById(sections.output.id, nodes);
  const isOutput = output !== null && position.y < output.position.y + output.height;
  const isOnEncapsulated = droppedOn === sections.encapsulated.id;
  const decision: DrdNode = {
    id: `drdnode_${generateId()}`,
    type: "custom",
    data: { label: "", id: "Decision", selected: false, ...decisionSize },
    position,
    className: "decisionElement",
    parent: (isOutput ? sections.output : sections.encapsulated).id,
    stencil: { id: "Decision" },
    sourcePosition: isOnEncapsulated ? "top" : "",
    targetPosition: isOnEncapsulated ? "" : "bottom",
    selected: true,
    ...decisionSize,
    displayName: "",
    isNewNode: true,
    positionAbsolute: { ...position },
    originalPosition: { ...position },
  };
  return { nodes: [...nodes.map(deselect), decision], edges: edges.map(deselect) };
}

/** The first place in a section, row by row, where a new decision covers no other. In a full section, its corner. */
export function freePosition(nodes: readonly DrdNode[], section: DrdNode): Point {
  const taken = nodes.filter(isDecision).map(boxOf);
  const area = boxOf(section);
  const first = { x: area.x + spacing, y: area.y + spacing };
  const fits = (point: Point) => contains(area, { ...point, ...decisionSize });
  for (let { y } = first; fits({ ...first, y }); y += decisionSize.height + spacing) {
    for (let { x } = first; fits({ x, y }); x += decisionSize.width + 2 * spacing) {
      if (!taken.some((box) => overlaps(box, { x, y, ...decisionSize }))) return { x, y };
    }
  }
  return first;
}

/** One step of a move. A decision that was made elsewhere learns here where it came from. */
export const moveDecision = (node: DrdNode, position: Point): DrdNode => ({
  ...node,
  position,
  originalPosition: node.originalPosition ?? node.position,
});

export const hasMoved = ({ position, originalPosition = position }: DrdNode): boolean =>
  position.x !== originalPosition.x || position.y !== originalPosition.y;

/** Ends a move: a decision that isn't wholly inside its own section returns to where it was. */
export function settleDecision(node: DrdNode, nodes: readonly DrdNode[]): DrdNode {
  const section = getNodeById(node.parent, nodes);
  const isAccepted = section === null || contains(boxOf(section), boxOf(node));
  const position = isAccepted ? node.position : (node.originalPosition ?? node.position);
  return { ...node, position, positionAbsolute: { ...position }, originalPosition: { ...position } };
}

/** Replaces the records with the same ids, and puts the new ones last, so that they are drawn on top. */
export const raise = (nodes: readonly DrdNode[], changed: readonly DrdNode[]): DrdNode[] => [
  ...nodes.filter(({ id }) => !getNodeById(id, changed)),
  ...changed,
];

export const replaceNode = (nodes: readonly DrdNode[], changed: DrdNode): DrdNode[] =>
  nodes.map((node) => (node.id === changed.id ? changed : node));

/** Two decisions are joined at most once, and an output decision is never required by an encapsulated one. */
export const canConnect = (edges: readonly DrdEdge[], source: DrdNode, target: DrdNode): boolean =>
  isDecision(target) &&
  source.id !== target.id &&
  !(source.parent === sections.output.id && target.parent === sections.encapsulated.id) &&
  !edges.some(
    (edge) =>
      edge.id === edgeId(source, target) ||
      (edge.source === source.id && edge.target === target.id) ||
      (edge.source === target.id && edge.target === source.id),
  );

/** Makes `target` require `source`; `undefined` if that is refused. */
export function connect({ nodes, edges }: Drd, source: DrdNode, target: DrdNode): Drd | undefined {
  if (!canConnect(edges, source, target)) return undefined;
  const id = edgeId(source, target);
  const edge: DrdEdge = {
    stencil: { id: "InformationRequirement" },
    id,
    source: source.id,
    target: target.id,
    type: "floating",
    markerEnd: { type: "arrowclosed", color: "black" },
    dockers: dockersOf(source, target),
  };
  return {
    nodes: replaceNode(nodes, { ...source, outgoing: [...(source.outgoing ?? []), { id }] }),
    edges: [...edges, edge],
  };
}

export const isSelectedDecision = (node: DrdNode): boolean => node.selected === true && isDecision(node);

export function deleteSelectedDecisions({ nodes, edges }: Drd): Drd {
  const ids = new Set(nodes.filter(isSelectedDecision).map(({ id }) => id));
  return deleteEdges(
    { nodes: nodes.filter(({ id }) => !ids.has(id)), edges },
    ({ source, target }) => ids.has(source) || ids.has(target),
  );
}

export const deleteSelectedEdges = (drd: Drd): Drd => deleteEdges(drd, ({ selected }) => selected === true);

function deleteEdges({ nodes, edges }: Drd, isDeleted: (edge: DrdEdge) => boolean): Drd {
  const ids = new Set(edges.filter(isDeleted).map(({ id }) => id));
  const withoutEntries = (node: DrdNode): DrdNode => {
    const { outgoing = [], ...rest } = node;
    const kept = outgoing.filter(({ id }) => !ids.has(id));
    if (kept.length === outgoing.length) return node;
    return kept.length > 0 ? { ...node, outgoing: kept } : rest;
  };
  return { nodes: nodes.map(withoutEntries), edges: edges.filter(({ id }) => !ids.has(id)) };
}

function deselect<Record extends DrdNode | DrdEdge>(record: Record): Record {
  const { selected, ...rest } = record;
  return selected ? (rest as Record) : record;
}

const edgeId = (source: DrdNode, target: DrdNode) => `${canvasName}__edge-${source.id}-${target.id}`;

const contains = (outer: Box, inner: Box) =>
  inner.x >= outer.x &&
  inner.y >= outer.y &&
  inner.x + inner.width <= outer.x + outer.width &&
  inner.y + inner.height <= outer.y + outer.height;

const overlaps = (a: Box, b: Box) =>
  a.x < b.x + b.width && b.x < a.x + a.width && a.y < b.y + b.height && b.y < a.y + a.height;
