/*
 * Builds the routes that create, list, show and delete publications over one store. Creating goes
 * through the publisher, which goes on working after the answer is sent; the other routes read or
 * change the collection directly. Callers only reach publications of their own contract, through
 * the filter in the list and through findPublication elsewhere.
 */
import { asFields, type Call, malformed, type Route, type Store } from "#sandbox/kernel";
import { Files } from "#sandbox/services/storage";
import { findPublication, publicationsIn } from "./publication.ts";
import { PUBLICATIONS, publicationView } from "./publication-view.ts";
import type { Publisher } from "./publishing.ts";

const DEFAULT_COUNT = 25;

export function publicationRoutes(store: Store, publisher: Publisher): Route[] {
  const files = new Files(store);
  const publications = publicationsIn(store);
  const find = (call: Call) => findPublication(store, call);
  return [
    {
      method: "POST",
      path: PUBLICATIONS,
      async answer(call) {
        const publication = publisher.submit(call.caller.contractId, asFields(await call.body(), "The body"));
        return { status: 201, body: publicationView(files, publication, call.origin, false) };
      },
    },
    {
      method: "GET",
      path: PUBLICATIONS,
      answer({ caller, query, origin }) {
        const wanted = readTag(query);
        // The contract filter comes first, so total counts only the caller's matches, before
        // paging. ISO timestamps sort correctly as strings, here with the newest first.
        const found = [...publications.values()]
          .filter(({ contractId }) => contractId === caller.contractId)
          .filter(({ tags }) => !wanted || tags.some((tag) => String(tag[wanted.name]) === wanted.value))
          .sort((a, b) => (a.created < b.created ? 1 : -1));
        const offset = count(query, "offset", 0);
        const shown = found.slice(offset, offset + count(query, "count", DEFAULT_COUNT));
        return {
          status: 200,
          body: {
            total: found.length,
            _embedded: {
              "p:get_publications": shown.map((publication) =>
                publicationView(files, publication, origin, false),
              ),
            },
          },
        };
      },
    },
    {
      method: "GET",
      path: `${PUBLICATIONS}/:id`,
      answer: (call) => ({
        status: 200,
        body: publicationView(files, find(call), call.origin, call.query.get("embed") === "page_links"),
      }),
    },
    {
      method: "DELETE",
      path: `${PUBLICATIONS}/:id`,
      answer(call) {
        // find throws a 404 for another contract's publication before anything is deleted. If
        // processing is still running, the publisher drops its outcome.
        publications.delete(find(call).id);
        return { status: 204 };
      },
    },
  ];
}

/** "contains(tags,name=value)" is unescaped in the query, so query parsing splits it at the equals sign. */
function readTag(query: URLSearchParams): { name: string; value: string } | undefined {
  // contains(tags,objectId=o-1) arrives as the key "contains(tags,objectId" and the value "o-1)",
  // so the closing bracket is cut off the value.
  for (const [key, rest] of query) {
    const name = /^contains\(tags,(.+)$/.exec(key)?.[1];
    if (name && rest.endsWith(")")) return { name, value: rest.slice(0, -1) };
    if (name) throw malformed("The query must read contains(tags,name=value)");
  }
  return undefined;
}

/**
 * Signs, fractions and an empty value are refused; only an absent parameter takes the default.
 */
function count(query: URLSearchParams, name: string, missing: number): number {
  const text = query.get(name) ?? String(missing);
  if (/^\d+$/.test(text)) return Number(text);
  throw malformed(`${name} must be a whole number from 0`);
}
