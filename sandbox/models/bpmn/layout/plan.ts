import { type Box, moved, type Point, type Size } from "../model/geometry.ts";
import { stencils } from "../model/stencils.ts";
import { type EdgePiece, isEdgePiece, isNode, type NodePiece, type Piece } from "./piece.ts";

/** The containment tree of a file's elements during layout. */
export class Plan {
  readonly nodes: readonly NodePiece[];
  readonly edges: readonly EdgePiece[];
  /** Elements without diagram information that aren't positioned yet. */
  readonly unplaced: Set<NodePiece>;
  readonly #drawn: ReadonlySet<NodePiece>;
  #lines: ReadonlyMap<NodePiece | undefined, readonly EdgePiece[]> | undefined;
  readonly #inside = new Map<NodePiece | undefined, NodePiece[]>();

  constructor(pieces: readonly Piece[]) {
    this.nodes = pieces.filter(isNode);
    this.edges = pieces.filter(isEdgePiece);
    this.unplaced = new Set(this.nodes.filter(({ box }) => !box));
    this.#drawn = new Set(this.nodes.filter(({ box }) => box));
    for (const node of this.nodes) this.#listIn(node.parent).push(node);
  }

  /** The nodes directly inside; of the canvas for undefined. */
  inside(holder: NodePiece | undefined): readonly NodePiece[] {
    return this.#inside.get(holder) ?? [];
  }

  /** All nodes inside, at any depth. */
  within(holder: NodePiece): NodePiece[] {
    return this.inside(holder).flatMap((node) => [node, ...this.within(node)]);
  }

  lanesIn(holder: NodePiece): NodePiece[] {
    return this.inside(holder).filter(({ kind }) => kind === "Lane");
  }

  /** The lanes that hold no others. */
  leafLanes(holder: NodePiece): NodePiece[] {
    return this.lanesIn(holder).flatMap((lane) =>
      this.lanesIn(lane).length > 0 ? this.leafLanes(lane) : lane,
    );
  }

  /** The nodes of a pool, a sub-process or the canvas, across all lanes. */
  stepsOf(scope: NodePiece | undefined): NodePiece[] {
    return this.inside(scope).flatMap((node) => (node.kind === "Lane" ? this.stepsOf(node) : [node]));
  }

  putInto(node: NodePiece, parent: NodePiece | undefined): void {
    if (node.parent === parent) return;
    const list = this.#listIn(node.parent);
    list.splice(list.indexOf(node), 1);
    node.parent = parent;
    this.#listIn(parent).push(node);
    this.#lines = undefined;
  }

  /** The lines between steps of one pool or sub-process, or of the canvas. */
  linesIn(scope: NodePiece | undefined): readonly EdgePiece[] {
    this.#lines ??= linesByScope(this.edges);
    return this.#lines.get(scope) ?? [];
  }

  /** Moves a node with all that it holds. */
  move(node: NodePiece, by: Point): void {
    if (by.x === 0 && by.y === 0) return;
    moveAlone(node, by);
    this.moveInside(node, by);
  }

  moveInside(holder: NodePiece, by: Point): void {
    for (const node of this.inside(holder)) this.move(node, by);
    for (const line of this.linesIn(holder)) moveLine(line, by);
  }

  /** Sets a node's bounds to enclose its children. If the file positions them, the node counts as positioned too. */
  frame(node: NodePiece, box: Box): void {
    node.box = box;
    if (this.within(node).some((piece) => this.#drawn.has(piece))) this.unplaced.delete(node);
  }

  /** Puts an unplaced node somewhere. */
  place(node: NodePiece, at: Point): void {
    const { x, y } = node.box ?? { x: 0, y: 0 };
    const { width, height } = sizeOf(node);
    node.box ??= { x, y, width, height };
    this.move(node, { x: at.x - x, y: at.y - y });
    this.unplaced.delete(node);
  }

  #listIn(holder: NodePiece | undefined): NodePiece[] {
    const list = this.#inside.get(holder) ?? [];
    this.#inside.set(holder, list);
    return list;
  }
}

function linesByScope(edges: readonly EdgePiece[]): Map<NodePiece | undefined, EdgePiece[]> {
  const lines = new Map<NodePiece | undefined, EdgePiece[]>();
  for (const edge of edges) {
    const [from, to] = [edge.source.piece, edge.target.piece];
    if (!from?.isNode || !to?.isNode || scopeOf(from) !== scopeOf(to)) continue;
    const list = lines.get(scopeOf(from));
    if (list) list.push(edge);
    else lines.set(scopeOf(from), [edge]);
  }
  return lines;
}

export function moveAlone(node: NodePiece, by: Point): void {
  if (node.box) node.box = moved(node.box, by);
  if (node.label) node.label = moved(node.label, by);
}

export function moveLine(edge: EdgePiece, by: Point): void {
  edge.bends = edge.bends.map((bend) => moved(bend, by));
  if (edge.label) edge.label = moved<Box>(edge.label, by);
}

export const sizeOf = ({ box, kind }: NodePiece): Size =>
  box ?? stencils.get(kind)?.size ?? { width: 0, height: 0 };

/** The pool or sub-process that contains a step; lanes are skipped. */
export function scopeOf({ parent }: NodePiece): NodePiece | undefined {
  return parent?.kind === "Lane" ? scopeOf(parent) : parent;
}
