import type { ComponentType } from "react";

/** The screens of the perspective by the name of their tab. They load when they are first opened. */
export const screens: Record<string, () => Promise<{ default: ComponentType }>> = {
  process_models: () => import("./process-models/process-models.tsx"),
  process_instances: () => import("./instances/process-instances.tsx"),
};
