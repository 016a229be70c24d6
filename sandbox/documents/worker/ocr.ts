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
import { plainText, withoutWords } from "../text.ts";
import { type Page, packagePath } from "./page.ts";
import { findPrint, placeInPrint } from "./print.ts";
import { renderPage } from "./render.ts";

export interface Recognition {
  lines: Line[];
  /** All words of a second reading, which one or the other may have misread. */
  secondLines?: Line[];
  /** The words that are hardly ever misread. */
  sure: Line[];
  /** The turn that puts the page upright. */
  rotation: Rotation;
  /** Degrees, clockwise, that turn the page upright and straight. */
  correction: number;
}

/** How many run across and downward, and the first weighted by their confidence. */
interface Letters {
  across: number;
  down: number;
  weight: number;
}

const { PSM } = tesseract;

/** Pages are read at their own resolution within these bounds. */
const [MIN_DPI, MAX_DPI] = [200, 300];

/** Pixels of a page's longer side when its orientation is tried. Its text can still be read. */
const SAMPLE = 1700;

/** The part of a page's height that is tried first. */
const MIDDLE = 0.2;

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

/** As one block, the text of a page keeps its rows. Several must show so many times the letters to be taken instead. */
const MUCH_MORE = 1.05;

/** The engine loses the ends of words on pages whose mean gray, of 255, is below this. They are read as negatives. */
const DARK = 110;

/** Short words below this are specks, pictures and barcodes. */
const MIN_WORD_CONFIDENCE = 15;

/** A dot apart from all words is dirt on the paper, however surely it is read. */
const SPECK = /^[.,'‘’]$/;

let engine: Promise<OcrWorker> | undefined;

/**
 * Takes the page for one block of text, which suits most scans, and also for several where that leaves print unread, such as
 * in a table with borders.
 */
export async function recognize(page: Page): Promise<Recognition> {
  const rotation = await findUpright(page);
  const block = await readLines(page, rotation, PSM.SINGLE_BLOCK);
  if (!(await findPrint(page, block.lines))) return block;
  const blocks = await readLines(page, rotation, PSM.AUTO);
  const [better, other] =
    lettersIn(blocks.sure) > MUCH_MORE * lettersIn(block.sure) ? [blocks, block] : [block, blocks];
  // What one way can't read, it often takes for other words.
  const lines = [...better.lines, ...withoutWords(other.sure, better.lines)];
  return { ...better, lines, secondLines: other.lines };
}

/**
 * The page's words as one block and as several, since only one of them keeps the order of columns, or that of rows. The engine
 * also reads lines that run upward, such as notes in the margin. Those that run downward or lie upside down take another turn,
 * which takes upright words for others, such as 91 for 16.
 */
export async function recognizeTwice(page: Page, first: Recognition): Promise<Line[]> {
  const { lines, rotation, secondLines, sure } = first;
  const second = secondLines ?? (await readLines(page, rotation, PSM.AUTO)).lines;
  const turned = await readLines(page, ((rotation + 180) % 360) as Rotation, PSM.AUTO);
  const turnedWords = turned.lines.flatMap((line, index) => {
    const isReadWell = lettersIn(turned.sure.slice(index, index + 1)) > lettersIn([line]) / 2;
    return isReadWell ? [line] : withoutWords([line], sure);
  });
  return [...lines, ...second, ...turnedWords];
}

async function readLines(page: Page, rotation: Rotation, layout: tesseract.PSM) {
  const image = await render(page, { rotation });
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
  const toLine = (words: OcrWord[]): Line => ({
    rotation: ((360 - rotation) % 360) as Rotation,
    words: words.map((word) =>
      wordOf(characterBoxes(word).map(({ value, bbox }) => ({ value, box: toBox(bbox) }))),
    ),
  });
  const found = wordsByLine(data);
  return {
    lines: found.map(toLine),
    sure: found.map((words) => toLine(words.filter(isSure))),
    rotation,
    correction: (angle * 180) / Math.PI,
  };
}

/** Single letters may be specks. */
const isSure = ({ text, confidence }: OcrWord) => confidence >= SURE && /[\p{L}\p{N}]{2}/u.test(text);

const lettersIn = (lines: Line[]) => plainText(lines).replace(/\s/g, "").length;

/** The turn after which the text reads best. */
async function findUpright(page: Page): Promise<Rotation> {
  // A photo has none, and takes long to read.
  if (!(await findPrint(page))) return 0;
  // The middle of most pages tells, and is read faster.
  if (isUpright(await readSample(page, 0, MIDDLE))) return 0;
  const shown = await readSample(page, 0);
  let best: { rotation: Rotation; weight: number } = { rotation: 0, weight: 0 };
  const turns: Rotation[] = shown.across >= shown.down ? [0, 180, 270, 90] : [270, 90, 0, 180];
  for (const rotation of turns) {
    const { weight } = rotation ? await readSample(page, rotation) : shown;
    if (weight > best.weight) best = { rotation, weight };
    if (isUpright({ ...shown, weight })) break;
  }
  return best.rotation;
}

/** Reads a smaller picture of a page, or of a share of its height. */
async function readSample(page: Page, rotation: Rotation, share = 1): Promise<Letters> {
  const { bytes, width, height } = await render(page, { rotation, trim: true });
  const part = {
    left: 0,
    top: Math.floor((height * (1 - share)) / 2),
    width,
    height: Math.ceil(height * share),
  };
  const { data, info } = await sharp(bytes)
    .extract(part)
    .resize(SAMPLE, SAMPLE, { fit: "inside", withoutEnlargement: true })
    .extend({ ...SAMPLE_BORDER, background: "#fff" })
    .toBuffer({ resolveWithObject: true });
  // Taken for several blocks, a few skewed lines can seem empty, and taken for one, so can a table with borders.
  const blocks = wordsByLine(await read(data, info, PSM.AUTO));
  return countLetters(
    (blocks.length ? blocks : wordsByLine(await read(data, info, PSM.SINGLE_BLOCK))).flat(),
  );
}

/** The engine reads lines that run across and downward. */
function countLetters(words: OcrWord[]): Letters {
  const letters = { across: 0, down: 0, weight: 0 };
  for (const { text, confidence, bbox } of words) {
    const isAcross = bbox.x1 - bbox.x0 > bbox.y1 - bbox.y0;
    letters[isAcross ? "across" : "down"] += text.length;
    if (isAcross && /[\p{L}\p{N}]{3}/u.test(text)) letters.weight += text.length * (confidence / 100) ** 4;
  }
  return letters;
}

const isUpright = ({ across, down, weight }: Letters) =>
  weight > UPRIGHT.share * Math.max(across, down, UPRIGHT.letters);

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
        ({ text, confidence }) =>
          text.trim() && !SPECK.test(text) && (confidence >= MIN_WORD_CONFIDENCE || /\w{3}/.test(text)),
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
    // By default, light gray letters on white are taken for paper.
    thresholding_kfactor: "0.2",
    // Otherwise its remarks on odd lines appear in the terminal.
    debug_file: "/dev/null",
  });
  return worker;
}
