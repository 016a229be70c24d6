/** Input masks: 0 is a digit, L a letter, A either, & any printable character; a final * repeats the last one. */

import { escapePattern } from "#base/pattern";

const characterClasses: Record<string, string> = { 0: "\\d", L: "\\p{L}", A: "[\\p{L}\\d]", "&": "\\P{C}" };

type MaskToken = { literal: string } | { pattern: string };

/** Anchored, with one group for each place of the mask. With `omitLiterals` a value holds only those places. */
export function maskToRegExp(mask: string, omitLiterals: boolean): RegExp {
  const source = tokenize(mask, omitLiterals).map((token) =>
    "pattern" in token ? `(${token.pattern})` : escapePattern(token.literal),
  );
  return new RegExp(`^${source.join("")}$`, "u");
}

/** Brings a text into the form of a mask, or of the format that goes with a regular expression. */
export class MaskParser {
  readonly #pattern: string;
  readonly #form: boolean | string;

  constructor(mask: string, includePlaceholders: boolean);
  constructor(validationExpression: string, formattingExpression: string);
  constructor(pattern: string, form: boolean | string) {
    this.#pattern = pattern;
    this.#form = form;
  }

  /** Nothing when the text doesn't fit. For a mask, it may come with or without the literal characters. */
  parse(text: string): string | undefined {
    if (typeof this.#form === "string") {
      const expression = anchoredRegExp(this.#pattern);
      return expression?.test(text) ? text.replace(expression, this.#form || "$&") : undefined;
    }
    const match =
      maskToRegExp(this.#pattern, false).exec(text) ?? maskToRegExp(this.#pattern, true).exec(text);
    const places = match?.slice(1);
    return (
      places &&
      tokenize(this.#pattern, !this.#form)
        .map((token) => ("pattern" in token ? places.shift() : token.literal))
        .join("")
    );
  }
}

function tokenize(mask: string, omitLiterals: boolean): MaskToken[] {
  const pieces = mask.match(/\\.?|./gsu) ?? [];
  const tokens = pieces.flatMap((piece): MaskToken[] => {
    const pattern = characterClasses[piece];
    if (pattern) return [{ pattern }];
    return piece === "*" || omitLiterals ? [] : [{ literal: piece.replace(/^\\/, "") }];
  });
  const last = tokens.at(-1);
  if (pieces.at(-1) === "*" && last && "pattern" in last) last.pattern += "+";
  return tokens;
}

/** Matches a whole text. Nothing when `expression` is no regular expression. */
function anchoredRegExp(expression: string): RegExp | undefined {
  try {
    return new RegExp(`^(?:${expression})$`);
  } catch {
    return undefined;
  }
}
