import { newCase } from "#diagram/stencilsets";
import { CaseModelerElement, casePage } from "./element.ts";

const tag = "case-modeler";

/** The JSON text of a new case's record. An absent argument leaves its key out. */
export const getDefaultCASEJson = (...names: Parameters<typeof newCase>) => JSON.stringify(newCase(...names));

if (!customElements.get(tag)) {
  Object.assign(globalThis, { CASE: casePage, getDefaultCASEJson });
  customElements.define(tag, CaseModelerElement);
}
