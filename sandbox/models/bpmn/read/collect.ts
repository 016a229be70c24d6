/*
 * Gathers the nodes of processes, collaborations and data stores, then hangs attached events on
 * their hosts, and last gathers the edges, which need the finished nodes to find their ends. The
 * result lists nodes before edges.
 */
import type { BpmnFile } from "../language/bpmn-file.ts";
import type { Piece } from "../layout/piece.ts";
import { isActivity } from "../model/stencils.ts";
import type { XmlElement } from "../xml/index.ts";
import { collectEdges } from "./collect-edges.ts";
import { NodeCollector } from "./collect-nodes.ts";
import type { Drawn } from "./drawing.ts";
import { shownProcesses } from "./processes.ts";

/** Collects the elements of a file that become shapes, with their parents. */
export function collect(file: BpmnFile, drawings: ReadonlyMap<string, Drawn>): Piece[] {
  const collector = new NodeCollector(file, drawings);
  for (const shown of shownProcesses(file, drawings)) collector.addProcess(shown);
  for (const collaboration of file.roots("collaboration")) collector.addNotes(collaboration);
  for (const store of file.roots("dataStore")) collector.addNode(store, undefined);

  const { nodes, scopes } = collector;
  const pieces = new Map<XmlElement | undefined, Piece>(nodes.map((node) => [node.element, node]));
  for (const node of nodes) {
    const host = pieces.get(file.find(node.element.get("attachedToRef")));
    // If the reference leads to no activity, the node stays where it was, without a host.
    if (!host?.isNode || !isActivity(host.kind)) continue;
    node.host = host;
    // The event moves to its host's parent, so both lie in the same lane whatever the lanes list.
    node.parent = host.parent;
  }
  const isDrawn = (piece: Piece | undefined) => drawings.has(piece?.element.id ?? "");
  const edges = collectEdges(file, scopes, pieces).filter((edge) => {
    const ends = [edge.source.piece, edge.target.piece];
    // A diagram may show data without its associations, which would run across everything else.
    if (edge.kind === "DataAssociation" && ends.every(isDrawn)) return isDrawn(edge);
    // One known end is enough; without any, only a drawn line stays.
    return ends.some(Boolean) || isDrawn(edge);
  });
  return [...nodes, ...edges];
}
