export type { WorkflowModelerElement } from "./element.ts";

/** Loads the element when it is first wanted, and makes its tag known to the page. */
export const defineWorkflowModeler = async (): Promise<void> => {
  await import("./define.ts");
};
