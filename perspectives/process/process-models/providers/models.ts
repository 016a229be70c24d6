import { type JsonRecord, readRecord } from "#base/json";
import type { ModelRepository } from "#modelers/workflow";
import { createDecisionTable, openDecisionTab } from "#perspectives/process/decision-models";
import { findKey, listModels } from "#perspectives/process/models";

/** The model that the modeler shows. */
interface EditedModel {
  /** Otherwise decision tables can be chosen, but the model isn't left for them. */
  canSave: boolean;
  /** Rejects with the reason. */
  save(json: JsonRecord): Promise<void>;
  close(): void;
}

/** The tenant's models, for a modeler's reference pickers. */
export const createModelRepository = (edited: EditedModel): ModelRepository => ({
  listModels,
  findKey,
  ...(edited.canSave && {
    decisionTables: {
      create: createDecisionTable,
      saveModel: (model) => edited.save(readRecord(model)),
      open(tableId) {
        edited.close();
        void openDecisionTab(tableId);
      },
    },
  }),
});
