import { PropertyRows } from "#shell/widgets";
import type { ModelVersion } from "./model-kind.ts";

/** The properties of a model version. */
export function ModelProperties({ model }: { model: ModelVersion }) {
  const values = {
    Key: model.key,
    Version: String(model.version ?? ""),
    Category: model.category,
    "Deployment space": model.deploymentSpace,
    "Source type": model.sourceType ?? "",
    "Definition ID": model.processDefinitionId,
  };
  return <PropertyRows values={values} nameWidth={132} />;
}
