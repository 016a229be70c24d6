/** Every namespace of the editor stands on this host. Stored models carry it, so it never changes. */
const host = "http://lumetry";

/** The XML namespace of the editor's own elements and attributes in stencil views. */
export const diagramNamespace = `${host}/diagram`;

export const bpmnNamespace = `${host}/stencilset/bpmn2.0#`;

export const cmmnNamespace = `${host}/stencilset/cmmn1.1#`;

export const bpmn11Namespace = `${host}/stencilset/bpmn1.1#`;

/** Stencils whose id begins so are form elements, whose height follows their labels. */
export const formElementPrefix = `${host}/stencilset/xforms`;

export const formsNamespace = `${formElementPrefix}#`;
