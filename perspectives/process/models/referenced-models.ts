import { type JsonRecord, readRecord, readText } from "#base/json";
import { readAll } from "#content/workflow";
import { caseFamily, processFamily } from "#perspectives/process/services";
import { expectJson, request, serviceRequest } from "#shell/net";

const lists = {
  process: { ...processFamily.models, latest: "latestVersion" },
  case: { ...caseFamily.models, latest: "latestVersion" },
  decisionTable: {
    path: "/decision/v1/runtime/decision-models",
    listName: "decision-models",
    latest: "latest",
  },
};

/** The latest versions, for the modelers' reference pickers, which show a failure and offer to try again. */
export async function listModels(kind: keyof typeof lists, signal: AbortSignal): Promise<JsonRecord[]> {
  const { path, listName, latest } = lists[kind];
  const query = `${latest}=true&offset=0&count=1000&sort=name&order=asc`;
  const models = await readAll(`${path}?${query}`, listName, readRecord, { signal, quiet: true });
  if (!models.ok) throw new Error(models.reason);
  return models.data;
}

/** The key of a stored version; the empty text for a deleted one. */
export async function findKey(kind: keyof typeof lists, id: string, signal: AbortSignal): Promise<string> {
  const path = `${lists[kind].path}/${encodeURIComponent(id)}?modelType=json`;
  const expected = expectJson(({ modelContent }) => readRecord(readRecord(modelContent).properties));
  const properties = await request(serviceRequest("get", path, { signal }), expected, { quiet: true });
  return properties.ok ? readText(properties.data[`${kind}_id`]) : "";
}
