import { type JsonRecord, readList, readRecord } from "#base/json";
import { enumOf, JsonTarget } from "../base/json.ts";
import { type JsonStore, loadFrom, saveTo } from "../base/storage.ts";
import { CaptureFile } from "../wire/capture-file.ts";
import { Annotation } from "./annotation.ts";

export const FileType = enumOf("AutoDetect", "Png", "Jpg", "Tiff", "Bmp", "Gif", "Jp2", "Pdf");
export type FileType = keyof typeof FileType;

export const Compression = enumOf("None", "AutoDetect", "Group4", "JPEG", "LZW");
export type Compression = keyof typeof Compression;

/** One page image, with what the scanner knows about its sheet. */
export class ImageFile extends CaptureFile {
  imageId = "";
  annotations: Annotation[] = [];
  imageNumber: number | null = null;
  /** In bytes. */
  imageSize = 0;
  filterResults: unknown[] = [];
  colorFormat = { bitsPerSample: 1, photometric: 0, samplesPerPixel: 1 };
  fileType: FileType = FileType.AutoDetect;
  compression: Compression = Compression.None;
  /** In pixels. */
  height = 0;
  width = 0;
  /** In dots per inch; 0 when unknown. */
  xResolution = 0;
  yResolution = 0;
  barcodes: unknown[] = [];
  blankPage = false;
  endorserStrings: string[] = [];
  hardwareJobSeparator = false;
  pageSide = 0;
  sheetNumber = -1;
  streamId = -1;
  convertedToColor = false;
  #origJson: unknown;

  constructor(json?: unknown, target?: JsonTarget) {
    super();
    if (json) this.fromJson(json, target);
  }

  get key(): string {
    return "image";
  }

  /** The JSON that was read last. */
  get origJson(): unknown {
    return this.#origJson;
  }

  preferredDisplayFormat(): FileType {
    const { bitsPerSample, samplesPerPixel } = this.colorFormat;
    return bitsPerSample === 1 && samplesPerPixel === 1 ? FileType.Png : FileType.Jpg;
  }

  save(store: JsonStore): Promise<unknown> {
    return saveTo(store, this);
  }

  load(store: JsonStore): Promise<boolean> {
    return loadFrom(store, this);
  }

  override toJson(target?: JsonTarget): JsonRecord {
    const json = super.toJson(target);
    return target === JsonTarget.GlimraWeb
      ? { ...json, annotations: readList(json.annotations).filter(Boolean) }
      : json;
  }

  override fromJson(json: unknown, target?: JsonTarget): this {
    this.#origJson = json;
    const source = target === JsonTarget.GlimraWeb ? withCamelCaseKeys(json) : readRecord(json);
    const colorFormat = { ...this.colorFormat, ...withCamelCaseKeys(source.colorFormat) };
    super.fromJson({ ...source, colorFormat }, target);
    this.annotations = readList(source.annotations).map((entry) => new Annotation(entry, target));
    return this;
  }
}

/** The imaging service answers with keys such as "ImageID". */
function withCamelCaseKeys(json: unknown): JsonRecord {
  const camelCase = (key: string) => key.replace(/ID$/, "Id").replace(/^./, (first) => first.toLowerCase());
  return Object.fromEntries(Object.entries(readRecord(json)).map(([key, value]) => [camelCase(key), value]));
}
