import { type JsonRecord, readRecord, readText } from "#base/json";
import { mapResult, type Result, success } from "#base/result";
import { readAll } from "#content/workflow";
import { appContext } from "#shell/context";
import { expectJson, request, serviceRequest } from "#shell/net";
import type { ServiceFamily } from "./family.ts";
import type { ProcessInstance } from "./instance.ts";

type Definition = Pick<ProcessInstance, "definitionId" | "definitionName">;

/** The models that were read last, by their versions. A version never changes. */
const knownModels = new Map<string, JsonRecord>();

const mostKnown = 20;

/** The model version that an instance runs; null if it isn't stored. The caller reports a failure. */
export async function readInstanceModel(
  family: ServiceFamily,
  definition: Definition,
  signal?: AbortSignal,
): Promise<Result<JsonRecord | null>> {
  const { baseUrl, tenantId, userId } = appContext();
  const key = JSON.stringify([baseUrl, tenantId, userId, definition.definitionId]);
  const known = knownModels.get(key);
  if (known) return success(known);
  const found = await findModel(family, definition, signal);
  if (!found.ok || found.data.id === "") return mapResult(found, () => null);
  const { id, isLatest } = found.data;
  const model = await request(
    serviceRequest("get", `${family.models.path}/${encodeURIComponent(id)}?modelType=json`, { signal }),
    expectJson(({ modelContent }) => (modelContent ? readRecord(modelContent) : null)),
    { quiet: true },
  );
  if (model.ok && model.data && !isLatest) {
    const [oldest = ""] = knownModels.keys();
    if (knownModels.size >= mostKnown) knownModels.delete(oldest);
    knownModels.set(key, model.data);
  }
  return model;
}

interface FoundModel {
  /** "" if there is none. */
  id: string;
  /** It is the latest of its name, since the service doesn't tell which version the instance runs. */
  isLatest?: true;
}

async function findModel(
  family: ServiceFamily,
  { definitionId, definitionName }: Definition,
  signal?: AbortSignal,
): Promise<Result<FoundModel>> {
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
    if (own) return success({ id: readText(own.id) });
  }
  if (definitionName === "") return success({ id: "" });
  const named = await read(true, `name=${encodeURIComponent(definitionName)}`);
  return mapResult(named, ([latest]) => ({ id: readText(latest?.id), isLatest: true }));
}
