/*
 * Importing this module is what makes the modeler usable: it registers the element and puts the
 * globals for host pages in place.
 */
import { newWorkflow } from "#diagram/stencilsets";
import { defineAclModeler } from "#modelers/access-lists";
import { WorkflowModelerElement, workflowPage } from "./element.ts";

export type { DiagramJson } from "#diagram/shapes";
export type { ModelerConfig, ModelerEvents, ModelRepository } from "#modelers/frame";
export type { WorkflowModelerElement } from "./element.ts";

const tag = "workflow-modeler";

/** Loads the form builder for a host's own screen. */
export const loadServices = () => import("#modelers/form-builder");

// `customElements.define` throws for a name that is taken, so a second evaluation in the same page
// skips the registration and leaves the first one's globals alone.
if (!customElements.get(tag)) {
  Object.assign(globalThis, {
    WORKFLOW: workflowPage,
    getDefaultWFJson: (...names: Parameters<typeof newWorkflow>) => JSON.stringify(newWorkflow(...names)),
  });
  customElements.define(tag, WorkflowModelerElement);
}
defineAclModeler();
