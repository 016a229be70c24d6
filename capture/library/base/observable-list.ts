/*
 * Keeps items in order and tells subscribers of each insertion and removal. The adding methods end
 * in `insertRange` and the deleting ones in `deleteRange`. These two change the array first and
 * then send a single change, so a listener already sees the new state. A call that adds or removes
 * nothing sends nothing.
 */
import { readList, readRecord } from "#base/json";
import { type JsonCapable, type JsonTarget, type JsonType, toJsonValue } from "./json.ts";
import { Stream } from "./stream.ts";

export interface ListChange<Item> {
  modification: "Added" | "Deleted";
  items: readonly Item[];
}

/** An ordered list that announces its changes. */
export class ObservableList<Item> implements Iterable<Item>, JsonCapable {
  readonly changed = new Stream<ListChange<Item>>();
  #items: Item[] = [];

  /** Without a `contentType`, JSON entries are taken as they are. */
  constructor(public contentType?: JsonType<Item>) {}

  get length(): number {
    return this.#items.length;
  }

  [Symbol.iterator](): Iterator<Item> {
    return this.#items.values();
  }

  get(index: number): Item | undefined {
    return this.#items[index];
  }

  /** A copy that later changes don't touch. */
  toDetachArray(): Item[] {
    return [...this.#items];
  }

  getByPredicate(test: (item: Item) => boolean): Item | undefined {
    return this.#items.find(test);
  }

  getByValue(item: Item): Item | undefined {
    return this.getByPredicate((candidate) => candidate === item);
  }

  getByProp<Key extends keyof Item>(property: Key, value: Item[Key]): Item | undefined {
    return this.getByPredicate((item) => item[property] === value);
  }

  /** -1 when no item has this uid. */
  getIndexByUid(uid: number): number {
    return this.#items.findIndex((item) => readRecord(item).uid === uid);
  }

  add(item: Item): void {
    this.addRange([item]);
  }

  addRange(items: Iterable<Item>): void {
    this.insertRange(this.length, items);
  }

  insertRange(index: number, items: Iterable<Item>): void {
    // Copied because the items are used twice, for the splice and for the announcement; a
    // generator would be spent after the first use.
    const added = [...items];
    this.#items.splice(index, 0, ...added);
    if (added.length) this.changed.next({ modification: "Added", items: added });
  }

  /** A negative index deletes nothing. */
  deleteRange(index: number, count: number): void {
    // `splice` would count a negative index from the end, so the -1 of a failed search would
    // remove the last item.
    const items = index < 0 ? [] : this.#items.splice(index, count);
    if (items.length) this.changed.next({ modification: "Deleted", items });
  }

  deleteByValue(item: Item): void {
    this.deleteRange(this.#items.indexOf(item), 1);
  }

  deleteByUid(uid: number): void {
    this.deleteRange(this.getIndexByUid(uid), 1);
  }

  clear(): void {
    this.deleteRange(0, this.length);
  }

  toJson(target?: JsonTarget): unknown[] {
    return this.#items.map((item) => toJsonValue(item, target));
  }

  fromJson(json: unknown, target?: JsonTarget): this {
    const Type = this.contentType;
    // Built before the list is cleared, so a constructor that throws leaves the old items in
    // place. Listeners then get one "Deleted" and one "Added" change, each only if it has items.
    const items = readList(json).map((entry) => (Type ? new Type(entry, target) : (entry as Item)));
    this.clear();
    this.addRange(items);
    return this;
  }
}
