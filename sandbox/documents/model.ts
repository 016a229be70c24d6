import { type Box, boundsOf, type Rotation, type Size } from "#pdf";

export {
  type Box,
  boundsOf,
  type Character,
  type Line,
  type PdfLink as Link,
  type Rotation,
  type Size,
  type Word,
  wordOf,
} from "#pdf";

/** A document's bytes, or the path of a file that never changes. A path is kept open between calls. */
export type Source = Uint8Array | string;

/** Thrown when a document can't be read or written. The message is meant for the user. */
export class DocumentError extends Error {}

export interface PageInfo extends Size {
  /** Resolution of a page that is an image. */
  dpi?: number;
}

export interface DocumentInfo {
  format: "pdf" | "tiff" | "png" | "jpeg" | "gif" | "webp" | "text";
  pages: PageInfo[];
}

export interface Barcode {
  text: string;
  /** The symbology, such as "Code128" or "QRCode". */
  format: string;
  box: Box;
  /** Degrees, clockwise. */
  orientation: number;
}

export type ColorMode = "color" | "gray" | "bitonal";

export interface RenderOptions {
  /** "auto" is PNG, or JPEG where that would be large. */
  format: "png" | "jpeg" | "tiff" | "auto";
  /** An image's own resolution by default, else 200. Lowered for pages that would exceed 40 megapixels. */
  dpi?: number;
  /** Pixels of the longer side, in place of `dpi`. */
  longerSide?: number;
  color?: ColorMode;
  /** Of a JPEG, in percent; 88 by default. */
  quality?: number;
  /** Of a TIFF that isn't bitonal; LZW by default. */
  compression?: "jpeg" | "packbits";
  /** Degrees, clockwise; any angle. */
  rotation?: number;
  despeckle?: boolean;
  /** Makes the darkest color black, and the lightest white. */
  stretch?: boolean;
  /** Cuts off empty margins. */
  trim?: boolean;
}

export interface PageImage {
  bytes: Uint8Array;
  mimeType: string;
  /** Pixels. */
  width: number;
  height: number;
  dpi: number;
}

/** The standard PDF fonts. A text with letters that they lack is written in another font. */
export type Font = "Helvetica" | "Helvetica-Bold" | "Times-Roman" | "Times-Italic" | "Courier";

/** Colors are "#rrggbb", black by default. */
export type Drawing =
  /** One line; `y` is its baseline. 10 points Helvetica by default. */
  | { kind: "text"; text: string; x: number; y: number; size?: number; font?: Font; color?: string }
  /** Invisible, but found by a search. Without a direction, its first letter decides. */
  | { kind: "hidden-text"; text: string; box: Box; rotation: Rotation; direction?: Direction }
  | { kind: "rectangle"; box: Box; color?: string }
  /** PNG, JPEG or SVG, centered in the box with its proportions kept. */
  | { kind: "image"; bytes: Uint8Array; box: Box };

/** Of the text around a word, which decides where its punctuation is drawn. */
export type Direction = "ltr" | "rtl";

export interface Redaction {
  box: Box;
  color?: string;
}

/** A page to write. */
export interface PageSpec {
  /** A page of a document, or the size of an empty page. */
  base: { source: Source; index: number } | Size;
  redactions?: Redaction[];
  /** Writes the page as an image, since another page of its source has redactions. */
  rasterize?: boolean;
  drawings?: Drawing[];
  /** Applied after the drawings. */
  rotation?: Rotation;
  /** An upright paper size into which the page is fitted. The paper is turned for a wide page. */
  paper?: Size;
}

export const POINTS_PER_INCH = 72;

export const A4: Size = { width: 595, height: 842 };

export function boxAround(points: { x: number; y: number }[]): Box {
  return boundsOf(points.map(({ x, y }) => ({ left: x, top: y, width: 0, height: 0 })));
}

export function scaleBox({ left, top, width, height }: Box, factor: number): Box {
  return { left: left * factor, top: top * factor, width: width * factor, height: height * factor };
}
