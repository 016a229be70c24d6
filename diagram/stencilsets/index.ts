export type * from "./format.ts";
export { bpmnNamespace, diagramNamespace, stencilSetRoot } from "./namespaces.ts";
