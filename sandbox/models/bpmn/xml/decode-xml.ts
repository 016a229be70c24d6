import { XmlProblem } from "./xml-problem.ts";

/** Decodes a file by its byte order mark, its first bytes or its XML declaration. */
export function decodeXml(bytes: Uint8Array): string {
  const encoding = encodingOf(bytes);
  let decoder: InstanceType<typeof TextDecoder>;
  try {
    decoder = new TextDecoder(encoding, { fatal: true });
  } catch {
    throw new XmlProblem(`The encoding "${encoding}" is unknown. Save the file as UTF-8.`, 1, 1);
  }
  try {
    // Unless it decodes a stream, Node loses signs of Windows-1252, such as "€" and dashes.
    return decoder.decode(bytes, { stream: true }) + decoder.decode();
  } catch {
    const lines = textBeforeInvalidBytes(bytes, encoding).split(/\r\n?|\n/);
    throw new XmlProblem(
      `The file holds characters that aren't valid in its encoding, ${encoding}. Save it as UTF-8.`,
      lines.length,
      (lines.at(-1)?.length ?? 0) + 1,
    );
  }
}

/** Decodes byte by byte, because the decoder's error has no position. */
function textBeforeInvalidBytes(bytes: Uint8Array, encoding: string): string {
  const decoder = new TextDecoder(encoding, { fatal: true });
  let text = "";
  try {
    for (let index = 0; index < bytes.length; index++) {
      text += decoder.decode(bytes.subarray(index, index + 1), { stream: true });
    }
    return text;
  } catch {
    return text;
  }
}

function encodingOf(bytes: Uint8Array): string {
  const [first, second] = bytes;
  if ((first === 0xfe && second === 0xff) || (first === 0 && second === 0x3c)) return "utf-16be";
  if ((first === 0xff && second === 0xfe) || (first === 0x3c && second === 0)) return "utf-16le";
  const start = String.fromCharCode(...bytes.subarray(0, 200));
  const declared = /^(?:\u00ef\u00bb\u00bf)?<\?xml[^>]*?encoding\s*=\s*["']([^"']+)/.exec(start)?.[1];
  // A declaration that is readable as ASCII can't be in a UTF-16 file, whatever it declares.
  return declared && !/^utf-?16/i.test(declared) ? declared : "utf-8";
}
