import { type JsonRecord, readRecord } from "#base/json";
import type { ModelRepository } from "#modelers/workflow";
import { createDecisionTable, openDecisionTab } from "#perspectives/process/decision-models";
import { readAll } from "#perspectives/process/services";

const query = "offset=0&count=1000&sort=name&order=asc";

/** The lists of latest versions. The platform has no service for case models. */
const lists = {
  process: { path: `/workflow/v1/runtime/models?latestVersion=true&${query}`, name: "models" },
  decisionTable: {
    path: `/decision/v1/runtime/decision-models?latest=true&${query}`,
    name: "decision-models",
  },
  case: undefined,
};

/** The process that the modeler shows. */
interface EditedProcess {
  /** Rejects with the reason. */
  save(json: JsonRecord): Promise<void>;
  close(): void;
}

/** The tenant's models, for the modeler's reference pickers, which show a failure and offer to try again. */
export const createModelRepository = (process: EditedProcess): ModelRepository => ({
  async listModels(kind, signal): Promise<JsonRecord[]> {
    const list = lists[kind];
    if (!list) return [];
    const models = await readAll(list.path, list.name, readRecord, { signal, quiet: true });
    if (!models.ok) throw new Error(models.reason);
    return models.data;
  },
  decisionTables: {
    create: createDecisionTable,
    saveModel: (model) => process.save(readRecord(model)),
    open(tableId) {
      process.close();
      void openDecisionTab(tableId);
    },
  },
});
