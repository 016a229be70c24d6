const ENTRY_BYTES = 12;
const STRIP_OFFSETS = 273;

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
