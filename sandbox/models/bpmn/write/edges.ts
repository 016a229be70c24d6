/*
 * Turns an edge of the model into a message flow, an association, a data association or a sequence
 * flow, depending on its kind and its ends. Both ends are looked up in the draft, so nodes have to
 * be added first, and so do edges that other edges lead to. An edge that fits none of these cases
 * adds nothing and gets no entry in draft.elements.
 */
import type { Shape } from "../model/model.ts";
import { isFlowNode, stencils } from "../model/stencils.ts";
import { XmlElement } from "../xml/index.ts";
import { collaborationOf, type Draft, makeElement, scopeOf } from "./draft.ts";

/** Adds the BPMN element for an edge. BPMN has no edges with an unconnected end. */
export function addEdge(draft: Draft, shape: Shape): void {
  const { source, target, kind } = shape;
  if (!source || !target) return;
  const from = draft.elements.get(source);
  const to = draft.elements.get(target);
  if (!from?.id || !to?.id) return;
  const ends = { sourceRef: from.id, targetRef: to.id };
  if (kind === "MessageFlow") {
    collaborationOf(draft).add(makeElement(draft, shape, "messageFlow", ends));
  } else if (kind === "Association") {
    scopeOf(draft, source).add(makeElement(draft, shape, "association", ends));
  } else if (kind === "DataAssociation") {
    addDataAssociation(draft, shape, from, to);
  } else if (isFlowNode(source.kind) && isFlowNode(target.kind)) {
    const flow = makeElement(draft, shape, "sequenceFlow", ends);
    // The source alone decides which process or sub-process holds the flow. Both steps also list
    // the flow's id.
    scopeOf(draft, source).add(flow);
    from.add(new XmlElement("outgoing", {}, flow.id ?? ""));
    to.add(new XmlElement("incoming", {}, flow.id ?? ""));
  }
}

const isData = ({ name }: XmlElement): boolean => /^data(Object|Store)Reference$/.test(name);

/** BPMN leads data into and out of inputs and outputs that each step has to declare. */
function addDataAssociation(draft: Draft, shape: Shape, from: XmlElement, to: XmlElement): void {
  // Data at the source makes this an input of the step. From a data object to a task, the task is
  // the step and gets a dataInput; the other way round it gets a dataOutput.
  const isInput = isData(from);
  const [step, data] = isInput ? [to, from] : [from, to];
  const node = isInput ? shape.target : shape.source;
  if (!node || !isData(data) || !takesData(node.kind, isInput)) return;

  const [kind, setKind] = isInput ? ["dataInput", "inputSet"] : ["dataOutput", "outputSet"];
  const isEvent = stencils.get(node.kind)?.group === "event";
  // Events hold their data ports and sets directly, other steps inside an ioSpecification.
  const holder = isEvent ? step : step.need("ioSpecification");
  const port = new XmlElement(kind, { id: draft.file.claimId(`${draft.ids.get(shape)}_data`) });
  holder.add(draft.file.register(port));
  // The schema wants both sets in an ioSpecification, even if one stays empty. Since need reuses
  // what is there, further associations of the step share these sets.
  if (!isEvent) for (const name of ["inputSet", "outputSet"]) holder.need(name);
  holder.need(setKind).add(new XmlElement(`${kind}Refs`, {}, port.id ?? ""));

  const [source, target] = isInput ? [data, port] : [port, data];
  const association = makeElement(draft, shape, `${kind}Association`);
  association.add(new XmlElement("sourceRef", {}, source.id ?? ""));
  association.add(new XmlElement("targetRef", {}, target.id ?? ""));
  step.add(association);
}

/** Catching events have only data outputs, throwing events only data inputs. */
function takesData(kind: string, isInput: boolean): boolean {
  const { group, element = "" } = stencils.get(kind) ?? {};
  // An endEvent matches, so it takes inputs and refuses outputs. A startEvent doesn't match, so it
  // is the other way round.
  if (group === "event") return /Throw|end/.test(element) === isInput;
  return group === "activity" || group === "container";
}
