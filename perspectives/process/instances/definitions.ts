import { type JsonRecord, readRecord, readText } from "#base/json";
import { dataOr } from "#base/result";
import { readAll } from "#perspectives/process/services";
import { expectJson, request, serviceRequest } from "#shell/net";
import type { FilterChoice } from "#shell/widgets";

const models = "/workflow/v1/runtime/models";

/** The process definitions as filter choices. `query` may narrow them. */
export const readDefinitions = (query: string, signal?: AbortSignal) =>
  readAll(`${models}?latestVersion=true&offset=0&count=1000${query}`, "models", readChoice, { signal });

/** The model version that an instance runs. The caller reports a failure. */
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
