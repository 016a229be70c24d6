import { createContext, runInContext } from "node:vm";
import { locateText, readLines, readPageText } from "#sandbox/documents";
import { malformed, type Route, type Store } from "#sandbox/kernel";
import { refuseUnreadable } from "./page-routes.ts";
import { findPublication, locateDocument } from "./publication.ts";
import { toQuad } from "./world.ts";

const CONTEXT_LENGTH = 40;

/** For one page. It ends an expression that backtracks without end, which would stall the sandbox. */
const MATCH_TIME_LIMIT_MS = 1000;

const matching = createContext();

export function searchRoute(store: Store): Route {
  return {
    method: "GET",
    path: "/highlight/search/api/v1/publications/:id/text",
    async answer(call) {
      const expression = readExpression(call.query);
      const withContext = call.query.get("context") !== "false";
      const { path, pages } = await locateDocument(store, findPublication(store, call));
      const hits = [];
      for (const [pageIndex, size] of pages.entries()) {
        if (call.request.socket.destroyed) break;
        // The next page is read meanwhile; its failure is reported in its turn.
        if (pages[pageIndex + 1]) readPageText(path, pageIndex + 1).catch(() => {});
        const text = await readPageText(path, pageIndex).catch(refuseUnreadable);
        const matches = matchAll(text, expression);
        const lines = matches.length ? await readLines(path, pageIndex).catch(refuseUnreadable) : [];
        for (const { index: start, 0: found } of matches) {
          const end = start + found.length;
          const highlights = locateText(lines, start, end).map(({ box, rotation }) =>
            toQuad(box, rotation, size),
          );
          if (highlights.length)
            hits.push({
              pageIndex,
              highlights,
              ...(withContext && { context: contextOf(text, start, end) }),
            });
        }
      }
      return { status: 200, body: hits };
    },
  };
}

function readExpression(query: URLSearchParams): RegExp {
  const isOn = (flag: string) => query.get(flag) === "true";
  const term = query.get("term") ?? "";
  if (!term.trim()) throw malformed("term must not be empty");
  const pattern = isOn("regularExpression")
    ? term
    : term
        .trim()
        .replace(/[\\^$.*+?()[\]{}|]/g, "\\$&")
        .replace(/\s+/g, "\\s+");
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
