import { dirname, join } from "node:path";
import sharp from "sharp";
import tesseract, {
  type Bbox,
  type Page as OcrPage,
  type Word as OcrWord,
  type Worker as OcrWorker,
} from "tesseract.js";
import { holdsCenter, placeInPrint } from "#pdf";
import {
  type Box,
  boxAround,
  type Line,
  POINTS_PER_INCH,
  type Rotation,
  type Size,
  wordOf,
} from "../model.ts";
import { type Page, packagePath } from "./page.ts";
import { findPrint } from "./print.ts";
import {
  downColumns,
  inReadingOrder,
  lettersIn,
  levelLines,
  type Part,
  partsOf,
  type ReadWord,
  runsUp,
  weigh,
} from "./reading-order.ts";
import { drawPage } from "./render.ts";
import { eraseRuling, type GrayImage } from "./ruling.ts";
import { findSkew } from "./skew.ts";

export interface Recognition {
  /** In the order of a reader. */
  lines: Line[];
  /** The better one first. */
  readings: [Part[][], Part[][]?];
  /** The turn that puts the page upright. */
  rotation: Rotation;
  /** Degrees, clockwise, that turn the page upright and straight. */
  correction: number;
}

/** The page without the ruling of tables and forms, level and dark on light. */
interface Picture extends GrayImage {
  dpi: number;
  /** Of the page. */
  rotation: Rotation;
  /** Degrees, clockwise, by which the page was turned besides. */
  skew: number;
  /** 1 for each pixel that had ruling. */
  ruling: Uint8Array;
}

const { PSM } = tesseract;

/** Pages are read at their own resolution within these bounds. */
const [MIN_DPI, MAX_DPI] = [200, 300];

/**
 * What upright text reaches, as a share of its letters weighted by their confidence, and how many of them it takes. Upside down,
 * hardly any are read with confidence.
 */
const UPRIGHT = { share: 0.4, letters: 20 };

/**
 * Pixels by which a page is smoothed that is read as one block. Otherwise the engine takes the grain of gray paper for ink. In
 * the reading as several blocks, small print stays sharp, and dotted lines stay dots.
 */
const SMOOTHING = 0.7;

/** Pixels. The engine fails on narrower images, in which no text can be read. */
const MIN_SIDE = 8;

/** The engine loses the ends of words on pages whose mean gray, of 255, is below this. They are read as negatives. */
const DARK = 110;

/** How much better than the usual reading another one must be. */
const CLEARLY = 1.1;

/** Short words below the first are specks, pictures and barcodes, and so are signs below the second. */
const [MIN_WORD_CONFIDENCE, MIN_SIGN_CONFIDENCE] = [15, 60];

