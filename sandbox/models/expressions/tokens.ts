/*
 * Splits the text of an expression into tokens with one sticky pattern. Blanks yield no token,
 * quoted texts lose their quotes and escapes, and word operators become signs, so "a and b" gives
 * the same tokens as "a && b". Text that the pattern can't match ends in a Problem.
 */
import { Problem } from "./problem.ts";

export type Token =
  | { kind: "value"; value: string | number }
  | { kind: "name"; text: string }
  | { kind: "sign"; text: string }
  | { kind: "end"; text: "" };

/** Keywords that are operators. */
const words: Record<string, string> = {
  and: "&&",
  or: "||",
  not: "!",
  eq: "==",
  ne: "!=",
  lt: "<",
  le: "<=",
  gt: ">",
  ge: ">=",
  div: "/",
  mod: "%",
  empty: "empty",
};

const pattern =
  /\s+|(?<number>\d+(?:\.\d+)?(?:[eE][+-]?\d+)?)|(?<text>'(?:[^'\\]|\\.)*'|"(?:[^"\\]|\\.)*")|(?<name>[\p{L}_$][\p{L}\p{N}_$]*)|(?<sign>&&|\|\||[=!<>]=|[-+*/%<>!?:.,()[\]])/uy;

export function readTokens(text: string): Token[] {
  const tokens: Token[] = [];
  pattern.lastIndex = 0;
  while (pattern.lastIndex < text.length) {
    // A failed match sets lastIndex back to 0, so the position for the message is kept beforehand.
    const at = pattern.lastIndex;
    const found = pattern.exec(text)?.groups;
    if (!found) throw new Problem(`"${text.slice(at, at + 10)}" is not understood`);
    // These checks are on strings: "0" is truthy, and an empty quoted text still has its quotes
    // here.
    if (found.number) tokens.push({ kind: "value", value: Number(found.number) });
    else if (found.text) tokens.push({ kind: "value", value: unquote(found.text) });
    else if (found.name) tokens.push(named(found.name, tokens.at(-1)));
    else if (found.sign) tokens.push({ kind: "sign", text: found.sign });
  }
  return tokens;
}

/** After a dot every word is the name of a member. */
function named(text: string, before: Token | undefined): Token {
  const isMember = before?.kind === "sign" && before.text === ".";
  const sign = isMember || !Object.hasOwn(words, text) ? undefined : words[text];
  return sign ? { kind: "sign", text: sign } : { kind: "name", text };
}

const unquote = (text: string): string => text.slice(1, -1).replace(/\\(.)/g, "$1");
