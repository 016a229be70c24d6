import type { XmlElement } from "../xml/index.ts";

/** The order in which the schema wants children. Whatever isn't named here is a step of a process. */
const order = [
  "documentation extensionElements",
  "message signal error escalation category",
  "collaboration",
  "participant messageFlow",
  "incoming",
  "outgoing",
  "ioSpecification",
  "dataInput",
  "dataOutput",
  "dataInputAssociation",
  "dataOutputAssociation",
  "inputSet",
  "outputSet",
  "humanPerformer potentialOwner",
  "loopCardinality",
  "inputDataItem",
  "multiInstanceLoopCharacteristics",
  "laneSet flowNodeRef",
  "childLaneSet",
  "*",
  "textAnnotation group association",
  "completionCondition",
  "bpmndi:BPMNDiagram",
];

const ranks = new Map(order.flatMap((names, rank) => names.split(" ").map((name) => [name, rank])));

const rankOf = ({ name }: XmlElement): number => ranks.get(name) ?? order.indexOf("*");

/** Sorts the children of an element and of all elements inside. */
export function putInOrder({ children }: XmlElement): void {
  children.sort((a, b) => rankOf(a) - rankOf(b));
  for (const child of children) putInOrder(child);
}
