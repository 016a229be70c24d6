import { jpegFile } from "./jpeg.ts";
import { docxFile, xlsxFile } from "./office.ts";
import { pdfFile } from "./pdf.ts";
import { pngFile } from "./png.ts";
import type { Sample } from "./sample.ts";
import { damageScene } from "./scene.ts";
import { csvFile, jsonFile, textFile } from "./texts.ts";

export type { Invoice } from "./invoice.ts";
export { wordFile } from "./office.ts";
export type { Topic } from "./prose.ts";
export { randomFrom, type Sample } from "./sample.ts";

/** Scans are rendered from a PDF, which is the content storage's job. */
type WrittenFormat = Exclude<Sample["format"], "tif">;

const makers: Record<WrittenFormat, (sample: Sample) => Buffer> = {
  pdf: pdfFile,
  jpg: ({ variant, size }) => jpegFile(damageScene(variant), size),
  png: ({ variant, size }) => pngFile(damageScene(variant), size),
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
