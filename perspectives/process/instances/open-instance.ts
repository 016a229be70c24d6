import { create } from "zustand";
import type { ProcessInstance, ServiceFamily } from "#perspectives/process/services";
import type { NotificationAction } from "#shell/context";
import { findTab, openPerspective } from "#shell/perspective";
import { confirmLeave } from "#shell/widgets";
import { type Inspection, inspect } from "./inspection.ts";

/** The open instance of each family. It stays open while other screens are shown. */
export const useOpenInstances = create<Record<ServiceFamily["wfService"], Inspection | null>>(() => ({
  process: null,
  case: null,
}));

export const openInstance = (family: ServiceFamily, instance: ProcessInstance | null): void =>
  useOpenInstances.setState({ [family.wfService]: instance && inspect(family, instance) });

/** Leads from a notification to an instance. Undefined where the tab of instances is hidden. */
export function linkToInstance(
  family: ServiceFamily,
  instance: ProcessInstance,
): NotificationAction | undefined {
  const { wfService } = family;
  const tab = findTab(wfService, `${wfService}_instances`);
  if (tab === undefined) return undefined;
  return {
    label: "Show",
    run: () =>
      confirmLeave(() => {
        openInstance(family, instance);
        openPerspective(wfService, tab);
      }),
  };
}
