import { InstanceView } from "./instance-view.tsx";
import { InstancesList } from "./instances-list.tsx";
import { openInstance, useInspection } from "./open-instance.ts";

/** The process instances that run, or the one that is looked at from the inside. */
export default function ProcessInstances() {
  const inspection = useInspection();
  return inspection ? (
    <InstanceView inspection={inspection} onClose={() => openInstance(null)} />
  ) : (
    <InstancesList onView={openInstance} />
  );
}
