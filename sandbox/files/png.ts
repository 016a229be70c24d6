/*
 * Writes an RGB raster as a PNG. Everything but the filling is built first, so that the filling
 * can take up exactly the bytes that remain; a size too small for that makes the allocation throw.
 */
import { crc32, deflateSync } from "node:zlib";
import type { Raster } from "./scene.ts";

const SIGNATURE = Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]);
const CHUNK_FRAME = 12;

/** Writes a PNG of exactly `size` bytes, padded with an ancillary chunk. */
export function pngFile({ width, height, pixels }: Raster, size: number): Buffer {
  // One extra byte starts each row. It stays 0, which means no filter.
  const lines = Buffer.alloc((width * 3 + 1) * height);
  for (let row = 0; row < height; row++)
    lines.set(pixels.subarray(row * width * 3, (row + 1) * width * 3), row * (width * 3 + 1) + 1);
  const header = Buffer.alloc(13);
  header.writeUInt32BE(width, 0);
  header.writeUInt32BE(height, 4);
  // Eight bits per channel, RGB. The three bytes left at 0 include no interlacing.
  header.set([8, 2], 8);
  const start = Buffer.concat([SIGNATURE, chunk("IHDR", header)]);
  const end = Buffer.concat([chunk("IDAT", deflateSync(lines)), chunk("IEND", Buffer.alloc(0))]);
  const filling = chunk("fiLl", Buffer.alloc(size - start.length - end.length - CHUNK_FRAME));
  return Buffer.concat([start, filling, end]);
}

function chunk(type: string, content: Buffer): Buffer {
  const named = Buffer.concat([Buffer.from(type), content]);
  const frame = Buffer.alloc(8);
  frame.writeUInt32BE(content.length, 0);
  // The checksum covers type and content, but not the length.
  frame.writeUInt32BE(crc32(named), 4);
  return Buffer.concat([frame.subarray(0, 4), named, frame.subarray(4)]);
}
