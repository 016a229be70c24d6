/** The values of a barcode-reading result item. They are flat, with keys such as "Barcode0_Text". */
import { type JsonRecord, readRecord } from "#base/json";
import type { JsonTarget } from "../base/json.ts";
import { entity } from "./entity.ts";

export class BarcodeResult extends entity(() => ({
  confidence: 0,
  height: 0,
  /** The number 0 when the service gave no text. */
  text: 0 as string | 0,
  type: "",
  width: 0,
  xCoordinate: 0,
  yCoordinate: 0,
  orientation: 0,
})) {}

const keySuffixes = {
  confidence: "Conf",
  height: "Height",
  text: "Text",
  type: "Type",
  width: "Width",
  xCoordinate: "X",
  yCoordinate: "Y",
  orientation: "Orientation",
};

/** Each field of the barcode at `index`, with its key. */
const keysOf = (index: number) =>
  Object.entries(keySuffixes).map(
    ([field, suffix]) => [field as keyof typeof keySuffixes, `Barcode${index}_${suffix}`] as const,
  );

export class BarcodeResults extends entity(() => ({ barcodeCount: 0, barcodes: [] as BarcodeResult[] })) {
  override toJson(_target?: JsonTarget): JsonRecord {
    const entries = this.barcodes.flatMap((barcode, index) =>
      keysOf(index).map(([field, key]) => [key, barcode[field]]),
    );
    return { Barcodes_Count: this.barcodeCount, ...Object.fromEntries(entries) };
  }

  override fromJson(json: unknown, _target?: JsonTarget): this {
    const source = readRecord(json);
    const fieldsAt = (index: number) =>
      keysOf(index).map(([field, key]) => [field, source[key] ?? undefined]);
    this.barcodeCount = Number(source.Barcodes_Count) || 0;
    this.barcodes = Array.from(
      { length: this.barcodeCount },
      (_, index) => new BarcodeResult(Object.fromEntries(fieldsAt(index))),
    );
    return this;
  }
}
