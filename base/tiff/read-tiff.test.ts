/*
 * Has sharp encode a small two-tone page as TIFF and checks the pixels that `readTiff` decodes, or
 * that it refuses the file.
 */
import sharp, { type TiffOptions } from "sharp";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { readTiff } from "./read-tiff.ts";

beforeEach(() => {
  vi.stubGlobal(
    "ImageData",
    class {
      constructor(readonly data: Uint8ClampedArray) {}
    },
  );
});
afterEach(() => vi.unstubAllGlobals());

/** Writes a gray page that is black in its left half and white in its right, and reads it. */
async function decode(options: TiffOptions, colorSpace = "b-w") {
  // The remainder is the column of the 16 by 16 page, so columns 0 to 7 are black.
  const levels = Uint8Array.from({ length: 256 }, (_, position) => (position % 16 < 8 ? 0 : 255));
  const image = sharp(levels, { raw: { width: 16, height: 16, channels: 1 } }).toColourspace(colorSpace);
  const [page] = readTiff(new Uint8Array(await image.tiff(options).toBuffer()).buffer);
  return page?.decode().data ?? [];
}

test.each<TiffOptions>([{ compression: "jpeg" }, { compression: "none", bitdepth: 4 }])(
  "reads gray pages: %o",
  async (options) => {
    const pixels = await decode(options);
    // Each pixel takes four bytes, and the first row is enough. Rounding absorbs JPEG losses: a
    // level of 250 still counts as 1.
    const reds = Array.from({ length: 16 }, (_, x) => Math.round((pixels[x * 4] ?? 0) / 255));
    expect(reds.join("")).toBe("0000000011111111");
  },
);

test("refuses an encoding that it would show wrong", async () => {
  await expect(decode({ compression: "webp" }, "srgb")).rejects.toThrow("not supported");
});
