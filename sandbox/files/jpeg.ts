/*
 * Turns an RGB raster into a baseline JPEG and pads it to a requested byte count. The compressed
 * picture is built first, because its length decides how many bytes of comments go between the
 * file header and the tables. Pixels pass in blocks of 8 by 8 through color conversion, cosine
 * transform, quantization and run-length coding into one shared bit stream. Each color component
 * carries its last average over to the next block, so blocks must be coded in scan order.
 */
import type { Raster } from "./scene.ts";

/** A single quantization step keeps the tables short, at the cost of a larger file. */
const STEP = 12;
const LARGEST_SEGMENT = 65_533;
const END_OF_BLOCK = 0;
const SIXTEEN_ZEROS = 0xf0;

/** The zigzag order of a block's coefficients. */
const ZIGZAG = Array.from({ length: 64 }, (_, index) => index).sort((a, b) => {
  // Row plus column. Odd diagonals run downwards and even ones upwards, which gives 0, 1, 8, 16,
  // 9, 2 and so on.
  const [diagonalA, diagonalB] = [(a >> 3) + (a & 7), (b >> 3) + (b & 7)];
  return diagonalA - diagonalB || (diagonalA % 2 ? a - b : b - a);
});

/**
 * Row: frequency, column: place. The factors make the transform orthonormal, so a flat block of
 * 100 gets a first coefficient of 800, which is stored as 67 after division by 12.
 */
const COSINES = Float64Array.from({ length: 64 }, (_, index) => {
  const [frequency, place] = [index >> 3, index & 7];
  return Math.cos(((2 * place + 1) * frequency * Math.PI) / 16) * (frequency ? 0.5 : Math.SQRT1_2 / 2);
});

/** Writes a baseline JPEG of exactly `size` bytes, padded with comment segments. */
export function jpegFile(raster: Raster, size: number): Buffer {
  const { width, height } = raster;
  const picture = Buffer.concat([
    segment(0xdb, [0, ...Array(64).fill(STEP)]),
    segment(0xc0, [
      8,
      height >> 8,
      height & 255,
      width >> 8,
      width & 255,
      3,
      1,
      0x11,
      0,
      2,
      0x11,
      0,
      3,
      0x11,
      0,
    ]),
    huffmanTable(0x00, 12),
    huffmanTable(0x10, 255),
    segment(0xda, [3, 1, 0, 2, 0, 3, 0, 0, 63, 0]),
    encode(raster),
    Buffer.from([0xff, 0xd9]),
  ]);
  // The padding needs this length too, so the header is built before the comments are.
  const start = Buffer.concat([
    Buffer.from([0xff, 0xd8]),
    segment(0xe0, [0x4a, 0x46, 0x49, 0x46, 0, 1, 1, 0, 0, 1, 0, 1, 0, 0]),
  ]);
  return Buffer.concat([start, comments(size - start.length - picture.length), picture]);
}

/**
 * The length field counts its own two bytes but not the marker: 65 bytes of content give 67.
 */
function segment(marker: number, content: ArrayLike<number>): Buffer {
  const length = content.length + 2;
  return Buffer.concat([
    Buffer.from([0xff, marker, length >> 8, length & 255]),
    Buffer.from(content as number[]),
  ]);
}

function comments(size: number): Buffer {
  const parts: Buffer[] = [];
  for (let left = size; left > 0; ) {
    // Sizes here include the marker and the length field. A split leaves at least nine bytes,
    // enough for another segment: 65,542 becomes 65,533 and 9.
    const whole = left > LARGEST_SEGMENT + 8 ? LARGEST_SEGMENT : left;
    parts.push(segment(0xfe, new Uint8Array(whole - 4)));
    left -= whole;
  }
  return Buffer.concat(parts);
}

/** Gives each symbol a code of eight bits, the symbol itself. */
function huffmanTable(id: number, count: number): Buffer {
  const symbols = Array.from({ length: count }, (_, symbol) => symbol);
  // The 16 counts are for code lengths from 1 to 16, and only the eighth is set. Codes are
  // assigned in ascending order from 0, so each equals its symbol. The code of eight ones is
  // reserved, hence at most 255 symbols.
  return segment(0xc4, [id, 0, 0, 0, 0, 0, 0, 0, count, 0, 0, 0, 0, 0, 0, 0, 0, ...symbols]);
}

