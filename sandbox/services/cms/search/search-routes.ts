/*
 * Answers a search over the objects of one type, together with counts for the sidebar of a result
 * list. The library filters and sorts first, then the test that `readQuery` makes narrows the list
 * while keeping its order. Facets are counted over everything found, before `pageOf` makes the
 * page, so they don't depend on the page asked for.
 */
import type { Route } from "#sandbox/kernel";
import { digitsOf, isNumeric } from "#sandbox/kernel";
import type { Field } from "#sandbox/services/filter";
import { json, pageOf } from "../list.ts";
import type { ContentObject } from "../objects/content-object.ts";
import { objectFields } from "../objects/object-fields.ts";
import { objectView } from "../objects/object-view.ts";
import type { Subscriptions } from "../subscription.ts";
import { readQuery } from "./query.ts";
import { findIndexed, termReader } from "./terms.ts";

/** The search index: words and patterns over all attributes, with counts of the values found. */
export function searchRoutes(subscriptions: Subscriptions): Route[] {
  return [
    {
      method: "GET",
      path: "/cms/search/:category/:type",
      answer(call) {
        const { definitions, library } = subscriptions.of(call.caller);
        const { query, params, origin } = call;
        const type = definitions.type(params.type as string).id;
        const fields = objectFields(definitions, definitions.withSubtypes(type), undefined);
        const readTerm = termReader(definitions, fields);
        const asked = query.get("query")?.trim();
        const all = library.listType(type, query.get("filter") || null, query.get("sortby") || null);
        const found = asked ? all.filter(readQuery(asked, readTerm)) : all;

        const facets: Record<string, Record<string, number>> = {};
        for (const name of query.getAll("facet-field")) {
          // A facet may be named as in the index or by the plain field name. An unknown name gets
          // an empty count, whereas an unknown field in a query is refused.
          const field = findIndexed(definitions, fields, name) ?? fields.find(name);
          facets[name] = field ? countValues(found, field) : {};
        }
        const queries = query.getAll("facet-query");
        // Counts within what the main query found, not within the whole type. One unreadable facet
        // query fails the request with a 400.
        facets.facet_queries = Object.fromEntries(
          queries.map((text) => [text, found.filter(readQuery(text, readTerm)).length]),
        );
        return json(200, { ...pageOf(call, found, (object) => objectView(library, object, origin)), facets });
      },
    },
  ];
}

/** The most frequent values first. People count by their address, which is read with their id behind it. */
function countValues(
  objects: ContentObject[],
  { dataType, read }: Field<ContentObject>,
): Record<string, number> {
  const counts = new Map<string, number>();
  for (const object of objects) {
    // `flat` lets single and repeating values take the same path. For two people the places are 0
    // address, 1 id, 2 address, 3 id, so places 1 and 3 are passed over. The place must come from
    // the full list: dropping empty values beforehand would shift it.
    for (const [place, value] of [read(object)].flat().entries()) {
      if (value === undefined || value === null || (dataType === "user" && place % 2 === 1)) continue;
      const text = isNumeric(value) ? digitsOf(value) : String(value);
      counts.set(text, (counts.get(text) ?? 0) + 1);
    }
  }
  return Object.fromEntries([...counts].sort(([, a], [, b]) => b - a));
}
