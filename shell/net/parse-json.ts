import { createPacer } from "./pacer.ts";

/** Characters that are parsed at one go: a few milliseconds' work. */
const piece = 1_000_000;

/** Parses a JSON text of any size without holding up the page: a long one in pieces, with pauses in between. */
export async function parseJson(text: string): Promise<unknown> {
  if (text.length <= piece) return parsePiece(text);
  return new PieceReader(text).read();
}

const longNumber = /(?:^|[:,[])\s*-?\d[\d.]{15,}/;
const textOrNumber = /"(?:[^"\\]|\\.)*"|-?\d+(?:\.\d+)?(?:[eE][+-]?\d+)?/g;

const keepsDigits = (number: string): boolean =>
  number.length < 16 || /e/i.test(number) || String(Number(number)) === number;

/** Parses at one go. A number with more digits than a JavaScript number holds becomes a text, so that none get lost. */
function parsePiece(text: string): unknown {
  if (!longNumber.test(text)) return JSON.parse(text);
  return JSON.parse(
    text.replace(textOrNumber, (found) =>
      found.startsWith('"') || keepsDigits(found) ? found : `"${found}"`,
    ),
  );
}

class PieceReader {
  readonly #text: string;
  #at = 0;
  readonly #pause = createPacer();

  constructor(text: string) {
    this.#text = text;
  }

  async read(): Promise<unknown> {
    const value = await this.#value();
    this.#skip(/\s*/y);
    if (this.#at < this.#text.length) throw this.#unexpected();
    return value;
  }

  /** Reads a value that may be longer than a piece. */
  async #value(): Promise<unknown> {
    this.#skip(/\s*/y);
    const opening = this.#text[this.#at];
    if (opening === "{" || opening === "[") return this.#container(opening === "[");
    return opening === '"' ? this.#string() : parsePiece(this.#skip(/[^\s,\]}]+/y));
  }

  #string(): string {
    const start = this.#at;
    this.#skip(/"/y);
    this.#at = closingQuote(this.#text, start) + 1;
    return JSON.parse(this.#text.slice(start, this.#at));
  }

  async #container(isList: boolean): Promise<unknown> {
    const [opening, closing] = isList ? "[]" : "{}";
    const result: Record<string, unknown> | unknown[] = isList ? [] : {};
    this.#at++;
    for (let afterComma = false; ; afterComma = true) {
      const { end, closed } = this.#wholeMembers();
      if (end > this.#at) addMembers(result, parsePiece(opening + this.#text.slice(this.#at, end) + closing));
      else if (closed && afterComma) throw this.#unexpected();
      if (end > this.#at || closed) {
        this.#at = end + 1;
        if (closed) return result;
      } else {
        // One member alone is longer than a piece.
        const key = isList ? null : this.#key();
        const value = await this.#value();
        addMembers(result, key === null ? [value] : Object.fromEntries([[key, value]]));
        if (this.#skip(/\s*[,\]}]/y).endsWith(closing as string)) return result;
      }
      await this.#pause();
    }
  }

  #key(): string {
    this.#skip(/\s*/y);
    const key = this.#string();
    this.#skip(/\s*:/y);
    return key;
  }

  /** Where the last member ends that is complete within a piece, and whether its list or object ends there too. */
  #wholeMembers(): { end: number; closed: boolean } {
    const text = this.#text;
    const last = Math.min(this.#at + piece, text.length);
    let end = this.#at;
    let depth = 0;
    for (let index = this.#at; index < last; index++) {
      switch (text.charCodeAt(index)) {
        case 0x22:
          index = closingQuote(text, index);
          break;
        case 0x5b:
        case 0x7b:
          depth++;
          break;
        case 0x5d:
        case 0x7d:
          if (depth === 0) return { end: index, closed: true };
          depth--;
          break;
        case 0x2c:
          if (depth === 0) end = index;
      }
    }
    if (last === text.length) throw this.#unexpected();
    return { end, closed: false };
  }

  #skip(pattern: RegExp): string {
    pattern.lastIndex = this.#at;
    const found = pattern.exec(this.#text)?.[0];
    if (found === undefined) throw this.#unexpected();
    this.#at += found.length;
    return found;
  }

  #unexpected = () => new SyntaxError(`Unexpected JSON near position ${this.#at}`);
}

function closingQuote(text: string, opening: number): number {
  let quote = opening;
  for (;;) {
    quote = text.indexOf('"', quote + 1);
    if (quote < 0) throw new SyntaxError(`The string at position ${opening} has no end`);
    let backslashes = 0;
    while (text[quote - 1 - backslashes] === "\\") backslashes++;
    if (backslashes % 2 === 0) return quote;
  }
}

function addMembers(result: Record<string, unknown> | unknown[], members: object): void {
  if (Array.isArray(result)) for (const value of members as unknown[]) result.push(value);
  else
    for (const [name, value] of Object.entries(members))
      Object.defineProperty(result, name, { value, enumerable: true, configurable: true, writable: true });
}
