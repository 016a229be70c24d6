import { type JsonRecord, readRecord, readText } from "#base/json";
import { dataOr } from "#base/result";
import { readAll } from "#perspectives/process/services";
import { expectJson, request, serviceRequest } from "#shell/net";
import type { FilterChoice } from "#shell/widgets";

const models = "/workflow/v1/runtime/models";

/** The processes that instances can run of, to choose from. The query may narrow them. */
export const readDefinitions = (query: string, signal?: AbortSignal) =>
  readAll(`${models}?latestVersion=true&offset=0&count=1000${query}`, "models", readChoice, { signal });

/** The model that an instance runs, which needn't be the latest. The caller words a failure. */
export async function readDefinitionModel(processDefinitionId: string): Promise<JsonRecord | null> {
  const path = `${models}/${encodeURIComponent(processDefinitionId)}?modelType=json`;
  const expected = expectJson(({ modelContent }) => {
    const model = readRecord(modelContent);
    return "childShapes" in model ? model : null;
  });
  return dataOr(await request(serviceRequest("get", path), expected, { quiet: true }), null);
}

function readChoice(value: unknown): FilterChoice | null {
  const { key, name } = readRecord(value);
  const val = readText(key);
  return val === "" ? null : { val, label: readText(name) || val };
}
