import {
  hasSameMembers,
  isRecord,
  type JsonRecord,
  readRecord,
  readText,
  rowIdOf,
  sortedJson,
} from "#base/json";

/** A value that the user and somebody else have changed, each in another way. */
export interface ContestedValue {
  label: string;
  theirs: unknown;
  own: unknown;
}

export interface MergedData {
  value: unknown;
  contested: ContestedValue[];
}

/**
 * Puts what the user has changed in a JSON value on top of the `latest` one, which somebody else may have stored since
 * `original` was read. Objects are merged by their members, and lists by their rows. A contested value is the user's.
 *
 * @param path where the value stands, such as "order.parts[1]"
 */
export function mergeData(original: unknown, edited: unknown, latest: unknown, path = ""): MergedData {
  if (hasSameMembers(edited, original) || hasSameMembers(edited, latest))
    return { value: latest, contested: [] };
  if (hasSameMembers(original, latest)) return { value: edited, contested: [] };
  if (isRecord(edited) && isRecord(latest)) return mergeMembers(readRecord(original), edited, latest, path);
  // The first rows join like later ones. Plain values may belong together, such as coordinates.
  const before = [edited, latest].every(isListOfRows) ? (original ?? []) : original;
  const merged =
    Array.isArray(before) && Array.isArray(edited) && Array.isArray(latest)
      ? mergeLists(before, edited, latest, path)
      : null;
  return merged ?? { value: edited, contested: [{ label: path, theirs: latest, own: edited }] };
}

const isListOfRows = (value: unknown): boolean => Array.isArray(value) && value.every(isRecord);

function mergeMembers(
  original: JsonRecord,
  edited: JsonRecord,
  latest: JsonRecord,
  path: string,
): MergedData {
  const members = Object.keys({ ...latest, ...edited }).map(
    (name) =>
      [name, mergeData(original[name], edited[name], latest[name], path ? `${path}.${name}` : name)] as const,
  );
  return {
    value: Object.fromEntries(
      members.filter(([, { value }]) => value !== undefined).map(([name, { value }]) => [name, value]),
    ),
    contested: members.flatMap(([, { contested }]) => contested),
  };
}

/** A changed list, compared with the one that both have begun with. */
interface ChangedList {
  entries: readonly unknown[];
  /** The place that each entry had in the original, or `isNew`. */
  origins: number[];
  /** The entries' places by those that they had. */
  places: ReadonlyMap<number, number>;
  /** A row that had no id may be among the new ones, changed and moved. */
  mayHideRows: boolean;
  arrangement: Arrangement;
}

const isNew = -1;

type IdOf = (row: unknown) => unknown;

/** Forms give each row an id of their own. Others may have one as a value, unless that occurs twice in a list. */
function idOfRows(lists: readonly (readonly unknown[])[]): IdOf {
  const idOf = (row: unknown) => rowIdOf(row) ?? (readText(readRecord(row).id || "") || undefined);
  return lists.some((list) => hasDoubleIds(list, idOf)) ? rowIdOf : idOf;
}

/** What has been done to the order of a list, the least first. */
enum Arrangement {
  Kept,
  /** New entries stand between the others. */
  Filled,
  Moved,
}

/** Null if it can't be told which entries of the lists are the same. */
export function mergeLists(
  original: readonly unknown[],
  edited: readonly unknown[],
  latest: readonly unknown[],
  path = "",
): MergedData | null {
  const idOf = idOfRows([original, edited, latest]);
  const [own, theirs] = [compare(original, edited, idOf), compare(original, latest, idOf)];
  if (!own || !theirs || haveOtherOrders(own, theirs)) return null;
  const merged = original.map((entry, at) =>
    mergeData(entry, entryOf(own, at), entryOf(theirs, at), `${path}[${at}]`),
  );
  const isHidden = (list: ChangedList, at: number) =>
    list.mayHideRows && !list.places.has(at) && idOf(original[at]) === undefined;
  const isUnclear = merged.some(
    ({ contested }, at) =>
      (isHidden(own, at) || isHidden(theirs, at)) &&
      (contested.length > 0 || !(own.places.has(at) || theirs.places.has(at))),
  );
  if (isUnclear) return null;

  const [base, other] = own.arrangement > theirs.arrangement ? [own, theirs] : [theirs, own];
  const arranged = base.origins.map((origin, at) =>
    origin === isNew ? base.entries[at] : merged[origin]?.value,
  );
  const restored = merged.filter((_, at) => !base.places.has(at)).map(({ value }) => value);
  return {
    value: [...arranged, ...restored, ...without(newEntries(other), newEntries(base))].filter(
      (entry) => entry !== undefined,
    ),
    contested: merged.flatMap(({ contested }) => contested),
  };
}

const entryOf = ({ entries, places }: ChangedList, origin: number): unknown =>
  entries[places.get(origin) ?? isNew];

