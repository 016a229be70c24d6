import type { DetailedHTMLProps, HTMLAttributes } from "react";
import type { WorkflowModelerElement } from "./element.ts";

export type { ModelRepository } from "#modelers/frame";
export type { WorkflowModelerElement };

interface ModelerAttributes extends HTMLAttributes<WorkflowModelerElement> {
  /** Waits for `initialize`. */
  readonly "load-user-config"?: string;
  readonly standalone?: "true" | "false";
  /** Reports input errors as `wfModelerErrorDialog` events. */
  readonly vscode?: "true" | "false";
}

declare module "react" {
  namespace JSX {
    interface IntrinsicElements {
      "workflow-modeler": DetailedHTMLProps<ModelerAttributes, WorkflowModelerElement>;
    }
  }
}

/** Loads the element's code and registers its tag. */
export const defineWorkflowModeler = async (): Promise<void> => {
  await import("./define.ts");
};
