/*
 * Turns flows, associations and data associations into edge pieces that point to the pieces at
 * their ends. The lines are first listed with the elements they connect, then become pieces with
 * empty ends, and get their ends in a second pass. The nodes must be complete before this runs. An
 * end without a known piece stays open, and the caller decides whether such an edge is kept.
 */
import type { BpmnFile } from "../language/bpmn-file.ts";
import type { EdgePiece, End, Piece } from "../layout/piece.ts";
import type { XmlElement } from "../xml/index.ts";
import { stencilOf } from "./stencil-of.ts";

type Pieces = Map<XmlElement | undefined, Piece>;

interface Line {
  readonly element: XmlElement;
  readonly source: XmlElement | undefined;
  readonly target: XmlElement | undefined;
}

/** Finds all lines between the nodes. */
export function collectEdges(file: BpmnFile, scopes: readonly XmlElement[], nodes: Pieces): EdgePiece[] {
  // A copy, so that the edges added below don't end up in the caller's map.
  const pieces = new Map(nodes);
  const lines = [...linesIn(file, scopes), ...dataLines(file, nodes)];
  const edges = lines.flatMap(({ element }, index): EdgePiece[] => {
    const kind = stencilOf(element, file)?.stencil;
    if (!kind) return [];
    file.ensureId(element);
    const nowhere = { aim: { x: 0, y: 0 } };
    // Nodes are numbered from 0 and lines go on from there: after 10 nodes, the first line gets
    // 10.
    const order = nodes.size + index;
    return [
      { isNode: false, element, kind, source: nowhere, target: nowhere, bends: [], isDrawn: false, order },
    ];
  });
  for (const edge of edges) pieces.set(edge.element, edge);
  const endAt = (element: XmlElement | undefined): End => {
    const piece = pieces.get(element);
    return { aim: { x: 0, y: 0 }, ...(piece && { piece }) };
  };
  // Only now, since an association may lead to another line.
  for (const [index, edge] of edges.entries()) {
    edge.source = endAt(lines[index]?.source);
    edge.target = endAt(lines[index]?.target);
  }
  return edges;
}

/**
 * Sorted by type before scope, so the sequence flows of all scopes come before the first message
 * flow.
 */
const linesIn = (file: BpmnFile, scopes: readonly XmlElement[]): Line[] =>
  ["sequenceFlow", "messageFlow", "association"].flatMap((name) =>
    scopes
      .flatMap((scope) => scope.all(name))
      .map((element) => ({
        element,
        source: file.find(element.get("sourceRef")),
        target: file.find(element.get("targetRef")),
      })),
  );

/** Data associations are children of steps. The other end is a data reference, or the data itself. */
function dataLines(file: BpmnFile, nodes: Pieces): Line[] {
  // From the data to the node that refers to it. If several nodes refer to the same data, the
  // first one gets the lines.
  const shown = new Map<XmlElement | undefined, XmlElement>();
  for (const { element } of nodes.values()) {
    const data = file.find(element.get("dataObjectRef") ?? element.get("dataStoreRef"));
    if (data && !shown.has(data)) shown.set(data, element);
  }
  const find = (lines: XmlElement[], end: string) =>
    lines.flatMap((element) => {
      const named = element.all(end).map(({ text }) => file.find(text));
      // Data that is a node itself wins over a reference to it. If neither is there, the
      // association yields no line.
      const data = named.map((other) => (nodes.has(other) ? other : shown.get(other))).find(Boolean);
      return data ? [{ element, data }] : [];
    });
  // The direction follows the data: an input runs from the data to the step, an output from the
  // step to the data.
  return [...nodes.values()].flatMap(({ element: step }) => [
    ...find(step.all("dataInputAssociation"), "sourceRef").map(({ element, data }) => ({
      element,
      source: data,
      target: step,
    })),
    ...find(step.all("dataOutputAssociation"), "targetRef").map(({ element, data }) => ({
      element,
      source: step,
      target: data,
    })),
  ]);
}