const newEntries = ({ entries, origins }: ChangedList): unknown[] =>
  entries.filter((_, at) => origins[at] === isNew);

/** Each of the `others` stands for one equal entry. */
function without(entries: unknown[], others: unknown[]): unknown[] {
  const left = others.map(sortedJson);
  return entries.filter((entry) => {
    const at = left.indexOf(sortedJson(entry));
    if (at >= 0) left.splice(at, 1);
    return at < 0;
  });
}

/** Whether both have moved entries, each in another way. */
function haveOtherOrders(own: ChangedList, theirs: ChangedList): boolean {
  if (own.arrangement !== Arrangement.Moved || theirs.arrangement !== Arrangement.Moved) return false;
  const orderOf = (one: ChangedList, other: ChangedList) =>
    one.origins.filter((origin) => origin !== isNew && other.places.has(origin));
  return String(orderOf(own, theirs)) !== String(orderOf(theirs, own));
}

/**
 * Rows are the same if they have the same id, or without ids the same members. A changed row without an id is one of those
 * that stood between the same neighbors. Of plain values it can only be told that some were added at the end.
 */
function compare(original: readonly unknown[], entries: readonly unknown[], idOf: IdOf): ChangedList | null {
  const hasGrown = hasSameMembers(entries.slice(0, original.length), original);
  const hasIds = !hasDoubleIds(original, rowIdOf) && !hasDoubleIds(entries, rowIdOf);
  if (!hasGrown && !(hasIds && [...original, ...entries].every(isRecord))) return null;
  const [before, now] = [original, entries].map((list) =>
    list.map((row) => sortedJson(idOf(row) ?? row)),
  ) as [string[], string[]];
  const left = new Map<string, number[]>();
  for (const [at, key] of before.entries())
    if (now[at] !== key) left.set(key, [...(left.get(key) ?? []), at]);
  const found = now.map((key, at) => (before[at] === key ? at : (left.get(key)?.shift() ?? isNew)));
  const origins = findChanged(found, original, entries, idOf);
  return {
    entries,
    origins,
    places: new Map(origins.map((origin, at) => [origin, at])),
    mayHideRows: origins.some((origin, at) => origin === isNew && rowIdOf(entries[at]) === undefined),
    arrangement: arrangementOf(origins),
  };
}

/** The places of all rows, by those of the unchanged ones. Changed rows have kept their order. */
function findChanged(
  found: readonly number[],
  original: readonly unknown[],
  entries: readonly unknown[],
  idOf: IdOf,
): number[] {
  const origins = [...found];
  const known = new Set(found);
  const left = [...original.keys()].filter((at) => !known.has(at) && rowIdOf(original[at]) === undefined);
  let start = 0;
  for (const [at, entry] of entries.entries()) {
    if (origins[at] === isNew && rowIdOf(entry) === undefined) {
      const next = origins.findIndex((origin, place) => place > at && origin !== isNew);
      const end = origins[next] ?? original.length;
      const others = entries.slice(at + 1, next < 0 ? undefined : next).filter((row) => !rowIdOf(row));
      const places = left.filter((place) => place >= start && place < end);
      // The other changed rows need a place, too.
      const free = places.slice(0, Math.max(places.length - others.length, 1));
      const likeness = free.map((place) => likenessOf(original[place], entry, idOf));
      const best = likeness.indexOf(Math.max(...likeness));
      const isClear = likeness.lastIndexOf(likeness[best] ?? 0) === best;
      if (isClear && Number.isFinite(likeness[best])) origins[at] = free[best] ?? isNew;
    }
    const origin = origins[at] ?? isNew;
    if (origin !== isNew) start = origin + 1;
  }
  return origins;
}

/** How many more cells are kept than changed, of those that were filled; -Infinity if the rows can't be the same. */
function likenessOf(a: unknown, b: unknown, idOf: IdOf): number {
  // It may have got its id since.
  if (idOf(a) !== undefined && idOf(b) !== undefined) return -Infinity;
  const [before, now] = [readRecord(a), readRecord(b)];
  const filled = Object.keys(before).filter((name) => (before[name] ?? "") !== "");
  const kept = filled.filter((name) => hasSameMembers(before[name], now[name])).length;
  const changed = filled.length - kept;
  return kept >= changed || changed <= 1 ? kept - changed : -Infinity;
}

function hasDoubleIds(list: readonly unknown[], idOf: IdOf): boolean {
  const ids = list.map(idOf).filter((id) => id !== undefined);
  return new Set(ids).size < ids.length;
}

function arrangementOf(origins: number[]): Arrangement {
  const isSorted = (places: number[]) =>
    places.every((place, at) => at === 0 || place > (places[at - 1] ?? 0));
  const known = origins.filter((origin) => origin !== isNew);
  if (!isSorted(known)) return Arrangement.Moved;
  return origins.slice(0, known.length).includes(isNew) ? Arrangement.Filled : Arrangement.Kept;
}
