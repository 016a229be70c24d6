/*
 * Reads the export settings of a publication and produces the PDF or TIFF they ask for. Reading
 * and writing are separate steps: readExportRequest checks the settings and collects warnings, and
 * exportDocuments takes its result together with the source files. Both formats go through a PDF,
 * which is turned into a TIFF if needed. Malformed settings throw while they are read, before any
 * document is opened.
 */
import {
  A4,
  type ColorMode,
  DocumentError,
  type PageSpec,
  type Rotation,
  type Size,
  writePdf,
  writeTiff,
} from "#sandbox/documents";
import { asFields, type Fields, malformed, optionalList, refuseUnknown } from "#sandbox/kernel";
import { type Publication, settingAt } from "./publication.ts";
import { type Extents, toPageBox } from "./world.ts";

interface ExportRequest {
  format: "pdf" | "tif";
  /** All pages of all sources when missing. */
  pages?: ExportPage[];
  /**
   * Filled in for PDF exports as well, which ignore it.
   */
  tiff: { dpi: number; color: ColorMode; compression?: "jpeg" | "packbits" };
  paper?: Size;
  /** Names the output options that aren't applied. */
  warnings: string[];
}

/**
 * One page of the result. The order of these entries is the order of the pages, and a source page
 * may appear more than once.
 */
interface ExportPage {
  /**
   * Position in the list of sources, from 0.
   */
  document: number;
  /**
   * Position of the page within its document, from 0.
   */
  index: number;
  /** The page's size in the units of its redactions. */
  size?: Size;
  rotation?: Rotation;
  redactions?: (Extents & { color?: string })[];
  /** The document has redactions on other pages. */
  rasterize?: boolean;
  /**
   * SVG text that is drawn over the whole page. An empty text draws nothing.
   */
  overlay?: string;
}

interface ExportSource {
  path: string;
  /**
   * The size of each page in order, so a page's index also finds its size.
   */
  pages: Size[];
}

/**
 * The keys are typed as unknown so that unchecked settings can be looked up directly.
 */
const FORMATS = new Map<unknown, ExportRequest["format"]>([
  ["pdfExport", "pdf"],
  ["tiffExport", "tif"],
]);

/**
 * Portrait sizes in points, 72 to the inch: letter is 8.5 by 11 inches, hence 612 by 792.
 */
const PAPERS = new Map<unknown, Size>([
  ["a3", { width: 842, height: 1191 }],
  ["a4", A4],
  ["a5", { width: 420, height: 595 }],
  ["letter", { width: 612, height: 792 }],
  ["legal", { width: 612, height: 1008 }],
]);

/** The output options that a TIFF of each color mode meets. */
const TIFF_OPTIONS = {
  color: ["jpg", "packbits", "force24bpp"],
  gray: ["jpg", "packbits", "max8bpp", "force8bpp"],
  bitonal: ["ccitt", "force1bpp", "max4bpp", "max8bpp"],
};

/** Undefined for a publication that is no export. Reading is strict: a misspelled redaction must not pass as none. */
export function readExportRequest(publication: Publication): ExportRequest | undefined {
  // Only the first tag decides, and the other settings aren't read unless it names an export.
  const format = FORMATS.get(publication.tags[0]?.cantrixView);
  if (!format) return undefined;
  const pages = settingAt(publication, "/pages");
  const tiff = asFields(settingAt(publication, "/tiff") ?? {}, "/tiff");
  const output = asFields(settingAt(publication, "/output") ?? {}, "/output");
  const color = oneOf(tiff.color ?? "color", "color", ["color", "gray", "bitonal"] as const);
  // A known page size applies to both formats, anything else only to a TIFF whose color mode lists
  // it. With "ccitt", a bitonal TIFF gives no warning, but a color TIFF or a PDF does.
  const isApplied = ([name, value]: [string, unknown]) =>
    name === "pageSize" ? PAPERS.has(value) : format === "tif" && TIFF_OPTIONS[color].includes(String(value));
  return {
    format,
    paper: PAPERS.get(output.pageSize),
    warnings: Object.entries(output)
      .filter((option) => !isApplied(option))
      .map(([name, value]) => `The sandbox did not apply ${name} "${value}".`),
    pages: pages === undefined ? undefined : optionalList({ pages }, "pages").map(readPage),
    tiff: {
      dpi: wholeNumber(tiff.dpi ?? 200, "dpi", 36, 600),
      color,
      compression:
        output.compression === "jpg" ? "jpeg" : output.compression === "packbits" ? "packbits" : undefined,
    },
  };
}

