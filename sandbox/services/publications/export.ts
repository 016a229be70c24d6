import {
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
  tiff: { dpi: number; color: ColorMode };
}

interface ExportPage {
  document: number;
  index: number;
  rotation?: Rotation;
  redactions?: (Extents & { color?: string })[];
  overlay?: string;
}

interface ExportSource {
  path: string;
  pages: Size[];
}

const FORMATS = new Map<unknown, ExportRequest["format"]>([
  ["pdfExport", "pdf"],
  ["tiffExport", "tif"],
]);

/** Undefined for a publication that is no export. Reading is strict: a misspelled redaction must not pass as none. */
export function readExportRequest(publication: Publication): ExportRequest | undefined {
  const format = FORMATS.get(publication.tags[0]?.cantrixView);
  if (!format) return undefined;
  const pages = settingAt(publication, "/pages");
  const tiff = asFields(settingAt(publication, "/tiff") ?? {}, "/tiff");
  return {
    format,
    pages: pages === undefined ? undefined : optionalList({ pages }, "pages").map(readPage),
    tiff: {
      dpi: wholeNumber(tiff.dpi ?? 200, "dpi", 36, 600),
      color: oneOf(tiff.color ?? "color", "color", ["color", "gray", "bitonal"] as const),
    },
  };
}

export async function exportDocuments(
  sources: ExportSource[],
  { format, pages, tiff }: ExportRequest,
): Promise<Buffer> {
  const wanted =
    pages ?? sources.flatMap((source, document) => source.pages.map((_, index) => ({ document, index })));
  const pdf = await writePdf(wanted.map((page) => pageSpec(sources, page)));
  return format === "pdf" ? pdf : writeTiff(pdf, tiff);
}

function pageSpec(
  sources: ExportSource[],
  { document, index, rotation, redactions, overlay }: ExportPage,
): PageSpec {
  const source = sources[document];
  const size = source?.pages[index];
  if (!source || !size) throw new DocumentError(`Document ${document + 1} has no page ${index + 1}`);
  return {
    base: { source: source.path, index },
    rotation,
    redactions: redactions?.map(({ color, ...extents }) => ({ box: toPageBox(extents, size), color })),
    drawings: overlay
      ? [{ kind: "image", bytes: Buffer.from(overlay), box: { left: 0, top: 0, ...size } }]
      : [],
  };
}

function readPage(given: unknown): ExportPage {
  const page = asFields(given, "A page at /pages");
  refuseUnknown(page, ["document", "index", "rotation", "redactions", "overlay"]);
  const { overlay = "" } = page;
  if (typeof overlay !== "string") throw malformed("overlay must be SVG text");
  return {
    document: wholeNumber(page.document ?? 0, "document"),
    index: wholeNumber(page.index, "index"),
    rotation: oneOf(page.rotation ?? 0, "rotation", [0, 90, 180, 270] as const),
    redactions: optionalList(page, "redactions").map((entry) =>
      readRedaction(asFields(entry, "A redaction")),
    ),
    overlay,
  };
}

function readRedaction({ llx, lly, urx, ury, color = "#000000" }: Fields): Extents & { color: string } {
  const extents = { llx, lly, urx, ury };
  if (!Object.values(extents).every(Number.isFinite))
    throw malformed("A redaction needs the numbers llx, lly, urx and ury");
  if (typeof color !== "string" || !/^#[\da-f]{6}(?:[\da-f]{2})?$/i.test(color))
    throw malformed('color must read "#rrggbb"');
  return { ...(extents as Extents), color };
}

export function wholeNumber(value: unknown, name: string, least = 0, most = Number.MAX_SAFE_INTEGER): number {
  if (typeof value === "number" && Number.isInteger(value) && value >= least && value <= most) return value;
  throw malformed(
    `${name} must be a whole number from ${least}${most < Number.MAX_SAFE_INTEGER ? ` to ${most}` : ""}`,
  );
}

function oneOf<T>(value: unknown, name: string, choices: readonly T[]): T {
  if (choices.includes(value as T)) return value as T;
  throw malformed(`${name} must be one of ${choices.join(", ")}`);
}
