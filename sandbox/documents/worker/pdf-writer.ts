import sharp from "sharp";
import { type TextWriter, toUserSpace } from "#pdf";
import { type Box, DocumentError, type Drawing, type PageSpec, type Size, type Source } from "../model.ts";
import { reportDamage } from "./image-document.ts";
import type { Page } from "./page.ts";
import { engine, pdfium, withPage } from "./pdfium.ts";
import { renderPage, rgbOf } from "./render.ts";
import { openWriter, TEXT_BOX } from "./written-text.ts";

type OpenPage = (source: Source, index: number) => Promise<Page>;

/** x' = a·x + c·y + e, y' = b·x + d·y + f */
type Matrix = [a: number, b: number, c: number, d: number, e: number, f: number];

/** A page object, and the matrix that puts it on the page as shown. */
type Placed = [object: number, matrix: Matrix];

/** Writing a page takes longer the more objects its document has, so long documents are written in parts. */
const PAGES_PER_PART = 50;

/** Of an image, or a page with redactions. PDFium packs any but a JPEG anew, which takes long and gets large. */
const PICTURE = { format: "jpeg", quality: 75 } as const;
const PAGE_DPI = 150;
/** A photo keeps the details for which people zoom in. */
const MAX_IMAGE_DPI = 300;

const INVISIBLE = 3;
const FILL_WINDING = 2;
const STAMP_PIXELS_PER_POINT = 3;
const MAX_STAMP_SIDE = 5000;

/** Redactions apply only to a page that is rasterized. */
export async function writePdf(pages: PageSpec[], openPage: OpenPage): Promise<Uint8Array> {
  if (!pages.length) throw new DocumentError("A PDF needs at least one page");
  return withNewDocument(async (whole) => {
    for (let first = 0; first < pages.length; first += PAGES_PER_PART) {
      const specs = pages.slice(first, first + PAGES_PER_PART);
      await withNewDocument(async (part) => {
        const images = await addBases(part, specs, openPage);
        const drawings = specs.flatMap((spec) => spec.drawings ?? []);
        const writer = openWriter(
          part,
          drawings.flatMap((drawing) => ("text" in drawing ? drawing.text : [])),
        );
        for (const [index, spec] of specs.entries()) await draw(part, writer, index, spec, images.get(index));
        writer.close();
        appendPages(whole, part, [...specs.keys()]);
      });
    }
    return save(whole);
  });
}

async function withNewDocument<T>(use: (document: number) => Promise<T>): Promise<T> {
  const document = pdfium.FPDF_CreateNewDocument();
  try {
    return await use(document);
  } finally {
    pdfium.FPDF_CloseDocument(document);
  }
}

/** Adds a page for each spec, and gives the images that fill them by page index. */
async function addBases(
  document: number,
  specs: PageSpec[],
  openPage: OpenPage,
): Promise<Map<number, Placed>> {
  const images = new Map<number, Placed>();
  // Pages that are copied together keep sharing their fonts and images.
  let run = { source: 0, indexes: [] as number[] };
  const startRun = (source: number) => {
    if (run.indexes.length) appendPages(document, run.source, run.indexes);
    run = { source, indexes: [] };
  };
  for (const [index, { base, rasterize, redactions }] of specs.entries()) {
    const original = "source" in base ? await openPage(base.source, base.index) : undefined;
    const source = (!rasterize && original?.pdf?.()) || 0;
    // Copies of one page in one run would share their content.
    if (source !== run.source || ("index" in base && run.indexes.includes(base.index))) startRun(source);
    if (source && "index" in base) {
      run.indexes.push(base.index);
      continue;
    }
    const { width, height } = original ?? (base as Size);
    pdfium.FPDF_ClosePage(pdfium.FPDFPage_New(document, index, width, height));
    if (!original) continue;
    const dpi = Math.min(original.dpi ?? PAGE_DPI, MAX_IMAGE_DPI);
    const { bytes, mimeType } = await renderPage(original, { ...PICTURE, dpi }, redactions);
    images.set(index, placeImage(document, bytes, mimeType, { left: 0, top: 0, width, height }));
  }
  startRun(0);
  return images;
}

function appendPages(target: number, source: number, indexes: number[]): void {
  const range = indexes.map((index) => index + 1).join();
  if (!pdfium.FPDF_ImportPages(target, source, range, pdfium.FPDF_GetPageCount(target))) {
    throw new DocumentError("The pages could not be copied");
  }
}

async function draw(
  document: number,
  writer: TextWriter,
  index: number,
  { drawings = [], rotation = 0, paper }: PageSpec,
  image?: Placed,
): Promise<void> {
  const objects = image ? [image] : [];
  for (const drawing of drawings) objects.push(...(await place(document, writer, drawing)));

  withPage(document, index, (page) => {
    const size = { width: pdfium.FPDF_GetPageWidthF(page), height: pdfium.FPDF_GetPageHeightF(page) };
    const { a, b, c, d, e, f } = toUserSpace(engine, page, size);
    for (const [object, matrix] of objects) {
      pdfium.FPDFPageObj_Transform(object, ...matrix);
      pdfium.FPDFPageObj_Transform(object, a, b, c, d, e, f);
      pdfium.FPDFPage_InsertObject(page, object);
    }
    if (objects.length) pdfium.FPDFPage_GenerateContent(page);
    if (paper) fitToPaper(page, paper);
    pdfium.FPDFPage_SetRotation(page, (pdfium.FPDFPage_GetRotation(page) + rotation / 90) % 4);
  });
}

