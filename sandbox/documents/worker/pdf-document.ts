import { PageRest, PdfError, PdfFile, type Page as PdfPage } from "#pdf";
import { A4, type Box, DocumentError, type Size } from "../model.ts";
import type { OpenDocument, OwnText, Page } from "./page.ts";
import { engine, standInFonts } from "./pdfium.ts";
import { fieldWriter } from "./written-text.ts";

const IMAGE_OBJECT = 3;
const FORM_OBJECT = 5;

/** Shares of a scan's area. It may carry some words of its own, such as a received stamp or a footer. */
const SCAN = { minImages: 0.25, maxWords: 0.03 };

const noText: OwnText = { lines: [], isScan: false, hidden: [] };

const REASONS = {
  damaged: "The PDF is damaged",
  protected: "The PDF is protected by a password",
  "too large": "The file is too large",
};

/**
 * Reads only the page sizes; a page's content is parsed when it is used.
 * @param hasFonts says that the file has a font for each letter that PDFium lacks
 */
export function openPdf(bytes: Uint8Array, hasFonts = false): OpenDocument {
  const file = explain(() => new PdfFile(engine, bytes, standInFonts, fieldWriter, hasFonts), REASONS);
  const pages = file.sizes.map((size, index) => pdfPage(file, index, size));
  return { format: "pdf", pages, close: () => file.close() };
}

function explain<T>(work: () => T, reasons: Record<PdfError["reason"], string>): T {
  try {
    return work();
  } catch (error) {
    throw error instanceof PdfError ? new DocumentError(reasons[error.reason]) : error;
  }
}

/** A damaged page has a place and no text, so that the others can be shown and searched. */
function pdfPage(file: PdfFile, index: number, size?: Size): Page {
  const reasons = {
    ...REASONS,
    damaged: `Page ${index + 1} is damaged`,
    "too large": "The page is too large",
  };
  const use = <T>(work: () => T) => explain(work, reasons);
  return {
    ...(size ?? A4),
    pixels: async (wanted) => use(() => draw(file.page(index), wanted)),
    ownText: () => (size ? use(() => readText(file.page(index))) : noText),
    rest: (part) => (size ? use(() => restOf(file, index, part ?? { left: 0, top: 0, ...size })) : undefined),
    links: () => (size ? use(() => file.links(index)) : []),
    hidesLayers: () => size !== undefined && use(() => file.hidesLayers(index)),
    pdf: () => use(() => file.flatCopy(index)),
  };
}

const draw = (page: PdfPage, wanted: Size, part?: Box) => new Uint8Array(page.draw(wanted, part));

/** Text outside the page, which nobody sees but a copy keeps, is hidden. */
function readText({ lines, handle, size }: PdfPage): OwnText {
  const isOutside = ({ left, top, width, height }: Box) =>
    left > size.width || top > size.height || left < -width || top < -height;
  const choose = (isHidden: boolean) =>
    lines
      .map((line) => ({
        ...line,
        words: line.words.filter(
          ({ characters }) => characters.every(({ box }) => isOutside(box)) === isHidden,
        ),
      }))
      .filter(({ words }) => words.length);
  const [shown, hidden] = [choose(false), choose(true)];
  const wordArea = lines
    .flatMap(({ words }) => words)
    .reduce((sum, { box }) => sum + box.width * box.height, 0);
  const objects = engine.objectsOf(handle);
  const area = size.width * size.height;
  const isScan = lines.length
    ? wordArea < SCAN.maxWords * area && imageArea(objects) > SCAN.minImages * area
    : objects.length > 0;
  return { lines: shown, isScan, hidden };
}

/** Scanners cut a page into strips, and stamping tools wrap it in a form, so all images at all depths count. */
function imageArea(objects: number[]): number {
  let area = 0;
  for (const object of objects) {
    const type = engine.fast.FPDFPageObj_GetType(object);
    if (type !== IMAGE_OBJECT && type !== FORM_OBJECT) continue;
    const { a, b, c, d } = engine.matrixOf(object);
    area += Math.abs(a * d - b * c) * (type === IMAGE_OBJECT ? 1 : imageArea(engine.objectsOfForm(object)));
  }
  return area;
}

function restOf(file: PdfFile, index: number, part: Box): Page | undefined {
  const withRest = <T>(use: (page: PdfPage, rest: PageRest) => T) =>
    file.withCopy(index, (page) => {
      const rest = new PageRest(engine, page);
      rest.hideOthers();
      return use(page, rest);
    });
  const pixels = async (wanted: Size) => withRest((page) => draw(page, wanted, part));
  return withRest((_, { hasMore }) => hasMore)
    ? { width: part.width, height: part.height, origin: part, pixels, ownText: () => noText }
    : undefined;
}
