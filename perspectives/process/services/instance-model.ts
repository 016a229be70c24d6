import { type JsonRecord, readRecord, readText } from "#base/json";
import { mapResult, type Result, success } from "#base/result";
import { readAll } from "#content/workflow";
import { expectJson, request, serviceRequest } from "#shell/net";
import type { ServiceFamily } from "./family.ts";
import type { ProcessInstance } from "./instance.ts";

/** The model version that an instance runs; null if it isn't stored. The caller reports a failure. */
export async function readInstanceModel(
  family: ServiceFamily,
  instance: ProcessInstance,
  signal?: AbortSignal,
): Promise<Result<JsonRecord | null>> {
  const id = await findModelId(family, instance, signal);
  if (!id.ok || id.data === "") return mapResult(id, () => null);
  return request(
    serviceRequest("get", `${family.models.path}/${encodeURIComponent(id.data)}?modelType=json`, { signal }),
    expectJson(({ modelContent }) => (modelContent ? readRecord(modelContent) : null)),
    { quiet: true },
  );
}

/** The version that the instance runs or, if the service doesn't tell which that is, the latest of its name. */
async function findModelId(
  family: ServiceFamily,
  { definitionId, definitionName }: ProcessInstance,
  signal?: AbortSignal,
): Promise<Result<string>> {
  const { path, listName } = family.models;
  const read = (isLatest: boolean, filter: string) =>
    readAll(`${path}?latestVersion=${isLatest}&offset=0&count=1000&${filter}`, listName, readRecord, {
      signal,
      quiet: true,
    });
  const [key = "", version] = definitionId.split(":");
  if (version !== undefined) {
    const versions = await read(false, `key=${encodeURIComponent(key)}`);
    if (!versions.ok) return versions;
    const own =
      versions.data.find((row) => row[family.definitionId] === definitionId) ??
      versions.data.find((row) => row.key === key && readText(row.version) === version);
    if (own) return success(readText(own.id));
  }
  if (definitionName === "") return success("");
  const named = await read(true, `name=${encodeURIComponent(definitionName)}`);
  return mapResult(named, ([latest]) => readText(latest?.id));
}
