import { createPageNamespace, ModelerElement, type ModelerEvents } from "#modelers/frame";
import { iconFontRules } from "#modelers/icons";
import { layeredStyleSheet, type Raises } from "#modelers/kit";
import icons from "./icons.ts?icon-font";
import look from "./workflow.css?inline";
import { iconFamily, workflowKind } from "./workflow-kind.tsx";

export const workflowPage = createPageNamespace(workflowKind);

declare global {
  interface HTMLElementTagNameMap {
    "workflow-modeler": Raises<ModelerEvents> & WorkflowModelerElement;
  }
}

const styleSheet = layeredStyleSheet(iconFontRules(iconFamily, icons), look);

type Provider = (...values: never[]) => unknown;

/** The modeler for BPMN processes. */
export class WorkflowModelerElement extends ModelerElement {
  constructor() {
    super(workflowKind, workflowPage);
    this.shadowRoot?.adoptedStyleSheets.push(styleSheet);
  }

  /** @param provider returns the groups for the access list of the model, as { id, name } */
  registerAclGroupsFn(provider?: Provider): Provider {
    return this.registerProvider("getAclGroups", provider);
  }

  /** @param provider returns the groups for the access lists of instances */
  registerAclInstances(provider?: Provider): Provider {
    return this.registerProvider("getAclInstances", provider);
  }

  /** @param provider returns the forms of a namespace, as { id, name, namespace } */
  registerFormsProvider(provider?: Provider): Provider {
    return this.registerProvider("getFormsList", provider);
  }

  /** @param provider returns the content of the form with an id */
  registerFormContentProvider(provider?: Provider): Provider {
    return this.registerProvider("getFormContentById", provider);
  }
}
