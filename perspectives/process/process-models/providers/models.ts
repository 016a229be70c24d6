import { type JsonRecord, readRecord } from "#base/json";
import type { ModelRepository } from "#modelers/workflow";
import { createDecisionTable, openDecisionTab } from "#perspectives/process/decision-models";
import { listModels } from "#perspectives/process/models";

/** The process that the modeler shows. */
interface EditedProcess {
  /** Rejects with the reason. */
  save(json: JsonRecord): Promise<void>;
  close(): void;
}

/** The tenant's models, for the modeler's reference pickers. */
export const createModelRepository = (process: EditedProcess): ModelRepository => ({
  listModels,
  decisionTables: {
    create: createDecisionTable,
    saveModel: (model) => process.save(readRecord(model)),
    open(tableId) {
      process.close();
      void openDecisionTab(tableId);
    },
  },
});
