/** Every namespace of the editor stands on this host. Stored models carry it, so it never changes. */
const host = "http://lumetry";

/** The XML namespace of the editor's own elements and attributes in stencil views. */
export const diagramNamespace = `${host}/diagram`;

/** The root under which stencil sets are named. */
export const stencilSetRoot = `${host}/stencilset/`;

export const bpmnNamespace = `${stencilSetRoot}bpmn2.0#`;
