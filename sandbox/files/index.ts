import { docxFile, xlsxFile } from "./office.ts";
import { pdfFile } from "./pdf.ts";
import type { Sample } from "./sample.ts";
import { csvFile, jsonFile, textFile } from "./texts.ts";

export type { Invoice } from "./invoice.ts";
export { wordFile } from "./office.ts";
export type { Topic } from "./prose.ts";
export { randomFrom, type Sample } from "./sample.ts";
export { damagePhoto } from "./scene.ts";

/** The content storage makes the pictures: scans of a PDF, and photos. */
type WrittenFormat = Exclude<Sample["format"], "tif" | "jpg" | "png">;

const makers: Record<WrittenFormat, (sample: Sample) => Buffer> = {
  pdf: pdfFile,
  txt: textFile,
  json: jsonFile,
  csv: csvFile,
  docx: docxFile,
  xlsx: xlsxFile,
};

/** Makes the bytes of a sample file, which any program for its format opens. */
export function sampleContent(sample: Sample & { format: WrittenFormat }): Buffer {
  return makers[sample.format](sample);
}
