/** Every namespace of the editor stands on this host. Stored models carry it, so it never changes. */
const host = "http://lumetry";

/** The XML namespace of the editor's own elements and attributes in stencil views. */
export const diagramNamespace = `${host}/diagram`;

export const bpmnNamespace = `${host}/stencilset/bpmn2.0#`;

export const bpmn11Namespace = `${host}/stencilset/bpmn1.1#`;
