import { create } from "zustand";
import type { ProcessInstance, ServiceFamily } from "#perspectives/process/services";
import { type Inspection, inspect } from "./inspection.ts";
import { InstanceDebugView } from "./instance-debug-view.tsx";
import { InstancesList } from "./instances-list.tsx";

/** The open instance of each family. It stays open while other screens are shown. */
const useOpened = create<Record<ServiceFamily["wfService"], Inspection | null>>(() => ({
  process: null,
  case: null,
}));

/** The list of running instances, or the debug view of one. */
export function InstancesScreen({ family }: { family: ServiceFamily }) {
  const inspection = useOpened((opened) => opened[family.wfService]);
  const open = (instance: ProcessInstance | null) =>
    useOpened.setState({ [family.wfService]: instance && inspect(family, instance) });
  return inspection ? (
    <InstanceDebugView inspection={inspection} onClose={() => open(null)} />
  ) : (
    <InstancesList family={family} onView={open} />
  );
}
