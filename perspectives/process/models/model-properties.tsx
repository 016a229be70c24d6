/*
 * Turns a model version into labelled rows: three common ones, followed by those that the kind's
 * `describe` returns.
 */
import { PropertyRows } from "#shell/widgets";
import type { ModelKind, ModelVersion } from "./model-kind.ts";

const describeProcess = (model: ModelVersion): Record<string, string> => ({
  "Deployment space": model.deploymentSpace,
  "Source type": model.sourceType ?? "",
  "Definition ID": model.definitionId,
});

/** The properties of a model version. */
export function ModelProperties({
  model,
  describe = describeProcess,
}: { model: ModelVersion } & Pick<ModelKind, "describe">) {
  // The order here is the order of the rows. A version of null becomes an empty text instead of
  // "null".
  const values = {
    Key: model.key,
    Version: String(model.version ?? ""),
    Category: model.category,
    ...describe(model),
  };
  return <PropertyRows values={values} inMinWidth={120} />;
}
