import { escapePattern } from "#base/pattern";
import type { Match } from "./matches.ts";
import { expressionFor, ligature } from "./searching.ts";

/** What may stand between the letters of one word, and differ in each place. */
const gap = "[\\s\\p{Pd}\\p{Cf}]";
const anyGap = new RegExp(gap, "u");
/** Glyphs of several letters, known or not. */
const joined = "[\\ufffd\\ufb00-\\ufb06]";

/**
 * Where a reader can make out a term that a search may miss: its letters may stand apart, be drawn several times or be
 * joined, and words may be broken anywhere.
 */
function findReadable(text: string, term: string): Match[] {
  const expression = looseExpression(term);
  if (!expression) return [];
  const exact = new RegExp(expressionFor(term, {}), "iu");
  const isInWord = (position: number) => /[\p{L}\p{N}]/u.test(text.charAt(position));
  const found: Match[] = [];
  for (let match = expression.exec(text); match; match = expression.exec(text)) {
    const start = match.index;
    const letters = match[0].replace(new RegExp(`${gap}+$`, "u"), "");
    const end = start + letters.length;
    // Parts of several words make up a term by chance.
    if (exact.test(letters) || !(isInWord(start - 1) || isInWord(end)))
      found.push({ start, length: end - start });
    else expression.lastIndex = start + 1;
  }
  return found;
}

/** Whether a reader can make out a term in a text of which `covered` shows what is left. */
export const isReadable = (text: string, covered: string, term: string): boolean =>
  findReadable(text, term).some(({ start, length }) =>
    [...text.slice(start, start + length)].some(
      (character, offset) => !anyGap.test(character) && covered.charAt(start + offset) === character,
    ),
  );

function looseExpression(term: string): RegExp | undefined {
  const letters = [...term.normalize()].filter((character) => !anyGap.test(character));
  if (letters.length === 0) return undefined;
  // A letter that is drawn again looks like a double one.
  const runs = letters.join("").match(/(.)\1*/gisu) ?? [];
  const pattern = runs.map((run, position) => {
    const [letter = ""] = run;
    const [before, after] = [runs[position - 1]?.at(-1) ?? "", runs[position + 1]?.at(0) ?? ""];
    const one = escapePattern(letter);
    const forms = [`${one}(?:${gap}*${one}){${[...run].length - 1}}${one}*${gap}*`];
    if (ligature.test(run.slice(0, 2)) || ligature.test(letter + after)) forms.push(`${joined}${gap}*`);
    if (ligature.test(before + letter)) forms.push(`(?<=${joined}${gap}*)`);
    return `(?:${forms.join("|")})`;
  });
  return new RegExp(pattern.join(""), "giu");
}
