import { hasSameMembers } from "#base/json";
import { mergeLists } from "./merge-data.ts";

export interface MergedEdits<Values> {
  /** The latest values with the user's edits on top. */
  values: Values;
  /** Names of the values that both have changed, each in another way. Without an original, all that differ. */
  contested: (keyof Values & string)[];
}

/**
 * Puts what the user has changed on top of the `latest` values, which somebody else may have stored since `original` was
 * read.
 */
export function mergeEdits<Values extends object>(
  original: Values | null,
  edited: Values,
  latest: Values,
): MergedEdits<Values> {
  const names = Object.keys({ ...latest, ...edited }) as (keyof Values & string)[];
  const own = names.filter(
    (name) =>
      !(original && hasSameMembers(original[name], edited[name])) &&
      !hasSameMembers(latest[name], edited[name]),
  );
  const values = { ...latest };
  const contested: typeof own = [];
  for (const name of own) {
    const isLatest = original !== null && hasSameMembers(original[name], latest[name]);
    const joined = isLatest ? null : joinLists(original?.[name], edited[name], latest[name]);
    values[name] = (joined as Values[typeof name] | null) ?? edited[name];
    if (!isLatest && !joined) contested.push(name);
  }
  return { values, contested };
}

const isPlainList = (value: unknown): value is unknown[] =>
  Array.isArray(value) && value.every((entry) => typeof entry !== "object");

/** A list with the entries that both have added at its end; null where one has done more than that. */
function joinLists(original: unknown, edited: unknown, latest: unknown): unknown {
  if (!isPlainList(original) || !isPlainList(edited) || !isPlainList(latest)) return null;
  return mergeLists(original, edited, latest)?.value ?? null;
}
