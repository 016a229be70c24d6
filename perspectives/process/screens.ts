import type { Screens } from "#shell/perspective";

export const screens: Screens = {
  process_models: () => import("./process-models/process-models.tsx"),
  business_models: () => import("./business-models/business-models.tsx"),
  decision_models: () => import("./decision-models/decision-models.tsx"),
  process_instances: () => import("./instances/process-instances.tsx"),
  process_tasks: () => import("./tasks/process-tasks.tsx"),
  process_history: () => import("./history/process-history.tsx"),
};

export const caseScreens: Screens = {
  case_models: () => import("./case-models/case-models.tsx"),
  case_instances: () => import("./instances/case-instances.tsx"),
  case_tasks: () => import("./tasks/case-tasks.tsx"),
  case_history: () => import("./history/case-history.tsx"),
};

/** The tab that follows a deep link, by the link's action. */
export const linkedTabs: Record<string, string> = { viewTask: "process_tasks", viewCaseTask: "case_tasks" };
