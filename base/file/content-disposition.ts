/** The file name in a Content-Disposition header; "" without one. Names beyond ASCII stand in `filename*`. */
export function fileNameFromHeader(header = ""): string {
  const encoded = /filename\*\s*=\s*UTF-8'[^']*'([^;\s]+)/i.exec(header)?.[1];
  const [, quoted, bare = ""] = /filename\s*=\s*(?:"((?:[^"\\]|\\.)*)"|([^;]*))/i.exec(header) ?? [];
  const plain = quoted?.replace(/\\(.)/g, "$1") ?? bare.trim();
  try {
    return encoded ? decodeURIComponent(encoded) : plain;
  } catch {
    return plain;
  }
}
