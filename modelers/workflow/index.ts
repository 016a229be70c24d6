/*
 * Offers the element's types, also for JSX, and imports its code only when `defineWorkflowModeler`
 * is called; the imports above that are erased.
 */
import type { ModelerProps } from "#modelers/frame";
import type { WorkflowModelerElement } from "./element.ts";

export type { ModelRepository } from "#modelers/frame";
export type { WorkflowModelerElement };

declare module "react" {
  namespace JSX {
    interface IntrinsicElements {
      "workflow-modeler": ModelerProps<WorkflowModelerElement>;
    }
  }
}

/** Loads the element's code and registers its tag. */
export const defineWorkflowModeler = async (): Promise<void> => {
  await import("./define.ts");
};
