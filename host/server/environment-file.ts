import { readFileSync } from "node:fs";
import { parse } from "dotenv";

export interface EnvironmentFile {
  values: Record<string, string>;
  /** What couldn't be used, in words for the developer. */
  problems: string[];
}

/** Reads a .env file. A missing file counts as empty. */
export function readEnvironmentFile(path: string): EnvironmentFile {
  let text: string;
  try {
    text = decode(readFileSync(path));
  } catch (error) {
    const { code, message } = error as NodeJS.ErrnoException;
    return { values: {}, problems: code === "ENOENT" ? [] : [`${path} can't be read: ${message}`] };
  }
  return {
    values: parse(text),
    problems: unreadableLines(text).map(
      (line) => `${path}, line ${line}: not of the form NAME=value, so it was ignored.`,
    ),
  };
}

/** Windows shells and editors write UTF-16, or UTF-8 with a byte-order mark. The decoder drops the mark. */
function decode(bytes: Buffer): string {
  // Names are ASCII, so UTF-16 without a mark has a zero in its first two bytes.
  const [first, second] = bytes;
  if (first === 0xff || second === 0) return new TextDecoder("utf-16le").decode(bytes);
  return new TextDecoder(first === 0xfe || first === 0 ? "utf-16be" : "utf-8").decode(bytes);
}

function unreadableLines(text: string): number[] {
  // A quoted value may span lines. Moving its line breaks behind it lets each line be checked alone.
  const flat = text.replace(
    /(=[ \t]*)(["'`])((?:\\.|(?!\2)[^\\])*)\2/g,
    (_, equals: string, quote: string, value: string) => equals + quote + quote + value.replace(/[^\n]/g, ""),
  );
  const readable = /^\s*(#.*)?$|^\s*(export\s+)?[\w.-]+\s*(=|:\s)/;
  return flat.split(/\r?\n/).flatMap((line, index) => (readable.test(line) ? [] : [index + 1]));
}
