/** The steps of a sequence. Each is a pattern and what a match of it becomes. */
import { escapePattern } from "#base/pattern";
import { toPlainCharacter, typographicCharacters } from "../culture.ts";
import { japaneseEraYear, toWesternYear } from "../dates/date-text.ts";
import { phrasePattern } from "../phrases.ts";

export interface Action {
  actionId: string;
  /** Global. */
  pattern: RegExp;
  apply(match: RegExpMatchArray): string;
}

export interface PhraseValue {
  phrase: string;
  value: string;
}

/** How one kind of value is prepared, recognized and written. */
export interface NormSequenceSetup {
  /** Run in order over the whole text. */
  replacementActions: Action[];
  /** Tried in order: the first that matches gives the value. */
  normActions: Action[];
  /** For finding values in a line, where they differ from `normActions`. */
  locateActions?: Action[];
  /** Checks a value against the original text that it was made of. */
  accepts?(value: string, source: string): boolean;
}

/** In `replace`, "$1" to "$9" stand for the groups of the match. The pattern has no `u` flag. */
export function ReplaceRegExActionSetup(pattern: string | RegExp, replace: string): Action {
  return {
    actionId: "ReplaceRegExActionSetup",
    pattern: new RegExp(pattern, "g"),
    apply: (match) => replace.replace(/\$(\d)/g, (_, group) => match[Number(group)] ?? ""),
  };
}

export function ReplaceStringActionSetup(searchFor: string, replaceWith: string): Action {
  return {
    actionId: "ReplaceStringActionSetup",
    pattern: new RegExp(escapePattern(searchFor), "g"),
    apply: () => replaceWith,
  };
}

/** Letter by letter, since "ß" becomes two. */
export const ReplaceToUpperActionSetup: Action = {
  actionId: "ReplaceToUpperActionSetup",
  pattern: /\p{Ll}/gu,
  apply: ([letter]) => letter.toUpperCase(),
};

/** Writes the year of a Japanese era as a Western year. */
export const ReplaceJapaneseEraActionSetup: Action = {
  actionId: "ReplaceJapaneseEraActionSetup",
  pattern: japaneseEraYear,
  apply: ([match, era = "", year = ""]) => toWesternYear(match, era, year),
};

/** Each phrase that stands as a whole word becomes its value. */
export function PhraseActionSetup(phraseValues: readonly PhraseValue[]): Action {
  const values = new Map(phraseValues.map(({ phrase, value }) => [phrase, value]));
  return {
    actionId: "PhraseActionSetup",
    pattern: phrasePattern(values.keys()),
    apply: ([phrase]) => values.get(phrase) ?? phrase,
  };
}

/** ASCII digits, blanks and minus signs in place of typographic ones. */
export const ReplaceTypographyActionSetup: Action = {
  actionId: "ReplaceTypographyActionSetup",
  pattern: typographicCharacters,
  apply: ([character]) => toPlainCharacter(character),
};

/** Regular-expression actions from pairs of pattern and template. */
export const regExActions = (...rules: [pattern: string | RegExp, replace: string][]): Action[] =>
  rules.map(([pattern, replace]) => ReplaceRegExActionSetup(pattern, replace));
