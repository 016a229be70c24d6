/*
 * Finds a page's barcodes by rendering it to pixels, scanning these with ZXing, and scaling the
 * corners found back to points.
 */
import { prepareZXingModule, readBarcodes as scan } from "zxing-wasm/reader";
import { type Barcode, boxAround, POINTS_PER_INCH, scaleBox } from "../model.ts";
import { type Page, readWasm } from "./page.ts";
import { rasterOf } from "./render.ts";

const MIN_DPI = 200;

// Given the binary here, the library doesn't fetch it by itself.
prepareZXingModule({ overrides: { wasmBinary: await readWasm("zxing-wasm/reader/zxing_reader.wasm") } });

export async function readBarcodes(page: Page): Promise<Barcode[]> {
  // A page without `dpi` counts as 0, so it gets 200. Boxes use the returned `dpi`: at 200, pixel
  // 400 lies at 400 * 72 / 200 = 144 points.
  const { data, width, height, dpi } = await rasterOf(page, { dpi: Math.max(MIN_DPI, page.dpi ?? 0) });
  const image = { data: new Uint8ClampedArray(data), width, height, colorSpace: "srgb" as const };
  return (await scan(image, { tryHarder: true }))
    .filter(({ isValid }) => isValid)
    .map(({ text, format, orientation, position: { topLeft, topRight, bottomLeft, bottomRight } }) => ({
      text,
      format,
      orientation,
      box: scaleBox(boxAround([topLeft, topRight, bottomLeft, bottomRight]), POINTS_PER_INCH / dpi),
    }));
}
