import { enumOf, JsonObject, type JsonTarget, withoutNulls } from "../base/json.ts";

export const ScanType = enumOf("Automatic", "Simplex", "Duplex", "Flatbed");
export type ScanType = keyof typeof ScanType;

export const Orientation = enumOf("Portrait", "Landscape");
export type Orientation = keyof typeof Orientation;

export const PageSize = enumOf(
  "A4",
  "A5",
  "A6",
  "B5_ISO",
  "B5_JIS",
  "B6_ISO",
  "B6_JIS",
  "Letter",
  "Legal",
  "Executive",
  "ScannersMaximum",
);
export type PageSize = keyof typeof PageSize;

export const ImageColorFormat = enumOf(
  "BlackAndWhite",
  "GrayscaleLossless",
  "GrayscaleLossy",
  "ColorLossless",
  "ColorLossy",
);
export type ImageColorFormat = keyof typeof ImageColorFormat;

/** Below 0, since a value above 0 is a percentage. */
export const Brightness = { Automatic: -1, Normal: -2 } as const;

export const Resolution = { Dpi100: 100, Dpi200: 200, Dpi300: 300, Dpi400: 400, Dpi600: 600 } as const;

/** The scan settings of one scanner. */
export class ScannerOptions extends JsonObject {
  scanType: ScanType = ScanType.Automatic;
  scanCustomTags = "";
  scanPageSize: PageSize = PageSize.Letter;
  scanDetectPageSize = true;
  /** In dots per inch. */
  scanResolution: number = Resolution.Dpi300;
  /** A member of `Brightness`, or a percentage. */
  scanBrightness: number = Brightness.Automatic;
  scanContrast = 0;
  scanOrientation: Orientation = Orientation.Portrait;
  imageColorFormat: ImageColorFormat = ImageColorFormat.BlackAndWhite;
  #origJson: unknown;

  constructor(json?: unknown, target?: JsonTarget) {
    super();
    if (json) this.fromJson(json, target);
  }

  /** The JSON that was read last. */
  get origJson(): unknown {
    return this.#origJson;
  }

  /** A key that is missing or null gives the default. */
  override fromJson(json: unknown, target?: JsonTarget): this {
    this.#origJson = json;
    return super.fromJson({ ...new ScannerOptions(), ...withoutNulls(json) }, target);
  }
}
