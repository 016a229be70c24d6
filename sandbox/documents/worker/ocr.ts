import { dirname, join } from "node:path";
import sharp from "sharp";
import tesseract, {
  type Bbox,
  type Page as OcrPage,
  type Word as OcrWord,
  type Worker as OcrWorker,
} from "tesseract.js";
import {
  boxAround,
  type Line,
  type PageImage,
  POINTS_PER_INCH,
  type Rotation,
  type Size,
  wordOf,
} from "../model.ts";
import { withoutWords } from "../text.ts";
import { type Page, packagePath } from "./page.ts";
import { findPrint, placeInPrint } from "./print.ts";
import { renderPage } from "./render.ts";

export interface Recognition {
  lines: Line[];
  /** Each of several readings with all its words, which one or another may have misread. */
  readings: Line[];
  /** Degrees, clockwise, that turn the page upright and straight. */
  correction: number;
}

const { PSM } = tesseract;

/** Pages are read at their own resolution within these bounds. */
const [MIN_DPI, MAX_DPI] = [200, 300];

/** Pixels of a page's longer side when its orientation is tried. Its text can still be read. */
const SAMPLE = 1700;

/** Pixels. The engine misreads letters that touch the edge. */
const SAMPLE_BORDER = { left: 30, top: 30, right: 30, bottom: 30 };

/** Of 100. From this confidence on, a word is hardly ever misread. */
const SURE = 80;

/**
 * What upright text reaches, as a share of its letters weighted by their confidence, and how many of them it takes. Upside down,
 * hardly any are read with confidence.
 */
const UPRIGHT = { share: 0.4, letters: 20 };

/** Pixels. The engine fails on narrower images, in which no text can be read. */
const MIN_SIDE = 8;

/** The engine loses the ends of words on pages whose mean gray, of 255, is below this. They are read as negatives. */
const DARK = 110;

/** Short words below this are specks, pictures and barcodes. */
const MIN_WORD_CONFIDENCE = 15;

let engine: Promise<OcrWorker> | undefined;

/**
 * Takes the page for one block of text, which suits most scans, and also for several where that shows more. Each way misses
 * words that the other finds, such as those of a table with borders.
 */
export async function recognize(page: Page): Promise<Recognition> {
  const { rotation, sure } = await findUpright(page);
  const image = await render(page, { rotation });
  const block = await readLines(page, image, rotation, PSM.SINGLE_BLOCK);
  if (sure.length && !isMissing(sure, block.lines))
    return { lines: block.lines, readings: block.lines, correction: block.correction };
  const blocks = await readLines(page, image, rotation, PSM.AUTO);
  const [better, other] = blocks.sureLetters > block.sureLetters ? [blocks, block] : [block, blocks];
  return {
    lines: [...better.lines, ...withoutWords(other.lines, better.lines)],
    readings: [...better.lines, ...other.lines],
    correction: better.correction,
  };
}

/** Whether the lines lack one of the words, or have it less often. */
function isMissing(words: string[], lines: Line[]): boolean {
  const left = lines.flatMap((line) => line.words.map(({ text }) => text)).sort();
  let next = 0;
  return [...words].sort().some((word) => {
    while (next < left.length && (left[next] ?? "") < word) next++;
    return left[next++] !== word;
  });
}

async function readLines(page: Page, image: PageImage, rotation: Rotation, layout: tesseract.PSM) {
  const data = await read(image.bytes, image, layout);
  const angle = (rotation * Math.PI) / 180 + (data.rotateRadians ?? 0);
  const scale = POINTS_PER_INCH / image.dpi;
  const { left, top } = page.origin ?? { left: 0, top: 0 };
  // The engine's boxes refer to the image after both turns around its center.
  const toPage = (pixelX: number, pixelY: number) => {
    const [x, y] = [(pixelX - image.width / 2) * scale, (pixelY - image.height / 2) * scale];
    return {
      x: left + page.width / 2 + x * Math.cos(angle) + y * Math.sin(angle),
      y: top + page.height / 2 - x * Math.sin(angle) + y * Math.cos(angle),
    };
  };
  const toBox = ({ x0, y0, x1, y1 }: Bbox) =>
    boxAround([toPage(x0, y0), toPage(x1, y0), toPage(x0, y1), toPage(x1, y1)]);
  const found = wordsByLine(data);
  const lines: Line[] = found.map((words) => ({
    rotation: ((360 - rotation) % 360) as Rotation,
    words: words.map((word) =>
      wordOf(characterBoxes(word).map(({ value, bbox }) => ({ value, box: toBox(bbox) }))),
    ),
  }));
  const sure = found.flat().filter(isSure);
  const sureLetters = sure.reduce((sum, { text }) => sum + text.length, 0);
  return { lines, sureLetters, correction: (angle * 180) / Math.PI };
}

/** Shorter words may be specks. */
const isSure = ({ text, confidence }: OcrWord) => confidence >= SURE && /[\p{L}\p{N}]{3}/u.test(text);