export async function exportDocuments(
  sources: ExportSource[],
  { format, pages, tiff, paper }: ExportRequest,
): Promise<Buffer> {
  // Only a missing list means all pages; an empty list stays empty. Two sources with 2 and 1 pages
  // give 0/0, 0/1 and 1/0 as document and index.
  const wanted =
    pages ?? sources.flatMap((source, document) => source.pages.map((_, index) => ({ document, index })));
  // The paper size is the same for all pages, so it is added here and not in pageSpec.
  const pdf = await writePdf(wanted.map((page) => ({ ...pageSpec(sources, page), paper })));
  return format === "pdf" ? pdf : writeTiff(pdf, tiff);
}

function pageSpec(
  sources: ExportSource[],
  { document, index, size: units, rotation, redactions, rasterize, overlay }: ExportPage,
): PageSpec {
  const source = sources[document];
  const size = source?.pages[index];
  // Counts from 1 in the message, while the request counts from 0.
  if (!source || !size) throw new DocumentError(`Document ${document + 1} has no page ${index + 1}`);
  // Redactions may be measured in other units than the page. If the page is 612 wide and its units
  // say 1224, x is 0.5 and an llx of 200 becomes 100. Without a size, the extents are taken as
  // they are.
  const [x, y] = units ? [size.width / units.width, size.height / units.height] : [1, 1];
  const scaled = ({ llx, lly, urx, ury }: Extents) => ({
    llx: llx * x,
    lly: lly * y,
    urx: urx * x,
    ury: ury * y,
  });
  return {
    base: { source: source.path, index },
    rotation,
    rasterize,
    redactions: redactions?.map(({ color, ...extents }) => ({
      box: toPageBox(scaled(extents), size),
      color,
    })),
    drawings: overlay
      ? [{ kind: "image", bytes: Buffer.from(overlay), box: { left: 0, top: 0, ...size } }]
      : [],
  };
}

/**
 * Checks a single entry of the page list and fills in the defaults: the first document, no
 * rotation, no overlay. The index has no default, so an entry without one is refused.
 */
function readPage(given: unknown): ExportPage {
  const page = asFields(given, "A page at /pages");
  refuseUnknown(page, ["document", "index", "size", "rotation", "redactions", "rasterize", "overlay"]);
  const { overlay = "" } = page;
  if (typeof overlay !== "string") throw malformed("overlay must be SVG text");
  return {
    document: wholeNumber(page.document ?? 0, "document"),
    index: wholeNumber(page.index, "index"),
    size: page.size === undefined ? undefined : readSize(asFields(page.size, "size")),
    rotation: oneOf(page.rotation ?? 0, "rotation", [0, 90, 180, 270] as const),
    redactions: optionalList(page, "redactions").map((entry) =>
      readRedaction(asFields(entry, "A redaction")),
    ),
    rasterize: oneOf(page.rasterize ?? false, "rasterize", [true, false]),
    overlay,
  };
}

/**
 * Zero is refused because pageSpec divides by both numbers.
 */
function readSize({ width, height }: Fields): Size {
  if (typeof width === "number" && typeof height === "number" && width > 0 && height > 0)
    return { width, height };
  throw malformed("size needs a positive width and height");
}

function readRedaction({ llx, lly, urx, ury, color = "#000000" }: Fields): Extents & { color: string } {
  const extents = { llx, lly, urx, ury };
  // Number.isFinite doesn't convert, so a missing value or a number given as text is refused too.
  if (!Object.values(extents).every(Number.isFinite))
    throw malformed("A redaction needs the numbers llx, lly, urx and ury");
  if (typeof color !== "string" || !/^#[\da-f]{6}(?:[\da-f]{2})?$/i.test(color))
    throw malformed('color must read "#rrggbb"');
  return { ...(extents as Extents), color };
}

/**
 * Both bounds are included. Text is refused even if it reads as a number, so callers must convert
 * query parameters first.
 */
export function wholeNumber(value: unknown, name: string, least = 0, most = Number.MAX_SAFE_INTEGER): number {
  if (typeof value === "number" && Number.isInteger(value) && value >= least && value <= most) return value;
  throw malformed(
    `${name} must be a whole number from ${least}${most < Number.MAX_SAFE_INTEGER ? ` to ${most}` : ""}`,
  );
}

/**
 * Compares without conversion: a rotation of "90" is refused, 90 is accepted.
 */
function oneOf<T>(value: unknown, name: string, choices: readonly T[]): T {
  if (choices.includes(value as T)) return value as T;
  throw malformed(`${name} must be one of ${choices.join(", ")}`);
}
