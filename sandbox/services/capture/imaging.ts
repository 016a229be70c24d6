/*
 * Turns the pages of a request's item into new files or values: page images, one merged or
 * searchable document, plain text, or barcode facts. The services get their pages from
 * `sourcePages`. The two image services differ only in the table in which `profileOf` looks up the
 * function that does the work, while text and barcodes are read directly. Results leave as `files`
 * or as named `values`.
 */
import {
  type Box,
  type PageSpec,
  POINTS_PER_INCH,
  type RenderOptions,
  readBarcodes,
  readOwnText,
  readPageText,
  recognize,
  renderPage,
  scaleBox,
  textLayer,
  withoutWords,
  writePdf,
  writeTiff,
} from "#sandbox/documents";
import {
  type CaptureService,
  ItemFailure,
  type ItemResult,
  isSwitchedOn,
  PAGE_DPI,
  type RequestItem,
  type SourcePage,
  sourcePages,
  textSetting,
} from "./envelope.ts";

/**
 * Takes all of an item's pages at once, so that a profile can give a file for each of them or a
 * single one.
 */
type Profile = (pages: SourcePage[]) => Promise<ItemResult>;

const conversionProfiles: Record<string, Profile> = {
  SplitPDFProfile: eachPage({ dpi: PAGE_DPI }),
  SplitJPEGProfile: eachPage({ dpi: PAGE_DPI, format: "jpeg" }),
  // The pages are first gathered in one PDF, from which the TIFF is then written.
  MergeTIFFProfile: async (pages) =>
    oneFile(pages, await writeTiff(await mergePages(pages), { dpi: PAGE_DPI }), "image/tiff"),
  MergePDFProfile: async (pages) => oneFile(pages, await mergePages(pages), "application/pdf"),
};

/**
 * Only AutoRotateAndDeskew must look at a page before its options are known, so it passes a
 * function. As no profile here sets a format, all of them give TIFFs.
 */
const processingProfiles: Record<string, Profile> = {
  AutoRotateAndDeskew: eachPage(async ({ path, index }) => ({
    rotation: (await recognize(path, index)).correction,
  })),
  BlackAndWhite: eachPage({ color: "bitonal" }),
  CropMargins: eachPage({ trim: true }),
  Despeckle: eachPage({ despeckle: true }),
  Grayscale: eachPage({ color: "gray" }),
  Rotate90: eachPage({ rotation: 90 }),
};

export const profileTable = {
  fieldNames: ["Name", "Category"],
  rows: [
    ...Object.keys(conversionProfiles).map((name) => [name, "ImageConversion"]),
    ...Object.keys(processingProfiles).map((name) => [name, "ImageProcessing"]),
  ],
};

/** The services that work on pages without regard to the document's type. */
export const imagingServices: Record<string, CaptureService> = {
  // `profileOf` runs before `sourcePages`, so an unknown profile fails before any page is fetched.
  convertimages: async (item, { files }) =>
    profileOf(item, conversionProfiles)(await sourcePages(item, files)),

  processimage: async (item, { files }) =>
    profileOf(item, processingProfiles)(await sourcePages(item, files)),

  async fullpageocr(item, { files }) {
    const pages = await sourcePages(item, files);
    if (textSetting(item, "OutputType") !== "Text") {
      const turns = isSwitchedOn(item, "AutoRotate");
      const specs = await Promise.all(pages.map((page) => searchableSpecOf(page, turns)));
      return oneFile(pages, await writePdf(specs), "application/pdf");
    }
    // The pages are read at the same time, but `Promise.all` keeps their order.
    const texts = await Promise.all(pages.map(({ path, index }) => readPageText(path, index)));
    return oneFile(pages, Buffer.from(texts.join("\n\n")), "text/plain; charset=utf-8");
  },

  async readbarcodes(item, { files }) {
    const barcodes = [];
    for (const { path, index } of await sourcePages(item, files))
      barcodes.push(...(await readBarcodes(path, index)));
    // The index runs on over all pages: two barcodes on the first page and one on the second give
    // Barcode0, Barcode1 and Barcode2. The capitalized names become the ends of the keys, as in
    // Barcode0_Text.
    const entries = barcodes.flatMap(({ text: Text, format: Type, orientation: Orientation, box }, index) => {
      const { left: X, top: Y, width: Width, height: Height } = toPixels(box, PAGE_DPI);
      const facts = { Conf: 100, Height, Text, Type, Width, X, Y, Orientation };
      return Object.entries(facts).map(([name, value]) => [`Barcode${index}_${name}`, value]);
    });
    return { values: { Barcodes_Count: barcodes.length, ...Object.fromEntries(entries) } };
  },
};

/** Gives one PDF. */
export function mergePages(pages: SourcePage[]): Promise<Buffer> {
  return writePdf(pages.map(specOf));
}

export function toPixels(box: Box, dpi: number): Box {
  // Each number is rounded by itself, so left plus width can miss the rounded right edge by a
  // pixel: 10.4 and 10.4 give 10 + 10, though the edge at 20.8 rounds to 21.
  const { left, top, width, height } = scaleBox(box, dpi / POINTS_PER_INCH);
  return {
    left: Math.round(left),
    top: Math.round(top),
    width: Math.round(width),
    height: Math.round(height),
  };
}

function profileOf(item: RequestItem, profiles: Record<string, Profile>): Profile {
  const name = textSetting(item, "Profile");
  // Without `hasOwn`, a name such as "constructor" would find an inherited member and pass for a
  // profile.
  const profile = Object.hasOwn(profiles, name) && profiles[name];
  if (profile) return profile;
  throw new ItemFailure(`There is no profile "${name}". Use one of ${Object.keys(profiles).join(", ")}`);
}

/** A file for each page, a TIFF by default. */
function eachPage(
  options: Partial<RenderOptions> | ((page: SourcePage) => Promise<Partial<RenderOptions>>),
): Profile {
  return async (pages) => {
    const files = [];
    for (const page of pages) {
      const own = typeof options === "function" ? await options(page) : options;
      // The page's own options come last, so that "jpeg" can replace the default format.
      const image = await renderPage(page.path, page.index, { format: "tiff", ...own });
      files.push({ ...image, name: `${baseName(page.name)}_${page.index + 1}` });
    }
    return { files };
  };
}

function oneFile([first]: SourcePage[], bytes: Uint8Array, mimeType: string): ItemResult {
  return { files: [{ name: baseName(first?.name), bytes, mimeType }] };
}

function baseName(name = ""): string {
  // Only the last ending goes: "scan.tar.gz" becomes "scan.tar".
  return name.replace(/\.\w+$/, "");
}

function specOf({ path, index }: SourcePage): PageSpec {
  return { base: { source: path, index } };
}

async function searchableSpecOf(page: SourcePage, turns: boolean): Promise<PageSpec> {
  const { lines, isScan } = await readOwnText(page.path, page.index);
  // A page that isn't a scan stays as it is, even if turning is switched on.
  if (!isScan) return specOf(page);
  const recognition = await recognize(page.path, page.index);
  return {
    ...specOf(page),
    drawings: textLayer(withoutWords(recognition.lines, lines)),
    rotation: turns ? recognition.rotation : 0,
  };
}
