import type { Box, Point } from "../model/geometry.ts";
import type { XmlElement } from "../xml/index.ts";

/** A BPMN element during import, before it becomes a shape. Coordinates are absolute. */
export type Piece = NodePiece | EdgePiece;

interface CommonPiece {
  readonly element: XmlElement;
  /** The id of the stencil. */
  readonly kind: string;
  /** Bounds of its label in the file. */
  label?: Box;
  /** Its z-order in the file. */
  order: number;
}

export interface NodePiece extends CommonPiece {
  readonly isNode: true;
  parent: NodePiece | undefined;
  /** The activity on whose border it sits. */
  host?: NodePiece;
  /** Missing until the file or the layout gives one. */
  box?: Box;
  /** Drawn small, with its steps hidden. */
  isCollapsed?: boolean;
}

export interface EdgePiece extends CommonPiece {
  readonly isNode: false;
  source: End;
  target: End;
  bends: Point[];
  /** Whether its line is known. */
  isDrawn: boolean;
}

export interface End {
  piece?: Piece;
  /** Relative to the corner of the piece, or on the canvas if there is none. */
  aim: Point;
}

export const isNode = (piece: Piece): piece is NodePiece => piece.isNode;
export const isEdgePiece = (piece: Piece): piece is EdgePiece => !piece.isNode;
