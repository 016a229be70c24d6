import { create } from "zustand";
import type { ProcessInstance } from "#perspectives/process/services";
import { type Inspection, inspect } from "./inspection.ts";

const useOpened = create<{ inspection: Inspection | null }>(() => ({ inspection: null }));

/** The open instance. It stays open while other screens are shown. */
export const useInspection = (): Inspection | null => useOpened((opened) => opened.inspection);

export const openInstance = (instance: ProcessInstance | null): void =>
  useOpened.setState({ inspection: instance && inspect(instance) });
