/*
 * Answers a text search in a publication with the hits, page by page, as quads in world units,
 * with the text around them on request. The route builds two expressions from the query, one for
 * ordinary pages and one for scans, then reads the pages a few ahead of the one it matches.
 * Matches are offsets into a page's plain text, and `locateText` turns them into runs on the page.
 * Matching goes through a shared `node:vm` context, as only there can a time limit stop an
 * expression.
 */
import { createContext, runInContext } from "node:vm";
import { expressionFor, withoutInvisible } from "#pdf";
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

/**
 * One context serves every search. `matchAll` overwrites its two globals and runs synchronously,
 * so searches can't mix up their texts.
 */
const matching = createContext();

export function searchRoute(store: Store): Route {
  return {
    method: "GET",
    path: "/highlight/search/api/v1/publications/:id/text",
    async answer(call) {
      // Both are built before the document is located, so a malformed term is refused without
      // reading a page.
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
        // Once the caller has hung up, no further page is read.
        if (call.request.socket.destroyed) break;
        // At page 0 this starts pages 0 to 3, and at page 1 only page 4.
        while (readings.length < Math.min(pages.length, pageIndex + PAGES_AT_ONCE)) {
          // Without a handler here, a page that fails while an earlier one is still awaited would
          // be an unhandled rejection.
          const reading = read(readings.length);
          // Its failure is reported in its turn.
          reading.catch(() => {});
          readings.push(reading);
        }
        const { all, text } = await (readings[pageIndex] ?? read(pageIndex)).catch(refuseUnreadable);
        // Frees the page's text but leaves a hole, so that `readings.length` still names the next
        // page to read.
        delete readings[pageIndex];
        let matches = matchAll(text, onScans);
        // A page without matches for the scan expression is done. Only a page with some is worth
        // finding out whether it is a scan, and if not, it is matched again with the ordinary
        // expression.
        const mayBeTooMany = matches.length && onScans.source !== expression.source;
        if (mayBeTooMany && !(all?.hasRecognized ?? (await readOwnText(path, pageIndex)).isScan))
          matches = matchAll(text, expression);
        const lines =
          all?.lines ?? (matches.length ? await readLines(path, pageIndex).catch(refuseUnreadable) : []);
        const found: { runs: TextRun[]; start: number; end: number }[] = [];
        for (const { index: start, 0: match } of matches) {
          const end = start + match.length;
          // A match that lies on no run has nothing to highlight and is dropped below.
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
  const term = query.get("term") ?? "";
  if (!withoutInvisible(term).trim()) throw malformed("term must not be empty");
  const isOn = (flag: string) => query.get(flag) === "true";
  try {
    return expressionFor(term, {
      matchCase: isOn("matchCase"),
      wholeWord: isOn("wholeWord"),
      regularExpression: isOn("regularExpression"),
      isSpelled: readsAll(query),
      isScan,
    });
  } catch (error) {
    throw malformed((error as SyntaxError).message);
  }
}

function contextOf(text: string, start: number, end: number) {
  // Near the start of a page `from` is negative, such as 10 - 40 = -30, which `slice` would count
  // from the end of the text.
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
