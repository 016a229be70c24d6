/*
 * Switches between the list of a family's running instances and the debug view of one, depending
 * on whether an instance is open in the shared store. Viewing a row opens it there, and closing
 * puts null back.
 */
import type { ServiceFamily } from "#perspectives/process/services";
import { InstanceDebugView } from "./instance-debug-view.tsx";
import { InstancesList } from "./instances-list.tsx";
import { openInstance, useOpenInstances } from "./open-instance.ts";

/** The list of running instances, or the debug view of one. */
export function InstancesScreen({ family }: { family: ServiceFamily }) {
  const inspection = useOpenInstances((open) => open[family.wfService]);
  return inspection ? (
    <InstanceDebugView inspection={inspection} onClose={() => openInstance(family, null)} />
  ) : (
    <InstancesList family={family} onView={(instance) => openInstance(family, instance)} />
  );
}
