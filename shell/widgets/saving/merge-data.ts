import { hasSameMembers, isRecord, type JsonRecord, readRecord, rowIdOf } from "#base/json";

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
  const merged =
    Array.isArray(original) && Array.isArray(edited) && Array.isArray(latest)
      ? mergeLists(original, edited, latest, path)
      : null;
  return merged ?? { value: edited, contested: [{ label: path, theirs: latest, own: edited }] };
}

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

/** Null if it can't be told which entries of the lists are the same. */
export function mergeLists(
  original: readonly unknown[],
  edited: readonly unknown[],
  latest: readonly unknown[],
  path = "",
): MergedData | null {
  const [own, theirs] = [findOrigins(original, edited), findOrigins(original, latest)];
  if (!own || !theirs) return null;
  const entries = original.map((entry, at) =>
    mergeData(entry, edited[own.indexOf(at)], latest[theirs.indexOf(at)], `${path}[${at}]`),
  );
  const added = latest.filter((_, at) => theirs[at] === isNew);
  const kept = theirs.flatMap((origin, at) => (origin === isNew ? [latest[at]] : [entries[origin]?.value]));
  const restored = entries.filter((_, at) => !theirs.includes(at)).map(({ value }) => value);
  const ownAdded = edited.filter(
    (entry, at) => own[at] === isNew && !added.some((other) => hasSameMembers(other, entry)),
  );
  return {
    value: [...kept, ...restored, ...ownAdded].filter((entry) => entry !== undefined),
    contested: entries.flatMap(({ contested }) => contested),
  };
}

const isNew = -1;

/**
 * The place that each entry of a changed list had in the original. Rows are the same if they have the same id, or
 * without ids the same place while nobody has changed their number. All other lists can only have grown at the end.
 */
function findOrigins(original: readonly unknown[], list: readonly unknown[]): number[] | null {
  const places = original.map((_, at) => at);
  if (hasSameMembers(list.slice(0, original.length), original))
    return list.map((_, at) => (at < original.length ? at : isNew));
  if (![...original, ...list].every(isRecord)) return null;
  const unnamed = places.filter((at) => rowIdOf(original[at]) === undefined);
  if (unnamed.length !== list.filter((row) => rowIdOf(row) === undefined).length)
    return list.length === original.length ? places : null;
  const byId = new Map(original.map((row, at) => [rowIdOf(row), at]));
  const origins = list.map((row) =>
    rowIdOf(row) === undefined ? (unnamed.shift() as number) : (byId.get(rowIdOf(row)) ?? isNew),
  );
  const known = origins.filter((origin) => origin !== isNew);
  return new Set(known).size === known.length ? origins : null;
}
