import { readFileSync } from "node:fs";
import { parse } from "dotenv";

export interface EnvironmentFile {
  values: Record<string, string>;
  /** What couldn't be used, in words for the developer. */
  problems: string[];
}

/** Reads a .env file. A missing one is as good as an empty one. */
export function readEnvironmentFile(path: string): EnvironmentFile {
  let text: string;
  try {
    text = readFileSync(path, "utf8");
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

function unreadableLines(text: string): number[] {
  // A quoted value may span lines. Emptied, with its line breaks behind it, each line can be judged alone.
  const flat = text.replace(
    /(=[ \t]*)(["'`])((?:\\.|(?!\2)[^\\])*)\2/g,
    (_, equals: string, quote: string, value: string) => equals + quote + quote + value.replace(/[^\n]/g, ""),
  );
  const readable = /^\s*(#.*)?$|^\s*(export\s+)?[\w.-]+\s*(=|:\s)/;
  return flat.split("\n").flatMap((line, index) => (readable.test(line) ? [] : [index + 1]));
}
