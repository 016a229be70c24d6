import type { DetailedHTMLProps, HTMLAttributes } from "react";
import type { WorkflowModelerElement } from "./element.ts";

export type { WorkflowModelerElement };

interface ModelerAttributes extends HTMLAttributes<WorkflowModelerElement> {
  /** Waits for `initialize`. */
  readonly "load-user-config"?: string;
  readonly standalone?: "true" | "false";
  /** Leaves it to the host to show wrong inputs. */
  readonly vscode?: "true" | "false";
}

declare module "react" {
  namespace JSX {
    interface IntrinsicElements {
      "workflow-modeler": DetailedHTMLProps<ModelerAttributes, WorkflowModelerElement>;
    }
  }
}

/** Loads the element when it is first wanted, and makes its tag known to the page. */
export const defineWorkflowModeler = async (): Promise<void> => {
  await import("./define.ts");
};
