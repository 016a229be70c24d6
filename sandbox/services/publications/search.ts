import { createContext, runInContext } from "node:vm";
import {
  locateText,
  plainText,
  readAllLines,
  readLines,
  readOwnText,
  readPageText,
  type TextRun,
  uniteRuns,
} from "#sandbox/documents";
import { malformed, type Route, type Store } from "#sandbox/kernel";
import { refuseUnreadable } from "./page-routes.ts";
import { findPublication, locateDocument } from "./publication.ts";
import { toQuad } from "./world.ts";

const CONTEXT_LENGTH = 40;

/** How many pages are read at once. */
const PAGES_AT_ONCE = 4;

/** For one page. It ends an expression that backtracks without end, which would stall the sandbox. */
const MATCH_TIME_LIMIT_MS = 1000;

/** With fewer plain letters, a term that allows for misread accents would match almost anything. */
const MIN_PLAIN_LETTERS = 3;

/** A blank without which a term still isn't part of many words. */
const BETWEEN_WORDS = /^\p{L}{3} \p{L}{3}$/u;

/** Letters that fonts join. */
const LIGATURE = /^(?:f[bfhijklt]|[cst]t|t[hi]|sp)$/i;

/** Scripts whose lines may end anywhere. */
const WITHOUT_BLANKS =
  /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}\p{Script=Myanmar}]/u;

/** Programs replace the typed ones by others. */
const [HYPHEN, APOSTROPHE] = ["[-\u2010-\u2015\u2212\uff0d]", "['`\u00b4\u02bc\u2018\u2019\u2032]"];

/** One letter in three languages. A PDF may tell any of them. */
const DOORS = "户戶戸";

const matching = createContext();

export function searchRoute(store: Store): Route {
  return {
    method: "GET",
    path: "/highlight/search/api/v1/publications/:id/text",
    async answer(call) {
      const [expression, onScans] = [readExpression(call.query, false), readExpression(call.query, true)];
      const withContext = call.query.get("context") !== "false";
      const { path, pages } = await locateDocument(store, findPublication(store, call));
      const read = async (index: number) => {
        const all = readsAll(call.query) ? await readAllLines(path, index) : undefined;
        return { all, text: all ? plainText(all.lines) : await readPageText(path, index) };
      };
      const readings: ReturnType<typeof read>[] = [];
      const hits = [];
      for (const [pageIndex, size] of pages.entries()) {
        if (call.request.socket.destroyed) break;
        while (readings.length < Math.min(pages.length, pageIndex + PAGES_AT_ONCE)) {
          const reading = read(readings.length);
          // Its failure is reported in its turn.
          reading.catch(() => {});
          readings.push(reading);
        }
        const { all, text } = await (readings[pageIndex] ?? read(pageIndex)).catch(refuseUnreadable);
        delete readings[pageIndex];
        let matches = matchAll(text, onScans);
        const mayBeTooMany = matches.length && onScans.source !== expression.source;
        if (mayBeTooMany && !(all?.hasRecognized ?? (await readOwnText(path, pageIndex)).isScan))
          matches = matchAll(text, expression);
        const lines =
          all?.lines ?? (matches.length ? await readLines(path, pageIndex).catch(refuseUnreadable) : []);
        const found: { runs: TextRun[]; start: number; end: number }[] = [];
        for (const { index: start, 0: match } of matches) {
          const end = start + match.length;
          const runs = locateText(lines, start, end);
          const isNew = !all?.hasRecognized || !found.some((hit) => extend(hit, runs));
          if (isNew && runs.length) found.push({ runs, start, end });
        }
        for (const { runs, start, end } of found)
          hits.push({
            pageIndex,
            highlights: runs.map(({ box, rotation }) => toQuad(box, rotation, size)),
            ...(withContext && { context: contextOf(text, start, end) }),
          });
      }
      return { status: 200, body: hits };
    },
  };
}

/** A word that is both in the page's text and recognized is one hit. Returns whether it is. */
function extend(hit: { runs: TextRun[] }, runs: TextRun[]): boolean {
  const united = uniteRuns(hit.runs, runs);
  hit.runs = united ?? hit.runs;
  return united !== undefined;
}

/** A search without options looks for what is to be redacted, and must not miss what an export would hold. */
const readsAll = (query: URLSearchParams) => !query.has("matchCase");

