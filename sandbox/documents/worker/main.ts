/** The entry of a worker thread. It is given one operation at a time. */
import { createHash } from "node:crypto";
import { parentPort } from "node:worker_threads";
import {
  DocumentError,
  type DocumentInfo,
  type Line,
  type PageSpec,
  type RenderOptions,
  type Source,
  type Word,
} from "../model.ts";
import { readBarcodes } from "./barcodes.ts";
import { type Recognition, recognize, recognizeTwice } from "./ocr.ts";
import { closeUnused, openDocument, openPage } from "./open.ts";
import { writePdf } from "./pdf-writer.ts";
import { findPrint, hasInk, PRINT_DPI } from "./print.ts";
import { rasterOf, renderPage } from "./render.ts";
import { joinTiffs } from "./tiff.ts";

/** Enough to tell any readable letters apart. */
const COMPARED_DPI = 150;

/** The latest recognized parts of pages, by place and picture. A letterhead is the same on every page. */
const recognizedParts = new Map<string, Line[]>();
const MAX_RECOGNIZED_PARTS = 50;

const operations = {
  async inspect(source: Source): Promise<DocumentInfo> {
    const { format, pages } = await openDocument(source);
    return { format, pages: pages.map(({ width, height, dpi }) => ({ width, height, dpi })) };
  },
  renderPage: async (source: Source, index: number, options: RenderOptions) =>
    renderPage(await openPage(source, index), options),
  ownText: async (source: Source, index: number) => (await openPage(source, index)).ownText(),
  /** The page's own text, without words that are covered there, in the color of the paper or on a hidden layer. */
  async visibleText(source: Source, index: number): Promise<Line[]> {
    const page = await openPage(source, index);
    const { lines } = page.ownText();
    if (!lines.length) return lines;
    const raster = await rasterOf(page, { dpi: PRINT_DPI });
    const isVisible = ({ text, box }: Word) => !/[\p{L}\p{N}]/u.test(text) || hasInk(raster, box);
    return lines.map((line) => ({ ...line, words: line.words.filter(isVisible) }));
  },

  hidesLayers: async (source: Source, index: number) =>
    (await openPage(source, index)).hidesLayers?.() ?? false,
  readLinks: async (source: Source, index: number) => (await openPage(source, index)).links?.() ?? [],
  recognize: async (source: Source, index: number) => recognize(await openPage(source, index)),
  recognizeTwice: async (source: Source, index: number, first: Recognition) =>
    recognizeTwice(await openPage(source, index), first),

  /** What a page shows beside its own text. */
  async recognizeMoreWords(source: Source, index: number): Promise<Line[]> {
    const page = await openPage(source, index);
    const whole = page.rest?.();
    const part = whole && (await findPrint(whole));
    const rest = part && page.rest?.(part);
    if (!rest) return [];
    const { data } = await rasterOf(rest, { dpi: COMPARED_DPI });
    const key = createHash("sha256").update(JSON.stringify(part)).update(data).digest("hex");
    const lines = recognizedParts.get(key) ?? (await recognizeTwice(rest, await recognize(rest)));
    recognizedParts.set(key, lines);
    const [oldest = ""] = recognizedParts.keys();
    if (recognizedParts.size > MAX_RECOGNIZED_PARTS) recognizedParts.delete(oldest);
    return lines;
  },

  readBarcodes: async (source: Source, index: number) => readBarcodes(await openPage(source, index)),
  writePdf: (pages: PageSpec[]) => writePdf(pages, openPage),
  async writeTiff(source: Source, options: Omit<RenderOptions, "format">) {
    const files: Uint8Array[] = [];
    for (const page of (await openDocument(source)).pages) {
      files.push((await renderPage(page, { ...options, format: "tiff" })).bytes);
    }
    return joinTiffs(files);
  },
};

export type Operations = typeof operations;

export type Reply = { value: unknown } | { reason: string };

parentPort?.on("message", async ({ name, parameters }: { name: keyof Operations; parameters: unknown[] }) => {
  let reply: Reply;
  try {
    reply = { value: await Reflect.apply(operations[name], undefined, parameters) };
  } catch (error) {
    // Any other error ends the thread, whose WebAssembly memory may be corrupt.
    if (!(error instanceof DocumentError)) throw error;
    reply = { reason: error.message };
  }
  closeUnused();
  parentPort?.postMessage(reply);
});
