import { type JsonRecord, readText } from "#base/json";
import { dataOr, type Result } from "#base/result";
import { expectJson } from "#shell/net";
import { readGroup, readScope } from "./directory.ts";

/** The names of the partitions that were asked for, by their ids. */
const partitionNames = new Map<string, Promise<Result<string>>>();

const readPartitionName = ({ id, providerName, name }: JsonRecord) =>
  id ? readText(providerName ?? name) : null;

export async function loadPartitionName(id: string): Promise<Result<string>> {
  const path = `/partitions/${encodeURIComponent(id)}`;
  const name = partitionNames.get(id) ?? readScope("tenant", path, expectJson(readPartitionName));
  partitionNames.set(id, name);
  if (!(await name).ok) partitionNames.delete(id);
  return name;
}

/** The name of each group, with its partition where another group has the same name. */
export function nameGroups(rows: readonly JsonRecord[]): Promise<string[]> {
  const groups = rows.map(readGroup);
  return Promise.all(
    groups.map(async ({ name, partitionId }) =>
      partitionId && groups.filter((group) => group.name === name).length > 1
        ? `${name} (${dataOr(await loadPartitionName(partitionId), partitionId)})`
        : name,
    ),
  );
}
