import { type JsonRecord, readRecord } from "#base/json";
import { readAll } from "#content/workflow";
import { caseFamily, processFamily } from "#perspectives/process/services";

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
