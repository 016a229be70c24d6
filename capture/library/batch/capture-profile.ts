import { enumOf, type JsonTarget } from "../base/json.ts";
import { type JsonStore, loadFrom, saveTo } from "../base/storage.ts";
import type { Env } from "../wire/names.ts";
import { Compression } from "./image-file.ts";
import { type ImageColorFormat, Orientation, PageSize, ScannerOptions, ScanType } from "./scanner-options.ts";

export const DocumentBreakKind = enumOf("None", "EveryPage", "BlankPage", "BarcodePage", "PatchCodePage");
export const ImportedImageFormat = enumOf("Keep", "Convert");

/** The image processing that the imaging service does with a scan or an import. */
export interface ImageAttribute {
  /** `types` is a comma-separated list. */
  barcode?: { types: string; options: number };
  blankPage?: { tolerance: number };
  convertTo?: "Binary" | "Grayscale";
  compression: Compression;
}

const barcodeOptions = 65;

const conversions: Record<ImageColorFormat, ImageAttribute> = {
  BlackAndWhite: { convertTo: "Binary", compression: Compression.Group4 },
  GrayscaleLossless: { convertTo: "Grayscale", compression: Compression.LZW },
  GrayscaleLossy: { convertTo: "Grayscale", compression: Compression.JPEG },
  ColorLossless: { compression: Compression.LZW },
  ColorLossy: { compression: Compression.JPEG },
};

/** Converts a setting to its text and back. Whatever is unknown becomes `fallback`. */
function settingTexts<Setting extends string>(texts: Record<Setting, string>, fallback: NoInfer<Setting>) {
  return {
    toText: (setting: Setting) => texts[setting] ?? texts[fallback],
    fromText: (text: string) =>
      (Object.keys(texts) as Setting[]).find((key) => texts[key] === text) ?? fallback,
  };
}

const scanTypes = settingTexts(
  { ...ScanType, Simplex: "FeederSimplex", Duplex: "FeederDuplex" },
  "Automatic",
);
const orientations = settingTexts(Orientation, "Portrait");
const pageSizes = settingTexts(
  { ...PageSize, B5_ISO: "B5 (ISO)", B5_JIS: "B5 (JIS)", B6_ISO: "B6 (ISO)", B6_JIS: "B6 (JIS)" },
  "ScannersMaximum",
);

/** The settings for one kind of capture: its scan settings, and how batches are separated, named and exported. */
export class CaptureProfile extends ScannerOptions {
  static readonly scanTypeToString = scanTypes.toText;
  static readonly scanTypeFromString = scanTypes.fromText;
  static readonly orientationToString = orientations.toText;
  static readonly orientationFromString = orientations.fromText;
  static readonly pageSizeToString = pageSizes.toText;
  static readonly pageSizeFromString = pageSizes.fromText;

  static _combineAndSort(a: readonly number[], b: readonly number[]): number[] {
    return [...a, ...b].sort((first, second) => first - second);
  }

  env: Env | undefined;
  batchNamePattern = "";
  batchCaptureFlow = "";
  exportType: unknown;
  exportProfile = "";
  pdfGeneration: unknown;
  compressPdf = false;
  ftpConnection = "";
  autoFormatExcludeImages = false;
  vornelServerConnection = "";
  recognitionProject = "";
  autoLearningMode: unknown;
  country = "";
  /** The image processing of new pages. With one, a PDF is no longer the document that comes out. */
  onNewPageIP = "";
  /** The types that may be captured. A "*" stands for the rest of a name. */
  docTypes: string[] = ["*"];
  detectBarcodes = false;
  barcodeList: number[] = [];
  patchcodeList: number[] = [];
  docBreakKind: keyof typeof DocumentBreakKind = DocumentBreakKind.None;
  breakBarcodeList: number[] = [];
  breakPatchcodeList: number[] = [];
  docDropBlankPages = false;
  docBlankPageTolerance = 0;
  docDropPatchCodePages = false;
  importedImageFormat: keyof typeof ImportedImageFormat = ImportedImageFormat.Keep;

  constructor(json?: unknown, target?: JsonTarget) {
    super();
    if (json) this.fromJson(json, target);
  }

  get key(): string {
    return "captureprofile";
  }

  get scannerOptions(): ScannerOptions {
    return new ScannerOptions(this.toJson());
  }

  save(store: JsonStore): Promise<unknown> {
    return saveTo(store, this);
  }

  load(store: JsonStore): Promise<boolean> {
    return loadFrom(store, this);
  }

  isDocTypeAllowed(typeName: string | undefined): boolean {
    const name = typeName?.toUpperCase();
    if (!name) return false;
    return this.docTypes.some((pattern) => {
      const [start = "", ...rest] = pattern.toUpperCase().split("*");
      return rest.length ? name.startsWith(start) : name === start;
    });
  }

  createImageAttribute(): ImageAttribute {
    const types = this._getBarcodeListForScan();
    const findsBlankPages = this.docBreakKind === DocumentBreakKind.BlankPage || this.docDropBlankPages;
    return {
      compression: Compression.AutoDetect,
      ...(types && { barcode: { types, options: barcodeOptions } }),
      ...(findsBlankPages && { blankPage: { tolerance: this.docBlankPageTolerance } }),
      ...(this.importedImageFormat === ImportedImageFormat.Convert ? conversions[this.imageColorFormat] : {}),
    };
  }

  _getBarcodeListForScan(): string {
    const types = [
      this.detectBarcodes ? this.barcodeList : [],
      this.detectBarcodes || this.docDropPatchCodePages ? this.patchcodeList : [],
      this.docBreakKind === DocumentBreakKind.BarcodePage ? this.breakBarcodeList : [],
      this.docBreakKind === DocumentBreakKind.PatchCodePage ? this.breakPatchcodeList : [],
    ];
    return [...new Set(types.flat())].join(",");
  }
}
