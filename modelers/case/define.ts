import { newCase } from "#diagram/stencilsets";
import { defineAclModeler } from "#modelers/access-lists";
import * as UTIL from "#modelers/graph";
import { CaseModelerElement, casePage } from "./element.ts";

export type { DiagramJson } from "#diagram/shapes";
export type { ModelerConfig, ModelerEvents, ModelRepository } from "#modelers/frame";
export type { CaseModelerElement } from "./element.ts";
export { UTIL };

const tag = "case-modeler";

/** The JSON text of a new case's record. An absent argument leaves its key out. */
export const getDefaultCASEJson = (...names: Parameters<typeof newCase>) => JSON.stringify(newCase(...names));

/** Loads the lookups and the form builder for a host's own screens. */
export const loadServices = () => import("./services.ts");

if (!customElements.get(tag)) {
  const EDITOR = Object.assign(Reflect.get(globalThis, "EDITOR") ?? {}, { UTIL: { ...UTIL } });
  Object.assign(globalThis, { CASE: casePage, EDITOR, getDefaultCASEJson });
  customElements.define(tag, CaseModelerElement);
}
defineAclModeler();
