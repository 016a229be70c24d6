/**
 * The text of a file that somebody has saved: in UTF-16 if it starts with that mark, else in UTF-8. What isn't valid UTF-8
 * is read in the character set that its media type or XML declaration names, or as Windows saves Western texts.
 */
export async function textOfFile(file: Blob): Promise<string> {
  const bytes = await file.arrayBuffer();
  const start = new TextDecoder("latin1").decode(bytes.slice(0, 200));
  if (start.startsWith("ÿþ")) return new TextDecoder("utf-16le").decode(bytes);
  if (start.startsWith("þÿ")) return new TextDecoder("utf-16be").decode(bytes);
  try {
    return new TextDecoder("utf-8", { fatal: true }).decode(bytes);
  } catch {
    const [, named] =
      /charset=["']?([^\s;"']+)/i.exec(file.type) ?? /^<\?xml[^>]+encoding=["']([^"']+)/.exec(start) ?? [];
    return decoderFor(named).decode(bytes);
  }
}

function decoderFor(characterSet = ""): TextDecoder {
  try {
    const decoder = new TextDecoder(characterSet);
    if (decoder.encoding !== "utf-8") return decoder;
  } catch {
    // The name is unknown.
  }
  return new TextDecoder("windows-1252");
}
