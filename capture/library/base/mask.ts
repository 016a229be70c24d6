/** Input masks: 0 is a digit, L a letter, A either, & any printable character; a final * repeats the last one. */

import { BoundedRegExp, escapePattern } from "#base/pattern";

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
    if (typeof this.#form === "string") return format(text, this.#pattern, this.#form || "$&");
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

/** Nothing when `pattern` doesn't match the whole text, is no regular expression, or takes too long. */
function format(text: string, pattern: string, form: string): string | undefined {
  try {
    const expression = new BoundedRegExp(`^(?:${pattern})$`);
    return expression.test(text) ? text.replace(expression, form) : undefined;
  } catch {
    return undefined;
  }
}
