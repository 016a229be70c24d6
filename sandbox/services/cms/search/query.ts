/*
 * Parses a search query by recursive descent into one function that tests an item. `alternatives`
 * calls `all`, which calls `term`, which goes back to `alternatives` for brackets, so "and" binds
 * tighter than "or". They share `token`, the one token read ahead, and `at`, the place behind it.
 * What a single term means is left to the `readTerm` that the caller passes in.
 */
import { HttpError } from "#sandbox/kernel";
import type { Test } from "#sandbox/services/filter";

/** Makes the test of one term; without a field it asks for a word anywhere. */
export type TermReader<T> = (field: string | undefined, value: Value) => Test<T>;

export type Value =
  | { kind: "pattern"; text: string }
  | { kind: "range"; from?: string; to?: string; withFrom: boolean; withTo: boolean };

/**
 * The groups are 1 bracket, 2 "!", 3 field, 4 to 7 the range with its brackets and bounds, 8 plain
 * or quoted text. `term` and `word` rely on these positions. The sticky flag makes each match
 * start exactly at `lastIndex`, so nothing is skipped.
 */
const TOKEN = /\s*(?:([()])|(!?)(?:([\w.$<>-]+):)?(?:([[{])(\S+) TO (\S+?)([\]}])|("(?:[^"]*)"|[^\s()]+)))/y;
const WORDS: Record<string, "and" | "or" | undefined> = { and: "and", or: "or", "&&": "and", "||": "or" };

/** Reads a query of the search index: terms such as `!name_s:*report*` or `size_l:[10 TO *]`, with and, or, brackets. */
export function readQuery<T>(query: string, readTerm: TermReader<T>): Test<T> {
  let at = 0;
  let token = next();

  const test = alternatives();
  // A token left over here is a closing bracket without an opening one, as in `a )`.
  if (token) throw unreadable();
  return test;

  function next(): RegExpExecArray | undefined {
    if (!query.slice(at).trim()) return undefined;
    TOKEN.lastIndex = at;
    const found = TOKEN.exec(query);
    if (!found) throw unreadable();
    at = TOKEN.lastIndex;
    return found;
  }

  function word(): "and" | "or" | undefined {
    // With "!" or a field before it, or in quotes, such a word is searched for: `"and"` keeps its
    // quotes here and so isn't in WORDS.
    return token && !token[2] && !token[3] ? WORDS[token[8]?.toLowerCase() ?? ""] : undefined;
  }

  function alternatives(): Test<T> {
    const tests = [all()];
    while (word() === "or") {
      token = next();
      tests.push(all());
    }
    return (item) => tests.some((test) => test(item));
  }

  /** Terms side by side must all hold, with or without a word between them. */
  function all(): Test<T> {
    const tests = [term()];
    while (token && token[1] !== ")" && word() !== "or") {
      if (word() === "and") token = next();
      tests.push(term());
    }
    return (item) => tests.every((test) => test(item));
  }

  function term(): Test<T> {
    const [, bracket, not, field, open, from, to, close, text = ""] = token ?? [];
    if (!token || bracket === ")") throw unreadable();
    token = next();
    if (bracket) {
      const inner = alternatives();
      if (token?.[1] !== ")") throw unreadable();
      token = next();
      return inner;
    }
    // A bound of `*` is left out: `[10 TO *]` gives from "10" and no to.
    const value: Value = open
      ? {
          kind: "range",
          ...(from !== "*" && { from }),
          ...(to !== "*" && { to }),
          withFrom: open === "[",
          withTo: close === "]",
        }
      : { kind: "pattern", text: text.replace(/^"|"$/g, "") };
    const test = readTerm(field, value);
    return not ? (item) => !test(item) : test;
  }

  function unreadable(): HttpError {
    return new HttpError(400, `The search query can't be read at position ${at + 1}`, {
      errorCode: "INVALID_QUERY",
      details: query,
    });
  }
}
