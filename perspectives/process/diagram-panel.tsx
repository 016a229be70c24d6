import { LoadedDiagram } from "#perspectives/process/instances";
import { processFamily } from "#perspectives/process/services";

/** The diagram of a process instance, for other perspectives. */
export default function DiagramPanel({ instanceId }: { instanceId: string }) {
  return <LoadedDiagram family={processFamily} instanceId={instanceId} />;
}
