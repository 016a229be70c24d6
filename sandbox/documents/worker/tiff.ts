const ENTRY_BYTES = 12;
const STRIP_OFFSETS = 273;
const [X_RESOLUTION, Y_RESOLUTION] = [282, 283];
const CLASSIC_TIFF = 42;

/** Bytes of one value, by field type. */
const TYPE_SIZES = [0, 1, 1, 2, 4, 8, 1, 1, 2, 4, 8, 4, 8];

/**
 * Chains little-endian TIFFs of one page each into one file. sharp writes several pages only at one common
 * size, and with all of them in memory.
 */
export function joinTiffs(files: Uint8Array[]): Buffer {
  // Offsets must be even.
  const padded = files.map((file) => Buffer.concat([file], file.length + (file.length % 2)));
  const joined = Buffer.concat(padded);
  let base = 0;
  let link = 4;
  const relocate = (position: number) => {
    const offset = joined.readUInt32LE(position) + base;
    joined.writeUInt32LE(offset, position);
    return offset;
  };
  for (const { length } of padded) {
    const directory = relocate(base + 4);
    joined.writeUInt32LE(directory, link);
    link = directory + 2 + joined.readUInt16LE(directory) * ENTRY_BYTES;
    for (let entry = directory + 2; entry < link; entry += ENTRY_BYTES) {
      const count = joined.readUInt32LE(entry + 4);
      const isInline = count * (TYPE_SIZES[joined.readUInt16LE(entry + 2)] ?? 0) <= 4;
      const values = isInline ? entry + 8 : relocate(entry + 8);
      if (joined.readUInt16LE(entry) !== STRIP_OFFSETS) continue;
      for (let strip = 0; strip < count; strip++) relocate(values + strip * 4);
    }
    base += length;
  }
  return joined;
}

/** Height by width of a pixel on each of the first pages. Faxes have oblong pixels, which sharp doesn't report. */
export function pixelAspects(bytes: Uint8Array, pageCount: number): number[] {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const isLittleEndian = bytes[0] === 0x49;
  const read = (position: number, size: 2 | 4) => {
    if (position + size > bytes.length) return 0;
    return size === 2 ? view.getUint16(position, isLittleEndian) : view.getUint32(position, isLittleEndian);
  };
  if (read(2, 2) !== CLASSIC_TIFF) return [];
  let link = 4;
  return Array.from({ length: pageCount }, () => {
    const directory = read(link, 4);
    link = directory + 2 + read(directory, 2) * ENTRY_BYTES;
    const fractions = new Map<number, number>();
    for (let entry = directory + 2; entry < link; entry += ENTRY_BYTES) {
      const values = read(entry + 8, 4);
      fractions.set(read(entry, 2), read(values, 4) / read(values + 4, 4));
    }
    const aspect = (fractions.get(X_RESOLUTION) ?? 0) / (fractions.get(Y_RESOLUTION) ?? 0);
    return aspect > 0 && Number.isFinite(aspect) ? aspect : 1;
  });
}
