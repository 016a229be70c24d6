import { type Collection, HttpError, type Store } from "#sandbox/kernel";
import { type ContentObject, seriesOf } from "./content-object.ts";

export interface DeletedObject extends ContentObject {
  deleted_by: string;
  delete_time: string;
}

/** Deleted objects that can be restored. */
export class Bin {
  readonly #records: Collection<DeletedObject>;

  constructor(store: Store, contractId: string) {
    this.#records = store.collection(`cms/${contractId}/deleted`);
  }

  put(object: ContentObject, userId: string, time: string): void {
    this.#records.put(object.id, { ...object, deleted_by: userId, delete_time: time });
  }

  get(id: string): DeletedObject {
    const object = this.#records.get(id);
    if (!object)
      throw new HttpError(404, `There is no deleted object ${id}`, { errorCode: "OBJECT_NOT_FOUND" });
    return object;
  }

  remove({ id }: ContentObject): void {
    this.#records.delete(id);
  }

  all(): DeletedObject[] {
    return [...this.#records.values()];
  }

  /**
   * The items that were deleted directly, without contents of deleted folders, and each file's newest version
   * only.
   */
  list(): DeletedObject[] {
    const newest = new Map<string, DeletedObject>();
    for (const object of this.#records.values()) {
      const { parent_folder_id, source, target } = object;
      const holders = [parent_folder_id, source, target];
      if (holders.some((id) => id && this.#records.get(id))) continue;
      const known = newest.get(seriesOf(object));
      if (!known || Number(known.version_no) < Number(object.version_no))
        newest.set(seriesOf(object), object);
    }
    return [...newest.values()];
  }

  ofType(type: string): DeletedObject[] {
    return this.all().filter((object) => object.type === type);
  }

  versions(object: ContentObject): DeletedObject[] {
    return this.all().filter((other) => seriesOf(other) === seriesOf(object));
  }

  /** What leaves the bin with an object: its versions, or what was deleted with it from inside. */
  wholeOf(object: DeletedObject): DeletedObject[] {
    return object.category === "file" ? this.versions(object) : this.tree(object);
  }

  /** The object and all that was deleted with it from inside. */
  tree(object: DeletedObject): DeletedObject[] {
    const contents = new Map<string, DeletedObject[]>();
    for (const one of this.#records.values()) {
      if (!one.parent_folder_id) continue;
      const siblings = contents.get(one.parent_folder_id);
      if (siblings) siblings.push(one);
      else contents.set(one.parent_folder_id, [one]);
    }
    const found = [object];
    for (const { id } of found) for (const child of contents.get(id) ?? []) found.push(child);
    return found;
  }
}
