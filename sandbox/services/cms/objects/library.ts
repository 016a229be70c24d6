import { type Collection, HttpError, type Store } from "#sandbox/kernel";
import { type Condition, type Fields, readFilter, sort } from "#sandbox/services/filter";
import type { Definitions } from "../definitions/definitions.ts";
import { type ContentObject, parentsOf, seriesOf } from "./content-object.ts";
import { objectFields } from "./object-fields.ts";
import { ObjectIndex } from "./object-index.ts";

/** Name under which callers reach the root folder without knowing its id. */
const ROOT_ALIAS = "subscription-root";
const KEPT_RESULTS = 24;

interface Result {
  revision: number;
  objects: ContentObject[];
}

/** The content objects of one subscription. */
export class Library {
  readonly rootId: string;
  readonly #records: Collection<ContentObject>;
  readonly #definitions: Definitions;
  readonly #index = new ObjectIndex();
  /** Cache of recent sorted lists, which makes paging through a large folder cheap. */
  readonly #results = new Map<string, Result>();

  constructor(store: Store, contractId: string, definitions: Definitions) {
    this.rootId = `root-${contractId}`;
    this.#definitions = definitions;
    this.#records = store.collection(`cms/${contractId}/objects`);
    for (const object of this.#records.values()) this.#index.put(object);
  }

  find(id: string): ContentObject | undefined {
    return this.#records.get(id === ROOT_ALIAS ? this.rootId : id);
  }

  get(id: string): ContentObject {
    const object = this.find(id);
    if (!object) throw new HttpError(404, `There is no object ${id}`, { errorCode: "OBJECT_NOT_FOUND" });
    return object;
  }

  put(object: ContentObject): void {
    this.#index.put(object, this.#records.get(object.id));
    this.#records.put(object.id, object);
  }

  remove(object: ContentObject): void {
    this.#index.remove(object);
    this.#records.delete(object.id);
  }

  /** In all versions. */
  all(): ContentObject[] {
    return [...this.#records.values()];
  }

  /** A folder's children, including older versions and links. */
  children(folderId: string): ContentObject[] {
    return [...this.#index.folder(folderId).objects.values()];
  }

  /** All versions of a file, the oldest first. Other objects have one. */
  versions(object: ContentObject): ContentObject[] {
    const series = seriesOf(object);
    const first = this.#records.get(series);
    return [...(first ? [first] : []), ...this.#index.laterVersions(series)];
  }

  /** Ids of the folders above, from the root down. An object that is linked has a chain for each folder. */
  ancestors(object: ContentObject): string[][] {
    const parents = parentsOf(object);
    return parents.length ? parents.map((parent) => this.#path(parent)) : [[]];
  }

  /** A folder's children, folders first, by name unless another order is given. */
  listFolder(id: string, filter: string | null, order: string | null): ContentObject[] {
    const { objects, revision: own } = this.#index.folder(id);
    const by = order ?? "name asc";
    // All of it is sorted once for each order, since that takes far longer than to filter it.
    const sorted = this.#recall([id, by], own, () => {
      const all = sort([...objects.values()], by, this.#fields("cms_any"));
      return [...all.filter(isContainer), ...all.filter((object) => !isContainer(object))];
    });
    const revision = filter?.includes("IN_TREE") ? this.#index.revision : own;
    return this.#recall([id, by, filter], revision, () => this.#select("cms_any", filter, () => sorted));
  }

  /** Objects of a type and of those that extend it. */
  listType(name: string, filter: string | null = null, order: string | null = null): ContentObject[] {
    return this.#recall([name, order, filter], this.#index.revision, () => {
      const found = this.#select(name, filter, (types, condition) => this.#candidates(types, condition));
      return order ? sort(found, order, this.#fields(name)) : found;
    });
  }

  listVersions(object: ContentObject, filter: string | null, order: string | null): ContentObject[] {
    const fields = this.#fields(object.type);
    const versions = this.versions(object);
    const found = filter ? versions.filter(readFilter(filter, fields).test) : versions;
    return order ? sort(found, order, fields) : found;
  }

  /** The latest versions of what a retention policy or a hold keeps. */
  listKept(): ContentObject[] {
    return this.all().filter(({ latest, policies, holds }) => latest && (policies?.length || holds?.length));
  }

  /** A container with all its descendants. */
  tree(container: ContentObject): ContentObject[] {
    const found = [container];
    for (const object of found) {
      if (!isContainer(object)) continue;
      for (const child of this.#index.folder(object.id).objects.values()) {
        if (child.parent_folder_id === object.id) found.push(child);
      }
    }
    return found;
  }

  /** A cached list, recomputed if its members have changed. */
  #recall(request: (string | null)[], revision: number, find: () => ContentObject[]): ContentObject[] {
    const key = JSON.stringify(request);
    const known = this.#results.get(key);
    const result = known?.revision === revision ? known : { revision, objects: find() };
    this.#results.delete(key);
    this.#results.set(key, result);
    if (this.#results.size > KEPT_RESULTS) this.#results.delete(this.#results.keys().next().value as string);
    return result.objects;
  }

  /** Objects of a type that pass a filter. Where it doesn't ask for versions, these are the latest. */
  #select(
    type: string,
    expression: string | null,
    candidates: (types: Set<string>, condition?: Condition) => Iterable<ContentObject>,
  ): ContentObject[] {
    const types = this.#definitions.withSubtypes(type);
    const filter = expression ? readFilter(expression, this.#fields(type)) : undefined;
    const latestOnly = !(filter && asksFor(filter.condition, "latest"));
    const found: ContentObject[] = [];
    for (const object of candidates(types, filter?.condition)) {
      if (types.has(object.type) && (!latestOnly || object.latest) && (!filter || filter.test(object))) {
        found.push(object);
      }
    }
    return found;
  }

  #fields(type: string): Fields<ContentObject> {
    const types = this.#definitions.withSubtypes(type);
    return objectFields(this.#definitions, types, (scope, id) => this.#inside(scope, id));
  }

  /** The objects of some types that a condition can match: fewer than all where it names a folder or ids. */
  *#candidates(types: Set<string>, condition?: Condition): Iterable<ContentObject> {
    const parts = condition?.kind === "and" ? condition.parts : condition ? [condition] : [];
    for (const part of parts) {
      if (part.kind === "folder") return yield* this.#index.folder(this.get(part.id).id).objects.values();
      if (part.kind !== "comparison" || part.letters || part.operator !== "eq") continue;
      const ids = new Set(part.values.map(({ text }) => text));
      if (part.name === "parent_folder_id") {
        for (const id of ids) yield* this.#index.folder(id).objects.values();
        return;
      }
      if (part.name === "id") {
        for (const id of ids) {
          const object = this.#records.get(id);
          if (object) yield object;
        }
        return;
      }
    }
    for (const type of types) yield* this.#index.type(type).objects.values();
  }

  #inside(scope: "tree" | "folder", folder: string): (object: ContentObject) => boolean {
    const { id } = this.get(folder);
    if (scope === "folder") return (object) => parentsOf(object).includes(id);
    const known = new Map<string, boolean>([[id, true]]);
    const isInside = (at: string): boolean => {
      let inside = known.get(at);
      if (inside === undefined) {
        const parent = this.#records.get(at);
        inside = !!parent && parentsOf(parent).some(isInside);
        known.set(at, inside);
      }
      return inside;
    };
    return (object) => parentsOf(object).some(isInside);
  }

  #path(id: string): string[] {
    const parent = this.#records.get(id)?.parent_folder_id;
    return parent ? [...this.#path(parent), id] : [id];
  }
}

export function isContainer({ category }: ContentObject): boolean {
  return category === "folder" || category === "case";
}

function asksFor(condition: Condition, name: string): boolean {
  if (condition.kind === "comparison") return condition.name === name;
  return "parts" in condition && condition.parts.some((part) => asksFor(part, name));
}