function fitToPaper(page: number, paper: Size): void {
  const [left, top, right, bottom] = engine.numbers("float", (out) =>
    pdfium.FPDF_GetPageBoundingBox(page, out),
  );
  const [width, height] = [right - left, top - bottom];
  const [across, down] = width > height ? [paper.height, paper.width] : [paper.width, paper.height];
  const scale = Math.min(across / width, down / height);
  const [x, y] = [(across - width * scale) / 2, (down - height * scale) / 2];
  const matrix: Matrix = [scale, 0, 0, scale, x - left * scale, y - bottom * scale];
  const clip = [x, down - y, across - x, y];
  const matrixAndClip = Float32Array.of(...matrix, ...clip);
  engine.withBytes(new Uint8Array(matrixAndClip.buffer), (pointer) =>
    pdfium.FPDFPage_TransFormWithClip(page, pointer, pointer + 24),
  );
  pdfium.FPDFPage_SetMediaBox(page, 0, 0, across, down);
  pdfium.FPDFPage_SetCropBox(page, 0, 0, across, down);
}

async function place(document: number, writer: TextWriter, drawing: Drawing): Promise<Placed[]> {
  switch (drawing.kind) {
    case "text": {
      const { text, size = 10, font = "Helvetica", color, x, y } = drawing;
      return writer.write(text, size, font).map(({ object, start }) => {
        pdfium.FPDFPageObj_SetFillColor(object, ...rgbOf(color), 255);
        return [object, [1, 0, 0, -1, x + start, y]];
      });
    }
    case "hidden-text":
      return placeHiddenText(writer, drawing);
    case "rectangle": {
      const { left, top, width, height } = drawing.box;
      const object = pdfium.FPDFPageObj_CreateNewRect(0, 0, width, height);
      pdfium.FPDFPageObj_SetFillColor(object, ...rgbOf(drawing.color), 255);
      pdfium.FPDFPath_SetDrawMode(object, FILL_WINDING, false);
      return [[object, [1, 0, 0, 1, left, top]]];
    }
    case "image":
      return [placeImage(document, await fitImage(drawing.bytes, drawing.box), "image/png", drawing.box)];
  }
}

/** Stretches the text over its box. */
function placeHiddenText(
  writer: TextWriter,
  { text, box, rotation, direction }: Drawing & { kind: "hidden-text" },
): Placed[] {
  const [length, thickness] = rotation % 180 ? [box.height, box.width] : [box.width, box.height];
  const size = Math.max(1, thickness / TEXT_BOX.height);
  // Some readers need the blank to tell words apart.
  const objects = writer.write(`${text} `, size, undefined, direction);
  const width = objects.at(-1)?.end ?? 0;
  const stretch = width > 0 && length > 0 ? length / width : 1;
  const angle = (rotation * Math.PI) / 180;
  const [cos, sin] = [Math.round(Math.cos(angle)), Math.round(Math.sin(angle))];
  return objects.map(({ object, start }) => {
    pdfium.FPDFTextObj_SetTextRenderMode(object, INVISIBLE);
    // The baseline's start, measured from the box's center.
    const [along, across] = [start * stretch - length / 2, thickness / 2 - size * TEXT_BOX.descent];
    const x = box.left + box.width / 2 + along * cos - across * sin;
    const y = box.top + box.height / 2 + along * sin + across * cos;
    return [object, [stretch * cos, stretch * sin, sin, -cos, x, y]];
  });
}

/** A PNG with the box's proportions, transparent beside the image. */
function fitImage(bytes: Uint8Array, { width, height }: Size): Promise<Buffer> {
  const scale = Math.min(STAMP_PIXELS_PER_POINT, MAX_STAMP_SIDE / Math.max(width, height));
  return sharp(bytes, { autoOrient: true })
    .toColourspace("srgb")
    .ensureAlpha()
    .resize(Math.ceil(width * scale) || 1, Math.ceil(height * scale) || 1, {
      fit: "contain",
      background: "#fff0",
    })
    .png({ compressionLevel: 1 })
    .toBuffer()
    .catch(reportDamage);
}

function placeImage(
  document: number,
  bytes: Uint8Array,
  mimeType: string,
  { left, top, width, height }: Box,
): Placed {
  const object = pdfium.FPDFPageObj_NewImageObj(document);
  const set = mimeType === "image/png" ? pdfium.EPDFImageObj_SetPng : pdfium.EPDFImageObj_SetJpeg;
  if (!engine.withBytes(bytes, (pointer) => set(0, 0, object, pointer, bytes.length))) {
    throw new DocumentError("An image could not be written to the PDF");
  }
  return [object, [width, 0, 0, -height, left, top + height]];
}

function save(document: number): Uint8Array {
  const writer = pdfium.PDFiumExt_OpenFileWriter();
  pdfium.PDFiumExt_SaveAsCopy(document, writer);
  const size = pdfium.PDFiumExt_GetFileWriterSize(writer);
  const pointer = engine.allocate(size);
  pdfium.PDFiumExt_GetFileWriterData(writer, pointer, size);
  const bytes = engine.memory.slice(pointer, pointer + size);
  engine.free(pointer);
  pdfium.PDFiumExt_CloseFileWriter(writer);
  return bytes;
}