function readExpression(query: URLSearchParams, isScan: boolean): RegExp {
  const isOn = (flag: string) => query.get(flag) === "true";
  const typed = query.get("term") ?? "";
  // The texts of pages have no invisible characters, which a copied term may bring along.
  const term = isOn("regularExpression") ? typed : typed.replace(/\p{Cf}/gu, "");
  if (!term.trim()) throw malformed("term must not be empty");
  const plainPattern = `${patternOf(term, isScan)}${readsAll(query) ? `|${apartPatternOf(term, isScan)}` : ""}`;
  const pattern = isOn("regularExpression") ? term : plainPattern;
  const letter = "[\\w\\u00c0-\\u00d6\\u00d8-\\u00f6\\u00f8-\\u1fff]";
  try {
    const { source } = new RegExp(pattern);
    return new RegExp(
      isOn("wholeWord") ? `(?<!${letter})(?:${source})(?!${letter})` : source,
      isOn("matchCase") ? "gm" : "gim",
    );
  } catch (error) {
    throw malformed((error as SyntaxError).message);
  }
}

/**
 * White space matches any white space, and a word may be hyphenated at the end of a line. OCR reads an accented letter
 * as up to two others, so on a scan it stands for any (in a short term only for accented ones),
 * joins some words, such as "Annalena", and takes the I of "Ian" for an l.
 */
function patternOf(term: string, isScan: boolean): string {
  const allowsMisreading = isScan && (term.match(/[a-z]/gi)?.length ?? 0) >= MIN_PLAIN_LETTERS;
  const characters = [...term.trim().normalize().replace(/\s+/g, " ")];
  return characters
    .map((character, index) => {
      if (character === " ")
        return isScan && BETWEEN_WORDS.test(characters.slice(index - 3, index + 4).join(""))
          ? "\\s*"
          : "\\s+";
      if (new RegExp(HYPHEN).test(character)) return `${HYPHEN}\\n?`;
      if (!/\p{L}/u.test(character)) return signPatternOf(character);
      const forms = new Set([character, character.normalize("NFD")]);
      if (DOORS.includes(character)) forms.add(`[${DOORS}]`);
      if (isScan && /[\u00c0-\u024f]/.test(character))
        forms.add(allowsMisreading ? "[\\w\\u00c0-\\u024f]{0,2}" : "[\\u00c0-\\u024f]");
      const word = /^i\p{L}+/iu.exec(characters.slice(index).join(""))?.[0];
      if (isScan && word && !/\p{L}/u.test(characters[index - 1] ?? ""))
        forms.add(`(?<!\\w)l(?=\\w{${word.length - 1}}(?!\\w))`);
      // A ligature whose font doesn't tell its letters stands for all of them.
      if (LIGATURE.test(character + characters[index + 1])) forms.add("\ufffd");
      if (LIGATURE.test(characters[index - 1] + character)) forms.add("(?<=\ufffd)");
      const isInWord = /\p{L}/u.test(characters[index + 1] ?? "");
      const lineBreak = WITHOUT_BLANKS.test(character) ? "\\n?" : "(?:[-\u2010]\\n)?";
      return `(?:${[...forms].join("|")})${isInWord ? lineBreak : ""}`;
    })
    .join("");
}

/** Words whose letters are words of their own, as in the boxes of a form. Some may be whole. OCR joins some letters. */
function apartPatternOf(term: string, isScan: boolean): string {
  const words = term.normalize().trim().split(/\s+/);
  const forms = words.map((word) => {
    const letters = [...word].map(signPatternOf);
    return isScan ? letters.join("\\s*") : `(?:${letters.join("")}|${letters.join("\\s+")})`;
  });
  return `(?<!\\S)${forms.join(isScan ? "\\s*" : "\\s+")}(?!\\S)`;
}

/** Any form of a hyphen or an apostrophe, and otherwise the character. */
const signPatternOf = (character: string) =>
  [HYPHEN, APOSTROPHE].find((signs) => new RegExp(signs).test(character)) ?? escapeCharacter(character);

const escapeCharacter = (character: string) => character.replace(/[\\^$.*+?()[\]{}|]/, "\\$&");

function contextOf(text: string, start: number, end: number) {
  const excerpt = (from: number, to: number) => text.slice(Math.max(0, from), to).replaceAll("\n", " ");
  return {
    before: excerpt(start - CONTEXT_LENGTH, start),
    termHit: excerpt(start, end),
    after: excerpt(end, end + CONTEXT_LENGTH),
  };
}

function matchAll(text: string, expression: RegExp): RegExpExecArray[] {
  try {
    return runInContext("[...text.matchAll(expression)]", Object.assign(matching, { text, expression }), {
      timeout: MATCH_TIME_LIMIT_MS,
    });
  } catch {
    throw malformed("The regular expression takes too long");
  }
}
