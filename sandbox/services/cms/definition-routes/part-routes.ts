/*
 * Builds the four routes that list, add, replace and remove the entries of one list inside a
 * definition, with everything specific to that list supplied as a Part. Handlers first locate the
 * definition and, where the path has an id, its entry. Changes then derive a whole new list from
 * part.read and hand it to save, which checks the names before storing the rewritten definition.
 * Listing skips save and shows what part.list gives.
 */
import { type Answer, bodyFields, type Call, type Fields, HttpError, type Route } from "#sandbox/kernel";
import { plainFields } from "#sandbox/services/filter";
import type { Definition } from "../definitions/definition.ts";
import { json, listAnswer } from "../list.ts";
import type { Subscription, Subscriptions } from "../subscription.ts";
import type { DefinitionStore } from "./definition-stores.ts";
import { refuseDuplicates } from "./reading.ts";

/** A list inside a definition whose entries are read, added, changed and removed one by one. */
export interface Part<D extends Definition, P extends { id: string }> {
  path: string;
  /**
   * Must give the same entry objects on repeated calls for one definition. The PUT and DELETE
   * routes find the entry in a first call and match it by identity in a second; with fresh copies
   * they would change nothing.
   */
  read(definition: D): P[];
  write(definition: D, parts: P[]): D;
  /** What callers see, which may be more than can be changed here. */
  list(subscription: Subscription, definition: D): unknown[];
  /** Makes an entry from a body. With an id it takes the place of the entry that has it. */
  make(subscription: Subscription, definition: D, given: Fields, before?: P): P;
  nameOf(part: P): string;
  /**
   * Runs after the shortened list is stored, and receives the definition as it was found before
   * the save.
   */
  removed?(subscription: Subscription, definition: D, part: P): void;
}

export function partRoutes<D extends Definition, P extends { id: string }>(
  subscriptions: Subscriptions,
  definitionStore: DefinitionStore<D>,
  part: Part<D, P>,
): Route[] {
  const all = `${definitionStore.path}/:name/${part.path}`;
  const one = `${all}/:id`;
  const locate = ({ caller, params }: Call) => {
    const subscription = subscriptions.of(caller);
    const definition = definitionStore.find(subscription, params.name as string);
    const entry = part.read(definition).find(({ id }) => id === params.id);
    // The collection path has no id, so a missing entry is an error only for paths that name one.
    // This check is also what makes the cast to P in the DELETE route hold.
    if (params.id !== undefined && !entry) {
      throw new HttpError(404, `${definition.id} has no ${params.id} among its own ${part.path}`, {
        errorCode: "NOT_FOUND",
      });
    }
    return { subscription, definition, entry };
  };
  const save = (call: Call, definition: D, parts: P[]): void => {
    // Checks the complete new list, so a replacement may keep its own name but can't take that of
    // a sibling. A clash throws before anything is stored.
    refuseDuplicates(parts.map(part.nameOf));
    definitionStore.put(subscriptions.of(call.caller), part.write(definition, parts), call.caller.userId);
  };
  return [
    {
      method: "GET",
      path: all,
      answer(call): Answer {
        const { subscription, definition } = locate(call);
        return listAnswer(
          call,
          part.list(subscription, definition) as object[],
          plainFields({}),
          (entry) => entry,
        );
      },
    },
    {
      method: "POST",
      path: all,
      async answer(call) {
        const { subscription, definition } = locate(call);
        const made = part.make(subscription, definition, await bodyFields(call));
        save(call, definition, [...part.read(definition), made]);
        return json(201, made);
      },
    },
    {
      method: "PUT",
      path: one,
      async answer(call) {
        const { subscription, definition, entry } = locate(call);
        const made = part.make(subscription, definition, await bodyFields(call), entry);
        save(
          call,
          definition,
          part.read(definition).map((other) => (other === entry ? made : other)),
        );
        return json(200, made);
      },
    },
    {
      method: "DELETE",
      path: one,
      answer(call) {
        const { subscription, definition, entry } = locate(call);
        save(
          call,
          definition,
          part.read(definition).filter((other) => other !== entry),
        );
        part.removed?.(subscription, definition, entry as P);
        return { status: 204 };
      },
    },
  ];
}
