import { runInNewContext } from "node:vm";
import { type Line, locateText, plainText, readLines, type Size } from "#sandbox/documents";
import { malformed, type Route, type Store } from "#sandbox/kernel";
import { refuseUnreadable } from "./page-routes.ts";
import { findPublication, locateDocument } from "./publication.ts";
import { toQuad } from "./world.ts";

const CONTEXT_LENGTH = 40;

/** For one page. It ends an expression that backtracks without end, which would stall the sandbox. */
const MATCH_TIME_LIMIT_MS = 1000;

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
        const lines = await readLines(path, pageIndex).catch(refuseUnreadable);
        for (const { highlights, context } of searchPage(lines, size, expression)) {
          hits.push({ pageIndex, highlights, ...(withContext && { context }) });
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

function searchPage(lines: Line[], size: Size, expression: RegExp) {
  const text = plainText(lines);
  const excerpt = (start: number, end: number) => text.slice(Math.max(0, start), end).replaceAll("\n", " ");
  return matchAll(text, expression)
    .map(({ index: start, 0: { length } }) => {
      const end = start + length;
      return {
        highlights: locateText(lines, start, end).map(({ box, rotation }) => toQuad(box, rotation, size)),
        context: {
          before: excerpt(start - CONTEXT_LENGTH, start),
          termHit: excerpt(start, end),
          after: excerpt(end, end + CONTEXT_LENGTH),
        },
      };
    })
    .filter(({ highlights }) => highlights.length);
}

function matchAll(text: string, expression: RegExp): RegExpExecArray[] {
  try {
    return runInNewContext(
      "[...text.matchAll(expression)]",
      { text, expression },
      { timeout: MATCH_TIME_LIMIT_MS },
    );
  } catch {
    throw malformed("The regular expression takes too long");
  }
}
