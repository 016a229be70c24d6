/**
 * The names of elements and attributes in memory: BPMN's own are bare, those of the namespaces below have the
 * prefix given here, whatever a file calls them.
 */
export const prefixes: ReadonlyMap<string, string> = new Map([
  ["http://www.omg.org/spec/BPMN/20100524/MODEL", ""],
  ["http://www.omg.org/spec/BPMN/20100524/DI", "bpmndi"],
  ["http://www.omg.org/spec/DD/20100524/DC", "dc"],
  ["http://www.omg.org/spec/DD/20100524/DI", "di"],
  ["http://www.w3.org/2001/XMLSchema-instance", "xsi"],
  ["http://lumetry/bpmn", "lumetry"],
]);

/** Prefix for all other namespaces. It contains a space, so it can't collide with an XML name. */
export const foreignName = (namespace: string, name: string): string => `${namespace} ${name}`;

/** The local name, for attributes that several vendors define alike. */
export const foreignPart = (name: string): string | undefined => name.split(" ")[1];
