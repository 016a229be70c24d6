/*
 * Splits a filter expression into tokens with their positions and closes the list with an "end"
 * token, on which the parser stops. Blanks match the pattern without a named group and so yield no
 * token.
 */
import { FilterError } from "./error.ts";

export interface Token {
  kind: "name" | "text" | "number" | "sign" | "end";
  /** A text's value, without its quotes. */
  value: string;
  /** Position in the expression, from 0. */
  at: number;
}

/**
 * A name may contain digits, dots and hyphens, so "gt-5" is one name; a negative number needs a
 * blank before it.
 */
const PATTERN =
  /\s+|(?<name>[\p{L}_$][\p{L}\p{N}_$.-]*)|(?<number>-?\d+(?:\.\d+)?)|(?<text>'(?:[^']|'')*')|(?<sign>[(),=])/uy;

export function tokenize(expression: string): Token[] {
  const tokens: Token[] = [];
  let at = 0;
  while (at < expression.length) {
    // The sticky pattern matches exactly at this place, so an unreadable character can't be
    // skipped.
    PATTERN.lastIndex = at;
    const groups = PATTERN.exec(expression)?.groups;
    if (!groups) throw unreadable(expression, at);
    const { name, number, text, sign } = groups;
    if (name) tokens.push({ kind: "name", value: name, at });
    else if (number) tokens.push({ kind: "number", value: number, at });
    else if (text) tokens.push({ kind: "text", value: text.slice(1, -1).replaceAll("''", "'"), at });
    else if (sign) tokens.push({ kind: "sign", value: sign, at });
    at = PATTERN.lastIndex;
  }
  tokens.push({ kind: "end", value: "", at });
  return tokens;
}

function unreadable(expression: string, at: number): FilterError {
  const found = expression.charAt(at);
  if (found === "'")
    return new FilterError(
      "The text that begins here has no closing quote; inside a text a quote stands twice",
      at,
    );
  return new FilterError(`"${found}" has no meaning here`, at);
}
