import type { Sample } from "./sample.ts";

const [WIDTH, HEIGHT] = [1240, 1754];
const PAPER = 246;
const INK = 40;

/** A 5 × 7 bitmap font from space to Z: five columns a glyph, the lowest bit on top. */
const LETTERS = Buffer.from(
  "000000000000005f00000007000700147f147f14242a7f2a12231308646236495620500008070300001c2241000041221c002a1c7f1c2a08083e080800807030000808080808000060600020100804023e5149453e00427f400072494949462141494d331814127f1027454545393c4a49493141211109073649494936464949291e0000140000004034000000081422411414141414004122140802015909063e415d594e7c1211127c7f494949363e414141227f4141413e7f494949417f090909013e414151737f0808087f00417f41002040413f017f081422417f404040407f021c027f7f0408107f3e4141413e7f090909063e4151215e7f09192946264949493203017f01033f4040403f1f2040201f3f4038403f631408146303047804036159494d43",
  "hex",
);

const TAGS = { short: 3, long: 4 };

/** A scanned form as an uncompressed grayscale TIFF, padded after the image data. */
export function tiffFile({ title, facts, size }: Sample): Buffer {
  const pixels = Buffer.alloc(WIDTH * HEIGHT, PAPER);
  write(pixels, title, 90, 110, 6);
  let y = 240;
  for (const [name, value] of Object.entries(facts)) {
    pixels.fill(190, (y + 44) * WIDTH + 90, (y + 44) * WIDTH + WIDTH - 90);
    write(pixels, name, 90, y, 3);
    write(pixels, value, 560, y, 4);
    y += 84;
  }
  const entries = [
    [256, TAGS.short, WIDTH],
    [257, TAGS.short, HEIGHT],
    [258, TAGS.short, 8],
    [259, TAGS.short, 1],
    [262, TAGS.short, 1],
    [273, TAGS.long, 256],
    [277, TAGS.short, 1],
    [278, TAGS.short, HEIGHT],
    [279, TAGS.long, pixels.length],
  ] as const;
  const head = Buffer.alloc(256);
  head.write("II*\0\x08");
  head.writeUInt16LE(entries.length, 8);
  entries.forEach(([tag, type, value], index) => {
    const at = 10 + index * 12;
    head.writeUInt16LE(tag, at);
    head.writeUInt16LE(type, at + 2);
    head.writeUInt32LE(1, at + 4);
    head.writeUInt32LE(value, at + 8);
  });
  return Buffer.concat([head, pixels, Buffer.alloc(size - head.length - pixels.length)]);
}

function write(pixels: Buffer, text: string, left: number, top: number, scale: number): void {
  const letters = text.normalize("NFD").replace(/\p{M}/gu, "").toUpperCase();
  for (const [index, letter] of [...letters].entries()) {
    const columns = LETTERS.subarray((letter.charCodeAt(0) - 32) * 5, (letter.charCodeAt(0) - 31) * 5);
    columns.forEach((dots, column) => {
      for (let row = 0; row < 8; row++) {
        if (!((dots >> row) & 1)) continue;
        const x = left + (index * 6 + column) * scale;
        for (let line = 0; line < scale; line++) {
          const at = (top + row * scale + line) * WIDTH + x;
          pixels.fill(INK, at, at + scale);
        }
      }
    });
  }
}
