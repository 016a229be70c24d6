export { bpmnStencilSet } from "./bpmn/bpmn.ts";
export { defaultWorkflow, newWorkflow } from "./bpmn/default-models.ts";
export { bpmnGroupIcons } from "./bpmn/groups.ts";
export { cmmnStencilSet } from "./cmmn/cmmn.ts";
export { defaultCase, newCase, startCase } from "./cmmn/default-models.ts";
export { cmmnGroupIcons } from "./cmmn/groups.ts";
export type * from "./format.ts";
export { type IconName, icons } from "./icons.ts";
export {
  bpmn11Namespace,
  bpmnNamespace,
  cmmnNamespace,
  diagramNamespace,
  formElementPrefix,
  formsNamespace,
} from "./namespaces.ts";
export { textOf } from "./texts.ts";
