/*
 * Turns one positioned piece into the JSON record of a shape. The constructor indexes the pieces
 * by where they begin, and `of` draws on that index for the outgoing references and on the
 * functions below for bounds, dockers and labels. Nodes are measured against their parent, whereas
 * the line of an edge is worked out on the canvas from its aims and bends. An end may be docked to
 * another edge, so finding one line can require finding a second.
 */
import type { BpmnFile } from "../language/bpmn-file.ts";
import { noteText } from "../language/import-note.ts";
import { readProperties } from "../language/property-slots.ts";
import type { EdgePiece, End, NodePiece, Piece } from "../layout/piece.ts";
import {
  type Box,
  bottom,
  boundingBox,
  center,
  middleOf,
  moved,
  movedBack,
  type Point,
  right,
  rounded,
} from "../model/geometry.ts";
import {
  defaultEdgeLabel,
  defaultNodeLabel,
  edgeLabel,
  formerEdgeLabel,
  hasOuterLabel,
  isDefaultNodeLabel,
  nodeLabel,
} from "../model/label-place.ts";
import type { BoundsJson, LabelJson, ShapeJson } from "../model/model-json.ts";
import { outlineCrossing } from "../model/outline.ts";
import { importNotes } from "./import-notes.ts";

/** Converts positioned elements to shape records, without their children. */
export class Records {
  /**
   * The key is the host of an attached node or the source of an edge. Pieces that begin nowhere
   * have no entry.
   */
  readonly #outgoing = new Map<Piece, Piece[]>();

  /**
   * The index is built once, so hosts and sources must be final by now.
   */
  constructor(
    readonly file: BpmnFile,
    pieces: Iterable<Piece>,
    readonly idOf: (piece: Piece) => string,
  ) {
    for (const piece of pieces) {
      const beginsAt = piece.isNode ? piece.host : piece.source.piece;
      if (!beginsAt) continue;
      const list = this.#outgoing.get(beginsAt);
      if (list) list.push(piece);
      else this.#outgoing.set(beginsAt, [piece]);
    }
  }

  of(piece: Piece): ShapeJson {
    const { element, kind } = piece;
    const properties = readProperties(element, this.file);
    const notes = importNotes(piece, this.file).map(noteText).join("\n");
    // Notes go before the documentation from the file, separated by an empty line. If there is no
    // such documentation, the filter avoids trailing line breaks.
    if (notes) properties.documentation = [notes, properties.documentation].filter(Boolean).join("\n\n");
    const name = typeof properties.name === "string" ? properties.name : "";
    const label = piece.isNode ? labelOfNode(piece, name) : labelOfEdge(piece, name);
    const target = piece.isNode ? undefined : piece.target.piece;
    // An edge lists its target first and then the pieces that begin at the edge. A node lists its
    // attached nodes and the edges that leave it.
    const next = [...(target ? [target] : []), ...(this.#outgoing.get(piece) ?? [])];
    return {
      resourceId: this.idOf(piece),
      properties,
      stencil: { id: kind },
      childShapes: [],
      outgoing: next.map((other) => this.#reference(other)),
      bounds: boundsOf(piece.isNode ? boxInParent(piece) : (boundingBox(lineOf(piece)) ?? noBox)),
      dockers: piece.isNode ? dockerOf(piece) : dockersOf(piece),
      ...(label && { labels: [label] }),
      ...(target && { target: this.#reference(target) }),
    };
  }

  #reference(piece: Piece) {
    return { resourceId: this.idOf(piece) };
  }
}

/**
 * Gives pieces without a position zero bounds. As the parent of a node directly on the canvas, it
 * leaves the coordinates unchanged.
 */
const noBox: Box = { x: 0, y: 0, width: 0, height: 0 };

export const boundsOf = (box: Box): BoundsJson => ({
  lowerRight: { x: rounded(right(box)), y: rounded(bottom(box)) },
  upperLeft: { x: rounded(box.x), y: rounded(box.y) },
});

/**
 * A node at (150, 120) whose parent is at (100, 50) is recorded at (50, 70).
 */
const boxInParent = ({ box = noBox, parent }: NodePiece): Box => movedBack(box, parent?.box ?? noBox);

/**
 * Only attached nodes have a docker, which is their center as seen from the corner of the host.
 */
const dockerOf = ({ host, box }: NodePiece): Point[] => {
  if (!host?.box || !box) return [];
  return [movedBack(center(box), host.box)];
};

/**
 * The first and last docker are relative to the piece they are docked to, if there is one. The
 * bends between them are canvas coordinates.
 */
const dockersOf = ({ source, target, bends }: EdgePiece): Point[] =>
  [aimOf(source), ...bends, aimOf(target)].map(({ x, y }) => ({ x: rounded(x), y: rounded(y) }));

/** Edges are docked at their middle. */
function aimOf({ piece, aim }: End): Point {
  if (!piece || piece.isNode) return aim;
  // If the line of the docked edge spans 200 by 40, the docker is (100, 20).
  const { width, height } = boundingBox(lineOf(piece)) ?? noBox;
  return { x: width / 2, y: height / 2 };
}

/** The points that an edge runs through, from border to border. */
function lineOf({ source, target, bends }: EdgePiece): Point[] {
  // Aims can lie inside a node, so each end is cut at the outline, toward the nearest bend or,
  // without bends, toward the other end.
  const [from, to] = [onCanvas(source), onCanvas(target)];
  return [border(source, from, bends[0] ?? to), ...bends, border(target, to, bends.at(-1) ?? from)];
}

const onCanvas = ({ piece, aim }: End): Point => {
  if (!piece) return aim;
  if (piece.isNode) return moved(aim, piece.box ?? noBox);
  // Guards against endless recursion when edges are docked to each other.
  const leadsOn = [piece.source, piece.target].some((end) => end.piece && !end.piece.isNode);
  // The middle is used only if neither end of the docked edge hangs on a further edge. The nested
  // `lineOf` then meets no more edges and the recursion ends there.
  return leadsOn ? aim : middleOf(lineOf(piece));
};

/**
 * Only a node with a box has an outline to cross. Other ends stay at their own point.
 */
const border = ({ piece }: End, from: Point, to: Point): Point =>
  piece?.isNode && piece.box ? outlineCrossing(piece.kind, piece.box, from, to) : from;

function labelOfNode({ kind, box, label }: NodePiece, name: string): LabelJson | undefined {
  if (!name || !box || !label || !hasOuterLabel(kind)) return undefined;
  // A label at a usual place isn't recorded, so the record holds only positions that differ from
  // the default.
  const isUsual = isClose(label, defaultNodeLabel(kind, box, name)) || isDefaultNodeLabel(kind, box, label);
  return isUsual ? undefined : nodeLabel(box, label);
}

function labelOfEdge(edge: EdgePiece, name: string): LabelJson | undefined {
  const { kind, label } = edge;
  if (!name || !label) return undefined;
  const line = lineOf(edge);
  // A label near either of these places gets no entry in the record.
  const usual = [defaultEdgeLabel(kind, line, name), formerEdgeLabel(line, name)];
  return usual.some((place) => isClose(label, place)) ? undefined : edgeLabel(label);
}

/**
 * The four differences are added up: 0.04 in x and 0.05 in y make 0.09 and count as close, while
 * 0.06 in both make 0.12 and don't.
 */
const isClose = (a: Box, b: Box): boolean =>
  Math.abs(a.x - b.x) + Math.abs(a.y - b.y) + Math.abs(a.width - b.width) + Math.abs(a.height - b.height) <
  0.1;