/** Apart from all words, a dot is dirt on the paper, and a bar is the light ruling of a dark row, however surely it is read. */
const SPECK = /^[.,'‘’|]$/;

/** Pixels. What is smaller both ways is a speck as well, whatever letter it is taken for. */
const SMALLEST_LETTER = 6;

let engine: Promise<OcrWorker> | undefined;

/** Reads the page as it is shown, which suits most scans, and turned if that tells little. */
export async function recognize(page: Page): Promise<Recognition> {
  let best = await readUpright(page, 0);
  // A photo has no print, and takes long to read.
  if (isUpright(best) || !(await findPrint(page))) return best;
  const words = best.readings[0].flat(2);
  const isOnSide = words.filter(isAcross).length < words.length / 2;
  for (const rotation of isOnSide ? ([270, 90, 180] as const) : ([180, 270, 90] as const)) {
    const turned = await readUpright(page, rotation);
    if (weighAcross(turned) > weighAcross(best)) best = turned;
    if (isUpright(turned)) break;
  }
  return best;
}

/** The engine also reads lines that run downward. */
const isAcross = ({ place }: ReadWord) => place.width > place.height;

const weighAcross = ({ readings: [best] }: Recognition) =>
  weigh(best.flat(2).filter((word) => isAcross(word) && /[\p{L}\p{N}]{3}/u.test(word.text)));

const isUpright = (recognition: Recognition) =>
  weighAcross(recognition) >
  UPRIGHT.share * Math.max(UPRIGHT.letters, lettersIn(recognition.readings[0].flat(2)));

/**
 * Takes the page for one block of text, and also for several where that leaves print unread, such as in columns whose lines
 * aren't level.
 */
async function readUpright(page: Page, rotation: Rotation): Promise<Recognition> {
  const picture = await render(page, rotation);
  const block = await readParts(page, picture, PSM.SINGLE_BLOCK);
  const blocks =
    (await findPrint(page, textOf(block, rotation))) && (await readParts(page, picture, PSM.AUTO));
  const isBetter = blocks && weigh(blocks.flat(2)) > CLEARLY * weigh(block.flat(2));
  const readings: Recognition["readings"] = isBetter ? [blocks, block] : [block, blocks];
  return { lines: textOf(readings[0], rotation), readings, rotation, correction: rotation + picture.skew };
}

const textOf = (lines: Part[][], rotation: Rotation): Line[] =>
  inReadingOrder(lines)
    .map((parts) => parts.flat())
    .map((words) => lineOf(words, runsUp(words) ? rotation + 90 : rotation));

/**
 * The words of two readings, since each misreads others, along the lines and down the columns. The engine also reads lines
 * that run upward, such as notes in the margin. Those that run downward or lie upside down take another turn.
 */
export async function recognizeTwice(page: Page, { readings, rotation }: Recognition): Promise<Line[]> {
  const picture = await render(page, rotation);
  const [first, second = await readParts(page, picture, PSM.AUTO)] = readings;
  const others = [first, second].map((lines) => lines.flat(2));
  const readMore = async (image: Picture) =>
    (await readParts(page, image, PSM.AUTO))
      .map((parts) => parts.map((part) => withoutMisread(part, others)).filter((part) => part.length))
      .filter((parts) => parts.length);
  // Light words on a colored ground, such as a chat's, are often missed beside dark ones on white.
  const light = (await findPrint(page, textOf(first, rotation))) ? await readMore(negativeOf(picture)) : [];
  const upsideDown = turnOver(picture);
  const turned = await readMore(upsideDown);
  const bothWays = (lines: Part[][], turn: Rotation) => [
    ...textOf(lines, turn),
    ...downColumns(lines.flat()).map((words) => lineOf(words, turn)),
  ];
  return [
    ...bothWays(first, rotation),
    ...bothWays(second, rotation),
    ...bothWays(light, rotation),
    ...bothWays(turned, upsideDown.rotation),
  ];
}

/** The words that are read better than those which the page has there the other way up: "amount" also reads as "Junowe". */
const withoutMisread = (part: Part, others: ReadWord[][]): Part =>
  part.filter((word) =>
    others.every(
      (words) => weigh([word]) > CLEARLY * weigh(words.filter(({ box }) => holdsCenter(word.box, box))),
    ),
  );

/** @param turn of the page that puts the line level */
const lineOf = (words: Part, turn: number): Line => ({ words, rotation: ((360 - turn) % 360) as Rotation });

async function readParts(page: Page, image: Picture, layout: tesseract.PSM): Promise<Part[][]> {
  const { rotation, skew, dpi, width, height } = image;
  const angle = ((rotation + skew) * Math.PI) / 180;
  const scale = POINTS_PER_INCH / dpi;
  const { left, top } = page.origin ?? { left: 0, top: 0 };
  // The image is the page turned around its center.
  const toPage = (pixelX: number, pixelY: number) => {
    const [x, y] = [(pixelX - width / 2) * scale, (pixelY - height / 2) * scale];
    return {
      x: left + page.width / 2 + x * Math.cos(angle) + y * Math.sin(angle),
      y: top + page.height / 2 - x * Math.sin(angle) + y * Math.cos(angle),
    };
  };
  const toBox = ({ x0, y0, x1, y1 }: Bbox) =>
    boxAround([toPage(x0, y0), toPage(x1, y0), toPage(x0, y1), toPage(x1, y1)]);
  const toWord = (word: OcrWord): ReadWord => ({
    ...wordOf(characterBoxes(word).map(({ value, bbox }) => ({ value, box: toBox(bbox) }))),
    confidence: word.confidence,
    place: boxOf(word.bbox),
  });
  const lines = wordsByLine(await read(await encode(image, layout), image, layout)).map((words) =>
    words.map(toWord),
  );
  return partsOf(levelLines(lines), isRuledIn(image));
}

const isRuledIn =
  ({ ruling, width }: Picture) =>
  (before: Box, place: Box) => {
    const row = Math.round(place.top + place.height / 2) * width;
    return ruling.subarray(row + before.left + before.width, row + place.left + 1).includes(1);
  };

const boxOf = ({ x0, y0, x1, y1 }: Bbox): Box => ({ left: x0, top: y0, width: x1 - x0, height: y1 - y0 });

async function render(page: Page, rotation: Rotation): Promise<Picture> {
  const wanted = Math.min(MAX_DPI, Math.max(MIN_DPI, page.dpi ?? MAX_DPI));
  // The engine misses light letters on white. Whole pages aren't stretched, since their paper may have any color.
  const { image, dpi } = await drawPage(page, {
    color: "gray",
    dpi: wanted,
    stretch: Boolean(page.origin),
    rotation,
  });
  const { data, info } = await image.raw().toBuffer({ resolveWithObject: true });
  let sum = 0;
  for (const light of data) sum += light;
  if (sum < DARK * data.length)
    for (let pixel = 0; pixel < data.length; pixel++) data[pixel] = 255 - (data[pixel] ?? 0);
  // A page that is too large for that has large print.
  const resolution = Math.max(dpi, MIN_DPI);
  const skew = findSkew({ ...info, data }, resolution);
  const level = skew ? await turn({ ...info, data }, skew) : { data, width: info.width, height: info.height };
  return { ...level, dpi, rotation, skew, ruling: eraseRuling(level, resolution) };
}

async function turn(image: GrayImage, angle: number): Promise<GrayImage> {
  const turned = toSharp(image).rotate(angle, { background: "#fff" }).toColourspace("b-w").raw();
  const { data, info } = await turned.toBuffer({ resolveWithObject: true });
  return { data, width: info.width, height: info.height };
}

const negativeOf = (picture: Picture): Picture => ({
  ...picture,
  data: picture.data.map((gray) => 255 - gray),
});

const turnOver = ({ data, ruling, rotation, ...picture }: Picture): Picture => ({
  ...picture,
  data: data.reverse(),
  ruling: ruling.reverse(),
  rotation: ((rotation + 180) % 360) as Rotation,
});

function encode(picture: Picture, layout: tesseract.PSM): Promise<Buffer> {
  const image = toSharp(picture).withDensity(picture.dpi).png({ compressionLevel: 1 });
  return (layout === PSM.SINGLE_BLOCK ? image.blur(SMOOTHING) : image).toBuffer();
}

const toSharp = ({ data, width, height }: GrayImage) => sharp(data, { raw: { width, height, channels: 1 } });

async function read(
  image: Uint8Array,
  { width, height }: Size,
  layout: tesseract.PSM,
): Promise<Pick<OcrPage, "blocks">> {
  if (Math.min(width, height) < MIN_SIDE) return { blocks: [] };
  engine ??= startEngine();
  const worker = await engine;
  await worker.setParameters({ tessedit_pageseg_mode: layout });
  const { data } = await worker.recognize(Buffer.from(image), {}, { blocks: true });
  return data;
}

function wordsByLine({ blocks }: Pick<OcrPage, "blocks">): OcrWord[][] {
  return (blocks ?? [])
    .flatMap(({ paragraphs }) => paragraphs.flatMap(({ lines }) => lines))
    .map(({ words }) => words.filter(isPrint))
    .filter((words) => words.length);
}

function isPrint({ text, confidence, bbox }: OcrWord): boolean {
  if (!text.trim() || SPECK.test(text)) return false;
  if (!/[\p{L}\p{N}]/u.test(text)) return confidence >= MIN_SIGN_CONFIDENCE;
  if (Math.max(bbox.x1 - bbox.x0, bbox.y1 - bbox.y0) < SMALLEST_LETTER) return false;
  return confidence >= MIN_WORD_CONFIDENCE || /\w{3}/.test(text);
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
