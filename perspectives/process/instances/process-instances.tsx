import { InstanceDebugView } from "./instance-debug-view.tsx";
import { InstancesList } from "./instances-list.tsx";
import { openInstance, useInspection } from "./open-instance.ts";

/** The list of running instances, or the debug view of one. */
export default function ProcessInstances() {
  const inspection = useInspection();
  return inspection ? (
    <InstanceDebugView inspection={inspection} onClose={() => openInstance(null)} />
  ) : (
    <InstancesList onView={openInstance} />
  );
}
