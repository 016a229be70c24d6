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
 * Rows are the same if they have the same id, or without ids the same members. A changed row without an id is known by
 * its place and what it has kept, as long as no other one has left its own place. Of plain values it can only be told
 * that some were added at the end.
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
  const isStill =
    entries.length >= original.length && found.every((origin, at) => origin === isNew || origin === at);
  // To remove a row would have moved those behind it.
  const lastKept = found.findLastIndex((origin, at) => origin === at);
  const origins = found.map((origin, at) =>
    isStill &&
    origin === isNew &&
    at < original.length &&
    isAlike(original[at], entries[at], idOf, at < lastKept)
      ? at
      : origin,
  );
  return {
    entries,
    origins,
    places: new Map(origins.map((origin, at) => [origin, at])),
    mayHideRows: origins.some((origin, at) => origin === isNew && rowIdOf(entries[at]) === undefined),
    arrangement: arrangementOf(origins),
  };
}

/**
 * Whether one row can come from the other. It may have got its id since. Cells that were empty tell nothing.
 *
 * @param isHeld whether the row can't have been removed, so that a single cell is enough
 */
function isAlike(a: unknown, b: unknown, idOf: IdOf, isHeld: boolean): boolean {
  const [before, now] = [readRecord(a), readRecord(b)];
  const isKept = (name: string) => hasSameMembers(before[name], now[name]);
  const filled = Object.keys(before);
  const kept = filled.filter(isKept).length;
  return (
    rowIdOf(a) === undefined &&
    rowIdOf(b) === undefined &&
    (idOf(a) === undefined || idOf(b) === undefined) &&
    (kept >= filled.length / 2 ||
      (isHeld && kept > 0) ||
      Object.keys({ ...before, ...now }).filter((name) => !isKept(name)).length <= 1)
  );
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
