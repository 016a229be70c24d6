import { readFile } from "node:fs/promises";
import { createRequire } from "node:module";
import type { Box, DocumentInfo, Line, Link, PageInfo, Size } from "../model.ts";

export interface OwnText {
  lines: Line[];
  /** The page shows text which only OCR can read. */
  isScan: boolean;
  /** Text outside the page, which nobody sees but a copy keeps. */
  hidden: Line[];
}

/** A document of any format, as the operations see it. */
export interface OpenDocument {
  format: DocumentInfo["format"];
  pages: Page[];
  close?(): void;
}

export interface Page extends PageInfo {
  /** Where a part of a page lies on it. */
  origin?: { left: number; top: number };
  /** The page on white in so many pixels, four bytes (RGBA) each. */
  pixels(size: Size): Promise<Uint8Array>;
  ownText(): OwnText;
  /** The page, or a part of it, without its own text. Undefined if that leaves no more than lines and boxes. */
  rest?(part?: Box): Page | undefined;
  links?(): Link[];
  /** Whether a copy of the page would show layers that its file hides. */
  hidesLayers?(): boolean;
  /** The handle of the PDF that holds the page, once the page is ready to be copied. */
  pdf?(): number;
}

export const packagePath = createRequire(import.meta.url).resolve;

/** The libraries download their WebAssembly unless they are handed it. */
export async function readWasm(name: string): Promise<ArrayBuffer> {
  return new Uint8Array(await readFile(packagePath(name))).buffer;
}
