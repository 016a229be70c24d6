/*
 * Offers markups through a GraphQL endpoint. Each request runs against the shared schema with
 * resolvers made for the caller's contract, which therefore see only the markups of that contract.
 * Queries filter the stored markups by source document, and the mutation stores markups as they
 * were given.
 */
import { graphql } from "graphql";
import type { Collection, Route, Store } from "#sandbox/kernel";
import { asFields, type Fields, isFields, requireText } from "#sandbox/kernel";
import { markupSchema } from "./markup-schema.ts";

interface Markup extends Fields {
  id: string;
  type: string;
  source: string;
  page?: number;
  /**
   * Marks a markup as deleted while it remains stored.
   */
  deleted?: boolean;
  /**
   * Present on groups only; its presence is what makes a markup a group.
   */
  markups?: Markup[];
}

interface PageInput {
  input: { filter: { source: string; pageRange?: { first: number; last: number } } };
}

/** Markups: what people drew and wrote on documents. They stay when a publication goes. */
export function markupRoutes(store: Store): Route[] {
  return [
    {
      method: "POST",
      path: "/markup/api/v1/graphql",
      async answer(call) {
        const body = asFields(await call.body(), "The body");
        // Errors in the query don't throw; graphql() returns them within the result. That is why
        // they also go out with status 200.
        const result = await graphql({
          schema: markupSchema,
          source: requireText(body, "query"),
          variableValues: isFields(body.variables) ? body.variables : {},
          rootValue: resolvers(store, call.caller.contractId),
          // Must return names of types in the schema. An empty list of members still counts as a
          // group.
          typeResolver: (markup: Markup) => (markup.markups ? "Group" : "Annotation"),
        });
        return { status: 200, body: result };
      },
    },
  ];
}

/**
 * The contract is part of the collection's name, which keeps the markups of different contracts
 * apart.
 */
export function markupsIn(store: Store, contractId: string): Collection<Markup> {
  return store.collection(`publications/${contractId}/markups`);
}

/**
 * The names match the fields of Query and Mutation, because graphql() calls the function of that
 * name on the root value with the arguments first.
 */
function resolvers(store: Store, contractId: string) {
  const markups = markupsIn(store, contractId);
  const of = (source: string) => [...markups.values()].filter((markup) => markup.source === source);
  return {
    markups: ({ source, includeDeleted }: { source: string; includeDeleted?: boolean }) =>
      of(source).filter(({ deleted }) => includeDeleted || !deleted),
    // Both ends of the range count. A markup without a page is treated as being on page 0, so a
    // range of 1 to 3 leaves it out.
    markupsFiltering({ input: { filter } }: PageInput) {
      const { first, last } = filter.pageRange ?? { first: 0, last: Number.POSITIVE_INFINITY };
      return of(filter.source).filter(({ deleted, page = 0 }) => !deleted && page >= first && page <= last);
    },
    // Each markup stands for itself: those that fail are reported, and the rest are still saved.
    saveMarkups({ input }: { input: { markups: unknown[] } }) {
      const saved: { id: string }[] = [];
      const errors: { markup: { id: string } | null; error: string }[] = [];
      for (const markup of input.markups) {
        // An entry that is no object becomes an empty one and is then reported as having no id.
        const given = (isFields(markup) ? markup : {}) as Partial<Markup>;
        // Names the first gap only: with an id and a type but no source, the error is "The markup
        // has no source".
        const missing = ["id", "type", "source"].find(
          (name) => typeof given[name] !== "string" || !given[name],
        );
        if (missing) {
          errors.push({
            markup: given.id ? { id: String(given.id) } : null,
            error: `The markup has no ${missing}`,
          });
          continue;
        }
        const whole = given as Markup;
        markups.put(whole.id, whole);
        saved.push({ id: whole.id });
      }
      return { saved, errors };
    },
  };
}
