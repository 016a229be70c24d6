import { readRecord, readText } from "#base/json";
import { mapResult } from "#base/result";
import { optionalQuery, readAll } from "#content/workflow";
import type { ServiceFamily } from "#perspectives/process/services";
import { type FilterChoice, type Load, useLoad } from "#shell/widgets";

/** The deployed models by name, as filter choices. Many people may not read them, and `ReloadDefinitions` says so in passing. */
export function useDefinitions({ models }: ServiceFamily, currentOnly: boolean): Load<FilterChoice[]> {
  const path = `${models.path}?latestVersion=true&offset=0&count=1000${optionalQuery("filterByCurrentSubscription", currentOnly)}`;
  return useLoad(path, async (signal) => {
    const choices = await readAll(path, models.listName, readChoice, { signal, quiet: true });
    return mapResult(choices, (known) => known.toSorted((a, b) => a.label.localeCompare(b.label)));
  });
}

function readChoice(value: unknown): FilterChoice | null {
  const { key, name } = readRecord(value);
  const val = readText(key);
  return val === "" ? null : { val, label: readText(name) || val };
}
