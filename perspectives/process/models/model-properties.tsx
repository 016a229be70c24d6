import { NameValueRow } from "#shell/widgets";
import type { ModelVersion } from "./model-kind.ts";

const nameWidth = 132;

/** The properties of a model version. */
export function ModelProperties({ model }: { model: ModelVersion }) {
  const facts: [name: string, value: string][] = [
    ["Key", model.key],
    ["Version", String(model.version ?? "")],
    ["Category", model.category],
    ["Deployment space", model.deploymentSpace],
    ["Source type", model.sourceType ?? ""],
    ["Definition ID", model.processDefinitionId],
  ];
  return facts
    .filter(([, value]) => value !== "")
    .map(([name, value]) => <NameValueRow key={name} inName={name} inMinWidth={nameWidth} inValue={value} />);
}
