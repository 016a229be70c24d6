import { parseExactJson, parseJsonText } from "#base/json";
import { createPacer } from "./pacer.ts";

/** Characters that are parsed at one go: a few milliseconds' work. */
const piece = 1_000_000;

/**
 * Parses a JSON text of any size without holding up the page: a long one in pieces, with pauses in between.
 *
 * @param isExact whether numbers that JavaScript would round become `ExactNumber`s, not texts
 */
export const parseJson = async (text: string, isExact = false): Promise<unknown> =>
  text.length <= piece ? parserOf(isExact)(text) : parseJsonPieces(cut(text), isExact);

/** Parses a JSON text that arrives in pieces. None of them is kept longer than needed. */
export const parseJsonPieces = (pieces: AsyncGenerator<string>, isExact = false): Promise<unknown> =>
  new PieceReader(pieces, parserOf(isExact)).read();

const parserOf = (isExact: boolean) => (isExact ? parseExactJson : parseJsonText);

async function* cut(text: string): AsyncGenerator<string> {
  for (let start = 0; start < text.length; start += piece) yield text.slice(start, start + piece);
}

class PieceReader {
  readonly #pieces: AsyncGenerator<string>;
  readonly #parse: (text: string) => unknown;
  readonly #pause = createPacer();
  /** The unread input starts at `#at`. */
  #text = "";
  #at = 0;

  constructor(pieces: AsyncGenerator<string>, parse: (text: string) => unknown) {
    this.#pieces = pieces;
    this.#parse = parse;
  }

  async read(): Promise<unknown> {
    const value = await this.#value();
    while (/^\s*$/.test(this.#text.slice(this.#at))) if (!(await this.#more())) return value;
    throw this.#unexpected();
  }

  /** Reads a value that may be longer than what has arrived. */
  async #value(): Promise<unknown> {
    await this.#match(/\s*(?=\S)/y);
    const opening = this.#text[this.#at];
    if (opening === "{" || opening === "[") return this.#container(opening === "[");
    return opening === '"' ? this.#string() : this.#parse(await this.#match(/[^\s,\]}]+(?=[\s,\]}])/y));
  }

  async #container(isList: boolean): Promise<unknown> {
    const [opening, closing] = isList ? "[]" : "{}";
    const result: Record<string, unknown> | unknown[] = isList ? [] : {};
    this.#at++;
    for (let afterComma = false; ; ) {
      const { end, closed } = this.#wholeMembers();
      if (end > this.#at || closed) {
        const members = this.#text.slice(this.#at, end);
        if (afterComma && members.trim() === "") throw this.#unexpected();
        addMembers(result, this.#parse(opening + members + closing) as object);
        this.#at = end + 1;
        if (closed) return result;
        afterComma = true;
      } else if (this.#text.length - this.#at >= piece || !(await this.#more())) {
        // One member alone is longer than a piece.
        const key = isList ? null : await this.#key();
        const value = await this.#value();
        addMembers(result, key === null ? [value] : { [key]: value });
        if ((await this.#match(/\s*[,\]}]/y)).endsWith(closing as string)) return result;
        afterComma = true;
      }
      await this.#pause();
    }
  }

  async #key(): Promise<string> {
    await this.#match(/\s*(?=")/y);
    const key = await this.#string();
    await this.#match(/\s*:/y);
    return key;
  }

  async #string(): Promise<string> {
    let quote = closingQuote(this.#text, this.#at);
    while (quote < 0) {
      if (!(await this.#more())) throw this.#unexpected();
      quote = closingQuote(this.#text, this.#at);
    }
    const text = this.#text.slice(this.#at, quote + 1);
    this.#at = quote + 1;
    return JSON.parse(text);
  }

  /** Where the last member ends that has arrived whole, and whether its list or object ends there too. */
  #wholeMembers(): { end: number; closed: boolean } {
    const text = this.#text;
    let end = this.#at;
    let depth = 0;
    for (let index = this.#at; index < text.length; index++) {
      switch (text.charCodeAt(index)) {
        case 0x22:
          index = closingQuote(text, index);
          if (index < 0) return { end, closed: false };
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
    return { end, closed: false };
  }

  /** Reads what matches here, as soon as enough has arrived. */
  async #match(pattern: RegExp): Promise<string> {
    for (;;) {
      pattern.lastIndex = this.#at;
      const found = pattern.exec(this.#text)?.[0];
      if (found !== undefined) {
        this.#at += found.length;
        return found;
      }
      if (!(await this.#more())) throw this.#unexpected();
    }
  }

  async #more(): Promise<boolean> {
    const { value, done } = await this.#pieces.next();
    if (done) return false;
    this.#text = this.#text.slice(this.#at) + value;
    this.#at = 0;
    return true;
  }

  #unexpected = () => new SyntaxError("The text isn't valid JSON");
}

/** Index of the quote that ends the string at `opening`, or -1 when it isn't there. */
function closingQuote(text: string, opening: number): number {
  for (let quote = text.indexOf('"', opening + 1); quote >= 0; quote = text.indexOf('"', quote + 1)) {
    let backslashes = 0;
    while (text[quote - 1 - backslashes] === "\\") backslashes++;
    if (backslashes % 2 === 0) return quote;
  }
  return -1;
}

function addMembers(result: Record<string, unknown> | unknown[], members: object): void {
  if (Array.isArray(result)) for (const value of members as unknown[]) result.push(value);
  else
    for (const [name, value] of Object.entries(members))
      Object.defineProperty(result, name, { value, enumerable: true, configurable: true, writable: true });
}
