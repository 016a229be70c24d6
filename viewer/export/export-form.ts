import { cleanUpText } from "#base/intl";
import { type JsonRecord, readList, readRecord, readText } from "#base/json";
import {
  type Choice,
  type ExportFormItem,
  readComponents,
  selectLayoutEntry,
  type ViewerState,
} from "#viewer/store";
import type { BannerSettings } from "./banners.ts";

export type ExportFormat = "pdf" | "tiff";

/** The fields that offer a choice: the value that each sets, and its option list in the layout with the default for that. */
export const choiceFields = {
  PageOutput: { value: "pageOutput", list: "pageOutputOptions", options: "all current range" },
  PageSize: { value: "pageSize", list: "pageSizeOptions", options: "original a3 a4 a5 letter legal" },
  Orientation: {
    value: "orientation",
    list: "orientationOptions",
    options: "original portrait landscape outputsize",
  },
  IsoConformance: { value: "isoConformance", list: "isoOptions", options: "none" },
  Layers: { value: "layers", list: "layerOptions", options: "all visible none" },
  Compression: { value: "compression", list: "compressionOptions", options: "lzw jpg packbits ccitt" },
  ColorConversion: {
    value: "colorConversion",
    list: "colorConversionOptions",
    options: "original convertMonochrome convertGrayscale",
  },
  ColorDepth: { value: "colorDepth", list: "colorDepthOptions", options: "max24bpp max8bpp force1bpp" },
} as const;

export const defaultValues = {
  pageOutput: "all",
  /** Such as "1-3, 5". */
  pageRange: "",
  pageSize: "original",
  orientation: "original",
  isoConformance: "none",
  layers: "all",
  compression: "lzw",
  colorConversion: "original",
  colorDepth: "max24bpp",
  dpi: 200,
  includeMarkups: true,
  banners: {} as BannerSettings,
};

export type ExportValues = typeof defaultValues;

const defaultFields = {
  pdf: ["PageOutput", "Orientation", "IncludeMarkups", "Banners"],
  tiff: ["PageOutput", "Orientation", "ColorConversion", "Resolution", "IncludeMarkups", "Banners"],
};

/** A dialog whose name speaks of TIFF exports that; any other exports PDF. */
export const formatOf = (dialog: string): ExportFormat => (/tif/i.test(dialog) ? "tiff" : "pdf");

/** The names of the layout's export dialogs. */
export const selectExportFormats = (state: ViewerState): string[] =>
  readList(selectLayoutEntry(state, "exportDialogs")).map(readText).filter(Boolean);

/** A form without fields has the default ones. */
export function readFields(form: unknown, dialog: string): ExportFormItem[] {
  const fields = readComponents(readRecord(form).fields);
  return fields.length > 0 ? fields : defaultFields[formatOf(dialog)].map((component) => ({ component }));
}

/** Later records win. A value of the wrong type doesn't count. */
export function readValues(...records: unknown[]): ExportValues {
  const given: JsonRecord = Object.assign({}, ...records.map(readRecord));
  const values = Object.entries(defaultValues).map(([name, fallback]) => [
    name,
    given[name] !== null && typeof given[name] === typeof fallback ? given[name] : fallback,
  ]);
  return Object.fromEntries(values);
}

/** A list of `{ value, label }` or of plain values. */
export function readChoices(list: unknown): Choice[] {
  return readList(list).map((entry) => {
    const { value = entry, label } = readRecord(entry);
    return { value: readText(value), label: readText(label) || undefined };
  });
}

/** The page indexes of a text such as "1-3, 5", or undefined if it isn't one or names a page that doesn't exist. */
export function parsePageRange(text: string, pageCount: number): number[] | undefined {
  const indexes = new Set<number>();
  for (const part of cleanUpText(text).split(/[,、]/)) {
    const [, from = "0", to = from] = /^\s*(\d+)\s*(?:[-–]\s*(\d+)\s*)?$/.exec(part) ?? [];
    const [first, last] = [Number(from), Number(to)];
    if (first < 1 || last < first || last > pageCount) return undefined;
    for (let page = first; page <= last; page++) indexes.add(page - 1);
  }
  return [...indexes];
}
