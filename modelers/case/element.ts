import { createPageNamespace, ModelerElement } from "#modelers/frame";
import { caseKind } from "./case-kind.tsx";

export const casePage = createPageNamespace(caseKind);

declare global {
  interface HTMLElementTagNameMap {
    "case-modeler": CaseModelerElement;
  }
}

/** The modeler for CMMN cases. */
export class CaseModelerElement extends ModelerElement {
  constructor() {
    super(caseKind, casePage);
  }
}
