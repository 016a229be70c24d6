import { createList, type List } from "#shell/widgets";
import type { ModelKind, ModelVersion } from "./model-kind.ts";
import { type ModelScope, readModels } from "./model-requests.ts";

export type ModelList = List<ModelVersion, ModelScope>;

/** The models of a kind, each in its latest version. */
export const createModelList = (kind: ModelKind): ModelList =>
  createList<ModelVersion, ModelScope>({
    rowKey: "key",
    sort: "name",
    scope: { currentOnly: false },
    load: (query) => readModels(kind, query),
  });
