import { readFileSync } from "node:fs";
import type { Font } from "../model.ts";
import { entryOf } from "./font-subset.ts";
import { pathOf } from "./fonts.ts";
import { packagePath } from "./page.ts";

/** Text of a font, whose file is undefined for a standard font. */
export interface TextPart {
  text: string;
  path?: string;
}

/** As wide as Courier. */
const FIXED_WIDTH = "@expo-google-fonts/cousine/400Regular/Cousine_400Regular.ttf";

/** What the standard fonts lack. */
const UNENCODABLE = /[^\x20-\x7e\xa0-\xff€‚ƒ„…†‡ˆ‰Š‹ŒŽ‘’“”•–—˜™š›œžŸ]/u;

const CHARACTERS = 0x636d6170;

const lettersByPath = new Map<string, Set<number>>();

/** Most texts are one part. Without a standard font, the text is to be read rather than seen. */
export function splitByFont(text: string, font?: Font): TextPart[] {
  if (font && !UNENCODABLE.test(text)) return [{ text }];
  const characters = [...text];
  const isJapanese = font && /[\p{Script=Hiragana}\p{Script=Katakana}]/u.test(text);
  const paths = [
    ...(font === "Courier" ? [packagePath(FIXED_WIDTH)] : []),
    ...(["european", "arabic"] as const).map((script) => pathOf(script, false)),
    // Each has nearly all letters of the other. Only the style differs.
    ...(isJapanese ? (["japanese", "chinese"] as const) : (["chinese", "japanese"] as const)).map((script) =>
      pathOf(script, false),
    ),
  ];
  const countIn = (path: string) => characters.filter((character) => hasLetter(path, character)).length;
  // Text of one width stays aligned, whatever signs it has.
  const usual =
    (font === "Courier" ? paths[0] : undefined) ??
    paths.find((path) => countIn(path) === characters.length) ??
    paths.reduce((best, path) => (countIn(path) > countIn(best) ? path : best));
  const parts: TextPart[] = [{ text: "", path: usual }];
  for (const character of characters) {
    const part = parts.at(-1);
    const path = [usual, part?.path ?? usual, ...paths].find((one) => hasLetter(one, character));
    const drawn = path ? character : /\p{M}/u.test(character) ? "" : "?";
    if (part && (!path || part.path === path)) part.text += drawn;
    else parts.push({ text: drawn, path });
  }
  return parts.filter((part) => part.text);
}

/** PDFium writes only letters of two bytes. */
function hasLetter(path: string, letter: string): boolean {
  const letters = lettersByPath.get(path) ?? lettersIn(readFileSync(path));
  lettersByPath.set(path, letters);
  return letter.length === 1 && letters.has(letter.charCodeAt(0));
}

function lettersIn(font: Buffer): Set<number> {
  const letters = new Set<number>();
  const add = (first: number, last: number) => {
    for (let code = first; code <= Math.min(last, 0xfffe); code++) letters.add(code);
  };
  const start = font.readUInt32BE((entryOf(font, CHARACTERS) ?? 0) + 8);
  for (let index = font.readUInt16BE(start + 2) - 1; index >= 0; index--) {
    const table = start + font.readUInt32BE(start + 8 + 8 * index);
    if (font.readUInt16BE(table) === 12)
      for (let group = font.readUInt32BE(table + 12) - 1; group >= 0; group--)
        add(font.readUInt32BE(table + 16 + 12 * group), font.readUInt32BE(table + 20 + 12 * group));
    if (font.readUInt16BE(table) !== 4) continue;
    const length = font.readUInt16BE(table + 6);
    for (let at = 0; at < length; at += 2)
      add(font.readUInt16BE(table + 16 + length + at), font.readUInt16BE(table + 14 + at));
  }
  return letters;
}
