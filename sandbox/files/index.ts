import { jpegFile } from "./jpeg.ts";
import { docxFile, xlsxFile } from "./office.ts";
import { pdfFile } from "./pdf.ts";
import { pngFile } from "./png.ts";
import type { Sample } from "./sample.ts";
import { tiffFile } from "./scan.ts";
import { damageScene } from "./scene.ts";
import { csvFile, jsonFile, textFile } from "./texts.ts";

export type { Topic } from "./prose.ts";
export { randomFrom, type Sample } from "./sample.ts";

const makers: Record<Sample["format"], (sample: Sample) => Buffer> = {
  pdf: pdfFile,
  jpg: ({ variant, size }) => jpegFile(damageScene(variant), size),
  png: ({ variant, size }) => pngFile(damageScene(variant), size),
  tif: tiffFile,
  txt: textFile,
  json: jsonFile,
  csv: csvFile,
  docx: docxFile,
  xlsx: xlsxFile,
};

/** Makes the bytes of a sample file, which any program for its format opens. */
export function sampleContent(sample: Sample): Buffer {
  return makers[sample.format](sample);
}
