/** Bytes that are read and decoded at one go. */
export const pieceSize = 1_000_000;

/** The text of an answer piece by piece, in the character set that its content type names, else in UTF-8. */
export async function* textPieces(body: Blob, contentType: string): AsyncGenerator<string> {
  const decoder = decoderFor(/charset=["']?([^\s;"']+)/i.exec(contentType)?.[1]);
  for (let start = 0; start < body.size; start += pieceSize) {
    const end = start + pieceSize;
    const bytes = await body.slice(start, end).arrayBuffer();
    yield decoder.decode(bytes, { stream: end < body.size });
  }
}

function decoderFor(characterSet = "utf-8"): TextDecoder {
  try {
    return new TextDecoder(characterSet);
  } catch {
    return new TextDecoder();
  }
}
