import { type JsonRecord, readRecord, readText } from "#base/json";
import { dataOr } from "#base/result";
import { optionalQuery, readAll } from "#content/workflow";
import { processFamily, type ServiceFamily } from "#perspectives/process/services";
import { expectJson, request, serviceRequest } from "#shell/net";
import { type FilterChoice, type Load, useLoad } from "#shell/widgets";

/** The deployed models as filter choices. */
export function useDefinitions({ models }: ServiceFamily, currentOnly: boolean): Load<FilterChoice[]> {
  const path = `${models.path}?latestVersion=true&offset=0&count=1000${optionalQuery("filterByCurrentSubscription", currentOnly)}`;
  return useLoad(path, (signal) => readAll(path, models.listName, readChoice, { signal }));
}

/** The model version that an instance runs. The caller reports a failure. */
export async function readDefinitionModel(processDefinitionId: string): Promise<JsonRecord | null> {
  const path = `${processFamily.models.path}/${encodeURIComponent(processDefinitionId)}?modelType=json`;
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
