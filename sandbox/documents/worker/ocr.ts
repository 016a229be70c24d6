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
import { type Page, packagePath } from "./page.ts";
import { placeInPrint } from "./print.ts";
import { renderPage } from "./render.ts";

export interface Recognition {
  lines: Line[];
  /** Degrees, clockwise, that turn the page upright and straight. */
  correction: number;
}

const { PSM } = tesseract;

/** Pages are read at their own resolution within these bounds. */
const [MIN_DPI, MAX_DPI] = [200, 300];

/** Pixels in the middle of the print area on which the orientation is tried first; a whole page takes longer. */
const PROBE = { width: 1000, height: 400 };

/** Pixels of a whole page's longer side when its orientation is tried. Its text can still be read. */
const WHOLE = 1700;

/** Pixels. The engine misreads letters that touch the edge. */
const PROBE_BORDER = { left: 30, top: 30, right: 30, bottom: 30 };

/** Confidences run from 0 to 100. From this mean on, the text is taken to be upright. */
const UPRIGHT_CONFIDENCE = 65;

/** From this confidence on, a word is hardly ever misread. */
const SURE = 80;

/** The most likely first. */
const TURNS = [0, 90, 270, 180] as const;

/** Pixels. The engine fails on narrower images, in which no text can be read. */
const MIN_SIDE = 8;

/** The engine loses the ends of words on pages whose mean gray, of 255, is below this. They are read as negatives. */
const DARK = 110;

/** Short words below this are specks, pictures and barcodes. */
const MIN_WORD_CONFIDENCE = 15;

let engine: Promise<OcrWorker> | undefined;

/**
 * @param layout is what the page is taken for: one block of text, which suits most scans, or several. Each way misses some
 * words that the other finds, such as those of a table with borders
 */
export async function recognize(page: Page, layout: "block" | "blocks" = "block"): Promise<Recognition> {
  const rotation = await findUpright(page);
  const image = await render(page, { rotation });
  const data = await read(image.bytes, image, layout === "block" ? PSM.SINGLE_BLOCK : PSM.AUTO);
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
  const lines = wordsByLine(data).map((words) => ({
    rotation: ((360 - rotation) % 360) as Rotation,
    words: words.map((word) =>
      wordOf(characterBoxes(word).map(({ value, bbox }) => ({ value, box: toBox(bbox) }))),
    ),
  }));
  return { lines, correction: (angle * 180) / Math.PI };
}

/** The turn after which the text reads best. */
async function findUpright(page: Page): Promise<Rotation> {
  let best = { rotation: 0 as Rotation, confidence: 0 };
  for (const rotation of TURNS) {
    const { data, info } = await cutProbe(await render(page, { rotation, trim: true }));
    const { confidence, text } = await read(data, info);
    if (!text.trim()) continue;
    if (confidence >= UPRIGHT_CONFIDENCE) return rotation;
    if (confidence > best.confidence) best = { rotation, confidence };
  }
  // The middle can hold too little text to tell, or cut through its letters.
  return (await findMostWords(page)) ?? best.rotation;
}

/** The turn after which the whole page shows most letters in words that are surely read. */
async function findMostWords(page: Page): Promise<Rotation | undefined> {
  let best: { rotation?: Rotation; letters: number } = { letters: 0 };
  for (const rotation of TURNS) {
    const { data, info } = await shrink(await render(page, { rotation, trim: true }));
    // Taken for one block, a page with borders around its words can seem empty.
    const words = wordsByLine(await read(data, info, PSM.AUTO)).flat();
    // The engine also reads lines that run downward.
    const upright = words.filter(({ bbox }) => bbox.x1 - bbox.x0 > bbox.y1 - bbox.y0);
    const sure = upright.filter(
      ({ text, confidence }) => confidence >= SURE && /[\p{L}\p{N}]{3}/u.test(text),
    );
    const letters = sure.reduce((sum, { text }) => sum + text.length, 0);
    if (letters > best.letters) best = { rotation, letters };
  }
  return best.rotation;
}

/** The middle of an image, or a small one as a whole, so that large letters aren't cut. */
function cutProbe({ bytes, width, height }: PageImage) {
  const isSmall = width <= 2 * PROBE.width && height <= 2 * PROBE.height;
  const area = { width: Math.min(PROBE.width, width), height: Math.min(PROBE.height, height) };
  const probe = isSmall
    ? sharp(bytes).resize({ ...PROBE, fit: "inside", withoutEnlargement: true })
    : sharp(bytes).extract({ left: (width - area.width) >> 1, top: (height - area.height) >> 1, ...area });
  return probe.extend({ ...PROBE_BORDER, background: "#fff" }).toBuffer({ resolveWithObject: true });
}

const shrink = ({ bytes }: PageImage) =>
  sharp(bytes)
    .resize(WHOLE, WHOLE, { fit: "inside", withoutEnlargement: true })
    .extend({ ...PROBE_BORDER, background: "#fff" })
    .toBuffer({ resolveWithObject: true });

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
  layout = PSM.SINGLE_BLOCK,
): Promise<Pick<OcrPage, "text" | "confidence" | "blocks" | "rotateRadians">> {
  if (Math.min(width, height) < MIN_SIDE) return { text: "", confidence: 0, blocks: [], rotateRadians: 0 };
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