/** The turn after which the text reads best, and the words that then are surely read. */
async function findUpright(page: Page): Promise<{ rotation: Rotation; sure: string[] }> {
  let best: { rotation: Rotation; weight: number; sure: string[] } = { rotation: 0, weight: 0, sure: [] };
  // A photo has none, and takes long to read.
  if (!(await findPrint(page))) return best;
  const shown = await readSample(page, 0);
  const letters = Math.max(shown.across, shown.down, UPRIGHT.letters);
  const turns: Rotation[] = shown.across >= shown.down ? [0, 180, 270, 90] : [270, 90, 0, 180];
  for (const rotation of turns) {
    const sample = rotation ? await readSample(page, rotation) : shown;
    if (sample.weight > best.weight) best = { ...sample, rotation };
    if (best.weight > UPRIGHT.share * letters) break;
  }
  return best;
}

/** Reads a smaller picture of a page, and counts the letters that run across and downward. The engine reads both. */
async function readSample(page: Page, rotation: Rotation) {
  const { bytes } = await render(page, { rotation, trim: true });
  const { data, info } = await sharp(bytes)
    .resize(SAMPLE, SAMPLE, { fit: "inside", withoutEnlargement: true })
    .extend({ ...SAMPLE_BORDER, background: "#fff" })
    .toBuffer({ resolveWithObject: true });
  const sample = { across: 0, down: 0, weight: 0, sure: [] as string[] };
  // Taken for several blocks, a few skewed lines can seem empty, and taken for one, so can a table with borders.
  const blocks = wordsByLine(await read(data, info, PSM.AUTO));
  const lines = blocks.length ? blocks : wordsByLine(await read(data, info, PSM.SINGLE_BLOCK));
  for (const word of lines.flat()) {
    const { text, confidence, bbox } = word;
    const isAcross = bbox.x1 - bbox.x0 > bbox.y1 - bbox.y0;
    sample[isAcross ? "across" : "down"] += text.length;
    if (isAcross && /[\p{L}\p{N}]{3}/u.test(text)) sample.weight += text.length * (confidence / 100) ** 4;
    if (isSure(word)) sample.sure.push(text);
  }
  return sample;
}

async function render(page: Page, options: { rotation: Rotation; trim?: boolean }): Promise<PageImage> {
  const dpi = Math.min(MAX_DPI, Math.max(MIN_DPI, page.dpi ?? MAX_DPI));
  // The engine misses light letters on white. Whole pages aren't stretched, since their paper may have any color.
  const image = await renderPage(page, {
    format: "png",
    color: "gray",
    dpi,
    stretch: Boolean(page.origin),
    ...options,
  });
  const [gray] = (await sharp(image.bytes).stats()).channels;
  if (!gray || gray.mean >= DARK) return image;
  return { ...image, bytes: await sharp(image.bytes).negate().png().toBuffer() };
}

async function read(
  image: Uint8Array,
  { width, height }: Size,
  layout: tesseract.PSM,
): Promise<Pick<OcrPage, "blocks" | "rotateRadians">> {
  if (Math.min(width, height) < MIN_SIDE) return { blocks: [], rotateRadians: 0 };
  engine ??= startEngine();
  const worker = await engine;
  await worker.setParameters({ tessedit_pageseg_mode: layout });
  const { data } = await worker.recognize(Buffer.from(image), { rotateAuto: true }, { blocks: true });
  return data;
}

function wordsByLine({ blocks }: Pick<OcrPage, "blocks">): OcrWord[][] {
  return (blocks ?? [])
    .flatMap(({ paragraphs }) => paragraphs.flatMap(({ lines }) => lines))
    .map(({ words }) =>
      words.filter(
        ({ text, confidence }) => text.trim() && (confidence >= MIN_WORD_CONFIDENCE || /\w{3}/.test(text)),
      ),
    )
    .filter((words) => words.length);
}

/**
 * The engine's character boxes leave gaps, and often cut a letter before a comma. These reach at least as far as such a letter
 * usually does, so a redaction misses no ink.
 */
function characterBoxes({ symbols, bbox }: OcrWord): { value: string; bbox: Bbox }[] {
  const letters = symbols.map(({ text }) => text);
  const width = bbox.x1 - bbox.x0;
  let start = bbox.x0;
  return symbols.map(({ text, bbox: own }, index) => {
    const next = symbols[index + 1]?.bbox;
    const end = next ? Math.min(bbox.x1, Math.max(start, (own.x1 + next.x0) / 2)) : bbox.x1;
    const [from, to] = placeInPrint(letters, index).map((share) => bbox.x0 + share * width);
    const character = {
      value: text,
      bbox: { ...bbox, x0: Math.min(start, from ?? start), x1: Math.max(end, to ?? end) },
    };
    start = end;
    return character;
  });
}

async function startEngine(): Promise<OcrWorker> {
  const worker = await tesseract.createWorker("eng", tesseract.OEM.LSTM_ONLY, {
    langPath: join(dirname(packagePath("@tesseract.js-data/eng")), "4.0.0_best_int"),
    cacheMethod: "none",
    // Without a handler, a failure is also thrown where it can't be caught.
    errorHandler() {},
  });
  await worker.setParameters({
    // Adaptive, without which noisy scans lose most words.
    thresholding_method: "2",
    // Otherwise its remarks on odd lines appear in the terminal.
    debug_file: "/dev/null",
  });
  return worker;
}
