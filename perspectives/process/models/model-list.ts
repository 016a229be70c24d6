import type { JsonRecord } from "#base/json";
import { createList, type List } from "#shell/widgets";
import type { ModelKind, ModelSource, ModelVersion } from "./model-kind.ts";
import { type ModelScope, readEveryPage, readModels, storeModel } from "./model-requests.ts";

export type ModelList = List<ModelVersion, ModelScope>;

/** The models of a kind, each in its latest version. */
export const createModelList = (kind: ModelSource): ModelList =>
  createList<ModelVersion, ModelScope>({
    rowKey: "listKey",
    sort: "name",
    scope: { currentOnly: false },
    load: (query) => readModels(kind, query),
  });

/** Where imported models are deployed. */
export const importTarget = { deploymentSpace: "TENANT", sourceType: null };

/** Stores a model as the next version of its key, and selects it in the list. The caller reports a failure. */
export async function deployModel(
  kind: ModelKind,
  list: ModelList,
  target: Pick<ModelVersion, "deploymentSpace" | "sourceType">,
  model: JsonRecord,
) {
  const stored = await storeModel(kind, target, model);
  if (stored.ok) await revealModel(kind, list, kind.keyOf(model));
  return stored;
}

/** Turns to the page that holds a model and selects it. If the filters hide it, they are replaced by its key. */
async function revealModel(kind: ModelKind, list: ModelList, key: string): Promise<void> {
  const query = list.state();
  const all = await readEveryPage(kind, query);
  if (!all.ok) return list.reload();
  const position = all.data.findIndex((row) => row.key === key);
  list.select(all.data[position] ?? null);
  if (position < 0) list.change({ filters: [{ column: "key", operator: "eq", filter: key }] });
  else list.change({ page: Math.floor(position / query.rowsPerPage) });
}
