import { readRecord } from "#base/json";
import { assignFromJson, JsonObject, type JsonTarget } from "../base/json.ts";
import { type Box, PageRectangle } from "./page-rectangle.ts";

/** How the compact form writes the characters that it can't hold as they are. */
const specialCharacters = new Map([
  ["\\n", "\n"],
  ["\\r", "\r"],
  ["\\t", "\t"],
  ["\\s", " "],
  ["\\-", "~"],
]);

/** Listed once, since a page has thousands of characters. */
const characterKeys = ["value", "rectangle", "confidence", "isWordSeparator", "isLineSeparator", "hasBounds"];

/** One recognized character with its box in image pixels, or a separator. */
export class OcrCharacter extends JsonObject {
  value = "";
  rectangle = new PageRectangle();
  confidence = 0;
  isWordSeparator = false;
  isLineSeparator = false;
  hasBounds: boolean | undefined;

  static fromCompactText(line: string): OcrCharacter {
    return new OcrCharacter().fromCompactText(line);
  }

  constructor(json?: unknown, target?: JsonTarget) {
    super();
    if (json) this.fromJson(json, target);
  }

  overlaps(rectangle: Box): boolean {
    return this.rectangle.overlaps(rectangle);
  }

  /** Reads value~left~top~width~height, and optionally ~confidence. */
  fromCompactText(line: string): this {
    const [value = "", ...numbers] = line.split("~");
    if (numbers.length < 4) throw new Error("Invalid character data");
    const [left, top, width, height, confidence = 100] = numbers.map((text) => Number.parseInt(text, 10));
    this.value = specialCharacters.get(value) ?? value;
    this.rectangle = new PageRectangle({ left, top, width, height });
    this.confidence = confidence;
    this.isLineSeparator = this.value === "\n" || this.value === "\r";
    this.isWordSeparator = this.value === " " || this.value === "\t";
    this.hasBounds = false;
    return this;
  }

  override fromJson(json: unknown, target?: JsonTarget): this {
    assignFromJson(json, this, target, characterKeys);
    this.value ??= "";
    this.rectangle ??= new PageRectangle();
    return this;
  }
}

/** The full-page OCR of one page. */
export class OcrPageData extends JsonObject {
  /** In dots per inch; 0 when unknown. */
  resolution = { horizontal: 0, vertical: 0 };
  paperOrientation: unknown;
  rectangle: Box | null = null;
  value: string | null = null;
  confidence = 0;
  hasBounds: boolean | undefined;
  /** In reading order, with separators between words and lines. */
  characters: OcrCharacter[] = [];

  constructor(json?: unknown, target?: JsonTarget) {
    super();
    if (json) this.fromJson(json, target);
  }

  get text(): string {
    return this.characters.map(({ value }) => value).join("");
  }

  /** Reads one character a line. When a line is invalid, the page keeps its characters. */
  parseCompactCharacters(text: string): void {
    const lines = text.split("\n");
    if (lines.at(-1) === "") lines.pop();
    this.characters = lines.map(OcrCharacter.fromCompactText);
  }

  /** `characters` may be a list or compact text. */
  override fromJson(json: unknown, target?: JsonTarget): this {
    const { characters } = readRecord(json);
    if (typeof characters === "string") this.parseCompactCharacters(characters);
    else if (Array.isArray(characters))
      this.characters = characters.map((entry) => new OcrCharacter(entry, target));
    assignFromJson(json, this, target, undefined, ["characters"]);
    this.resolution = { horizontal: 0, vertical: 0, ...readRecord(this.resolution) };
    return this;
  }
}
