import type { Drawing, Line, PageSpec, RenderOptions, Source } from "./model.ts";
import { DocumentError } from "./model.ts";
import { PageCache } from "./page-cache.ts";
import { plainText, textLayer, withoutWords } from "./text.ts";
import { onThread, runOnThread } from "./threads.ts";
import type { Recognition } from "./worker/ocr.ts";

const recognitions = new PageCache<Recognition>(200);
const moreWords = new PageCache<Line[]>(5000);
const texts = new PageCache<string>(5000);

/** The format and the page sizes. */
export const inspect = onThread("inspect");
export const renderPage = onThread("renderPage");
export const readOwnText = onThread("ownText");
export const readLinks = onThread("readLinks");
export const readBarcodes = onThread("readBarcodes");

/** The page's own text, after what OCR adds where the page is a scan. */
export async function readLines(source: Source, index: number): Promise<Line[]> {
  const { lines, isScan } = await readOwnText(source, index);
  return isScan ? [...withoutWords((await recognize(source, index)).lines, lines), ...lines] : lines;
}

/**
 * All that the page shows or holds: also words in pictures, drawn letters, and text outside the page. What OCR reads is
 * whole, since the page's own text may have one word of a name otherwise.
 */
export async function readAllLines(
  source: Source,
  index: number,
): Promise<{ lines: Line[]; hasRecognized: boolean }> {
  const { lines, isScan, hidden } = await readOwnText(source, index);
  const isOnlyScan = isScan && !lines.length;
  const shown = isOnlyScan ? await readScanTwice(source, index) : await readMoreWords(source, index);
  return {
    lines: [...shown, ...lines, ...hidden],
    hasRecognized: shown.length > 0,
  };
}

const readScanTwice = (source: Source, index: number): Promise<Line[]> =>
  moreWords.get(source, index, async () =>
    runOnThread("recognizeTwice", source, index, await recognize(source, index)),
  );

const readMoreWords = (source: Source, index: number): Promise<Line[]> =>
  moreWords.get(source, index, () => runOnThread("recognizeMoreWords", source, index));

/** Reads a page by OCR, whichever way up it lies. */
export function recognize(source: Source, index: number): Promise<Recognition> {
  return recognitions.get(source, index, () => runOnThread("recognize", source, index));
}

/** `plainText(await readLines(source, index))`, but faster the next time. */
export function readPageText(source: Source, index: number): Promise<string> {
  return texts.get(source, index, async () => plainText(await readLines(source, index)));
}

/** The text of all pages, with an empty line between them. */
export async function readText(source: Source): Promise<string> {
  const pages: string[] = [];
  for (const index of (await inspect(source)).pages.keys()) pages.push(await readPageText(source, index));
  return pages.join("\n\n");
}

/** All pages of a document, to be changed and given to `writePdf`. */
export async function pagesOf(source: Source): Promise<PageSpec[]> {
  return (await inspect(source)).pages.map((_, index) => ({ base: { source, index } }));
}

/**
 * Every page of a source with a redaction becomes an image under a layer of the text that shows: pages can share fonts, images
 * and forms, so copying any of them could carry the redacted content along. So does a page with hidden layers, which a copy would
 * show.
 */
export async function writePdf(pages: PageSpec[]): Promise<Buffer> {
  const redacted = new Set(
    pages.flatMap(({ base, redactions, rasterize }) =>
      "source" in base && (redactions?.length || rasterize) ? [base.source] : [],
    ),
  );
  const prepared = [];
  for (const page of pages) {
    const { base, redactions = [], drawings = [] } = page;
    const isDrawn =
      "source" in base &&
      (redacted.has(base.source) || (await runOnThread("hidesLayers", base.source, base.index)));
    if (!isDrawn) {
      prepared.push(page);
      continue;
    }
    const lines = await runOnThread("visibleText", base.source, base.index);
    const boxes = redactions.map(({ box }) => box);
    prepared.push({ ...page, rasterize: true, drawings: [...textLayer(lines, boxes), ...drawings] });
  }
  return Buffer.from(await runOnThread("writePdf", prepared));
}

/** The document as a PDF with the drawings on the pages of their indexes. */
export async function stampPdf(source: Source, stamps: (Drawing & { page: number })[]): Promise<Buffer> {
  const pages = await pagesOf(source);
  const outside = stamps.find(({ page }) => !pages[page]);
  if (outside) throw new DocumentError(`The document has no page ${outside.page + 1}`);
  return writePdf(
    pages.map((spec, index) => ({ ...spec, drawings: stamps.filter(({ page }) => page === index) })),
  );
}

/** The document as one TIFF, in which each page keeps its size. */
export async function writeTiff(
  source: Source,
  options: Omit<RenderOptions, "format"> = {},
): Promise<Buffer> {
  return Buffer.from(await runOnThread("writeTiff", source, options));
}
