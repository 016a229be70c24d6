/*
 * Keeps the definitions and the library of each subscription, opened at the first request for its
 * contract and shared by later ones. A `Subscriptions` object remembers what it has opened, so
 * repeated calls of `of` with one contract id get the same object.
 */
import type { Caller, Store } from "#sandbox/kernel";
import { systemAccount } from "#sandbox/seed";
import { Definitions } from "./definitions/definitions.ts";
import { Library } from "./objects/library.ts";

/** All that the content service keeps for one subscription. */
export interface Subscription {
  definitions: Definitions;
  library: Library;
}

/** Opens the content of subscriptions, each when it is first asked for. */
export class Subscriptions {
  readonly #store: Store;
  readonly #open = new Map<string, Subscription>();

  constructor(store: Store) {
    this.#store = store;
  }

  of({ contractId }: Pick<Caller, "contractId">): Subscription {
    let subscription = this.#open.get(contractId);
    if (!subscription) {
      const definitions = new Definitions(this.#store, contractId);
      // The library needs the definitions, so they are opened first.
      const library = new Library(this.#store, contractId, definitions);
      // A new subscription gets its root folder here; one whose store already has it keeps it as
      // it is.
      if (!library.find(library.rootId)) library.put(rootFolder(library.rootId));
      subscription = { definitions, library };
      this.#open.set(contractId, subscription);
    }
    return subscription;
  }
}

function rootFolder(id: string) {
  const time = new Date().toISOString();
  return {
    id,
    category: "folder",
    type: "cms_folder",
    name: "Root",
    description: null,
    parent_folder_id: null,
    latest: true,
    created_by: systemAccount.id,
    create_time: time,
    owner: systemAccount.id,
    updated_by: systemAccount.id,
    update_time: time,
    properties: {},
  };
}
