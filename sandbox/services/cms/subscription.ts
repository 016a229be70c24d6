/*
 * Opens the data of a contract and hands out the same open bundle from then on. `Subscriptions.in`
 * finds or makes the instance for a store, and its `of` finds or opens the bundle for the caller's
 * contract. Sharing works on both levels, so code that starts from the same store and contract
 * holds the same library, bin and history objects.
 */
import type { Caller, Collection, Store } from "#sandbox/kernel";
import { type Hold, holdsIn, policiesIn, type RetentionPolicy } from "#sandbox/services/retention";
import { Files } from "#sandbox/services/storage";
import { systemAccount } from "#sandbox/tenant";
import type { Acl } from "./acl.ts";
import { Definitions } from "./definitions/definitions.ts";
import { History } from "./history.ts";
import { Bin } from "./objects/bin.ts";
import type { ContentObject } from "./objects/content-object.ts";
import { Library } from "./objects/library.ts";

/** The content service's data for one subscription, and its access to storage and retention. */
export interface Subscription {
  definitions: Definitions;
  library: Library;
  bin: Bin;
  history: History;
  acls: Collection<Acl>;
  /**
   * Opened for the store as a whole, while the other members are opened for the contract.
   */
  files: Files;
  policies: Collection<RetentionPolicy>;
  holds: Collection<Hold>;
}

/** The content of all subscriptions in a store, each opened when it is first asked for. */
export class Subscriptions {
  /**
   * Weak keys let a store that nobody else holds be collected along with its subscriptions,
   * although these refer back to it.
   */
  static readonly #known = new WeakMap<Store, Subscriptions>();
  readonly #store: Store;
  readonly #open = new Map<string, Subscription>();

  /**
   * Private, so that `in` is the only way to an instance. A second one for the same store would
   * open each contract anew, with separate objects.
   */
  private constructor(store: Store) {
    this.#store = store;
  }

  /** Services that work on the same content share it, so that each sees what another changes. */
  static in(store: Store): Subscriptions {
    const subscriptions = Subscriptions.#known.get(store) ?? new Subscriptions(store);
    Subscriptions.#known.set(store, subscriptions);
    return subscriptions;
  }

  of({ contractId }: Pick<Caller, "contractId">): Subscription {
    let subscription = this.#open.get(contractId);
    if (!subscription) {
      subscription = open(this.#store, contractId);
      // Kept only after `open` has succeeded; if it throws, the next call tries again.
      this.#open.set(contractId, subscription);
    }
    return subscription;
  }
}

function open(store: Store, contractId: string): Subscription {
  // The definitions come first because the library is built with them.
  const definitions = new Definitions(store, contractId);
  const library = new Library(store, contractId, definitions);
  // Put only when missing, so opening a store that already holds content leaves its root folder as
  // it is.
  if (!library.find(library.rootId)) library.put(rootFolder(library.rootId));
  return {
    definitions,
    library,
    bin: new Bin(store, contractId),
    history: new History(store, contractId),
    acls: store.collection(`cms/${contractId}/acls`),
    files: new Files(store),
    policies: policiesIn(store, contractId),
    holds: holdsIn(store, contractId),
  };
}

/**
 * The top of the tree: it has no parent, and the system account stands as its creator and owner.
 */
function rootFolder(id: string): ContentObject {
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
