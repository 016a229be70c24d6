import type { Action, NormSequenceSetup } from "./actions.ts";
import { MappedText } from "./mapped-text.ts";

/** A value, and the range of the original text that it was made of. */
export interface Hit {
  value: string;
  start: number;
  end: number;
}

/** No value has so many characters without a blank, and some patterns would take very long on them. */
const overlongWord = /(?<!\S)\S{500,}/g;

/** The value of the first match, in the order of the rules, that the sequence accepts. */
export function normalizePredefined(text: string, setup: NormSequenceSetup): string | undefined {
  for (const hit of findMatches(text, setup.replacementActions, setup.normActions)) {
    if (isAccepted(hit, text, setup)) return hit.value;
  }
  return undefined;
}

/** All values of a line, from left to right. Where matches overlap, the earlier rule wins. */
export function locateInLine(text: string, setup: NormSequenceSetup): Hit[] {
  const hits = [...findMatches(text, setup.replacementActions, setup.locateActions ?? setup.normActions)];
  return hits.filter((hit) => isAccepted(hit, text, setup)).sort((a, b) => a.start - b.start);
}

const isAccepted = ({ value, start, end }: Hit, text: string, { accepts }: NormSequenceSetup) =>
  accepts?.(value, text.slice(start, end).trim()) ?? true;

/** A match keeps its characters also when it is refused later, so that no piece of "31 April 2020" counts as a date. */
function* findMatches(text: string, replacements: Action[], rules: Action[]): Generator<Hit> {
  const prepared = new MappedText(text);
  prepared.replace(overlongWord, () => " ");
  for (const { pattern, apply } of replacements) prepared.replace(pattern, apply);
  const isTaken = new Uint8Array(prepared.text.length);
  for (const { pattern, apply } of rules) {
    for (const match of prepared.text.matchAll(pattern)) {
      const from = match.index + match[0].length - match[0].trimStart().length;
      const to = match.index + match[0].trimEnd().length;
      if (from >= to || isTaken.subarray(from, to).includes(1)) continue;
      isTaken.fill(1, from, to);
      const [start, end] = prepared.getSourceRange(from, to);
      yield { value: apply(match), start, end };
    }
  }
}