function encode({ width, height, pixels }: Raster): Buffer {
  const bits = new BitWriter();
  const previous = [0, 0, 0];
  const planes = [new Float64Array(64), new Float64Array(64), new Float64Array(64)] as const;
  for (let top = 0; top < height; top += 8) {
    for (let left = 0; left < width; left += 8) {
      for (let at = 0; at < 64; at++) {
        // Blocks that reach over the edge repeat the last row and column.
        const row = Math.min(height - 1, top + (at >> 3));
        const pixel = (row * width + Math.min(width - 1, left + (at & 7))) * 3;
        const red = pixels[pixel] as number;
        const green = pixels[pixel + 1] as number;
        const blue = pixels[pixel + 2] as number;
        planes[0][at] = 0.299 * red + 0.587 * green + 0.114 * blue - 128;
        planes[1][at] = -0.1687 * red - 0.3313 * green + 0.5 * blue;
        planes[2][at] = 0.5 * red - 0.4187 * green - 0.0813 * blue;
      }
      planes.forEach((plane, component) => {
        previous[component] = writeBlock(bits, transform(plane), previous[component] as number);
      });
    }
  }
  return bits.end();
}

/** The block's quantized DCT coefficients. */
function transform(block: Float64Array): Int32Array {
  // Rows first, then columns: the two passes equal the full two-dimensional sum with far fewer
  // multiplications.
  const rows = new Float64Array(64);
  const result = new Int32Array(64);
  for (let row = 0; row < 8; row++) {
    for (let frequency = 0; frequency < 8; frequency++) {
      let sum = 0;
      for (let at = 0; at < 8; at++)
        sum += (block[row * 8 + at] as number) * (COSINES[frequency * 8 + at] as number);
      rows[row * 8 + frequency] = sum;
    }
  }
  for (let column = 0; column < 8; column++) {
    for (let frequency = 0; frequency < 8; frequency++) {
      let sum = 0;
      for (let at = 0; at < 8; at++)
        sum += (rows[at * 8 + column] as number) * (COSINES[frequency * 8 + at] as number);
      result[frequency * 8 + column] = Math.round(sum / STEP);
    }
  }
  return result;
}

function writeBlock(bits: BitWriter, frequencies: Int32Array, previous: number): number {
  const average = frequencies[0] as number;
  writeValue(bits, 0, average - previous);
  let zeros = 0;
  for (const index of ZIGZAG) {
    // The average is already written, as a difference from the block before.
    if (!index) continue;
    const value = frequencies[index] as number;
    if (!value) {
      zeros++;
      continue;
    }
    // A run is written only once a nonzero value follows: 35 zeros become two of these symbols and
    // a remaining run of 3. Zeros at the end need just the end-of-block symbol.
    for (; zeros > 15; zeros -= 16) bits.write(SIXTEEN_ZEROS, 8);
    writeValue(bits, zeros, value);
    zeros = 0;
  }
  if (zeros) bits.write(END_OF_BLOCK, 8);
  return average;
}

function writeValue(bits: BitWriter, zeros: number, value: number): void {
  const length = value ? 32 - Math.clz32(Math.abs(value)) : 0;
  bits.write((zeros << 4) | length, 8);
  // Negative values are shifted into the lower half of the range: 5 is 101, and -5 becomes 2,
  // written as 010. Zero has no bits at all.
  bits.write(value < 0 ? value + 2 ** length - 1 : value, length);
}

class BitWriter {
  readonly #bytes: number[] = [];
  #pending = 0;
  #count = 0;

  write(value: number, length: number): void {
    for (let bit = length - 1; bit >= 0; bit--) {
      this.#pending = (this.#pending << 1) | ((value >> bit) & 1);
      if (++this.#count < 8) continue;
      this.#bytes.push(this.#pending);
      // A zero after 0xff keeps decoders from taking the data for a marker.
      if (this.#pending === 0xff) this.#bytes.push(0);
      this.#pending = 0;
      this.#count = 0;
    }
  }

  end(): Buffer {
    // The last byte is filled up with ones. The count returns to 0 at a full byte, which ends the
    // loop.
    while (this.#count) this.write(1, 1);
    return Buffer.from(this.#bytes);
  }
}
