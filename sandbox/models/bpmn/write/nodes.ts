/*
 * Turns the nodes of a model into participants, lanes, steps and artifacts, and adds each to the
 * element that has to hold it. Parents must be added before their children: pools and
 * sub-processes enter their element in draft.scopes, where scopeOf finds it for what lies inside.
 * Lanes never enter a scope, so their steps go to the process around them.
 */
import type { Shape } from "../model/model.ts";
import { isActivity, isFlowNode, type Stencil, stencils } from "../model/stencils.ts";
import { XmlElement } from "../xml/index.ts";
import { collaborationOf, type Draft, makeElement, scopeOf } from "./draft.ts";

/** Adds the BPMN element for a node to its parent. Shapes that BPMN doesn't allow there are skipped. */
export function addNode(draft: Draft, shape: Shape): void {
  const stencil = stencils.get(shape.kind);
  if (!stencil) return;
  if (shape.kind === "Pool") addPool(draft, shape);
  else if (shape.kind === "Lane") addLane(draft, shape);
  else if (isFlowNode(shape.kind)) addStep(draft, shape, stencil);
  else addArtifact(draft, shape, stencil);
}

/** The first pool with something in it shows the process of the canvas, every further one a process of its own. */
function addPool(draft: Draft, shape: Shape): void {
  const { file, process, scopes, ids } = draft;
  const participant = makeElement(draft, shape, "participant");
  collaborationOf(draft).add(participant);
  // An empty pool stays a participant without a process and doesn't use up the process of the
  // canvas.
  if (shape.children.length === 0) return;
  // Given an empty pool A and filled pools B and C, in this order, B gets the canvas process and C
  // a new one.
  const isFirst = ![...scopes.values()].includes(process);
  const scope = isFirst
    ? process
    : file.addRoot("process", { id: file.claimId(`${ids.get(shape)}_process`) });
  scopes.set(shape, scope);
  participant.set("processRef", scope.id ?? "");
}

function addLane(draft: Draft, shape: Shape): void {
  const { parent } = shape;
  const outer = parent?.kind === "Lane" ? draft.elements.get(parent) : undefined;
  const set = outer ? outer.need("childLaneSet") : scopeOf(draft, shape).need("laneSet");
  // Sibling lanes share one set, so only the first of them claims an id for it.
  if (!set.id) set.set("id", draft.file.claimId("lanes"));
  set.add(makeElement(draft, shape, "lane"));
}

function addStep(draft: Draft, shape: Shape, { element: name, trigger }: Stencil): void {
  const { host } = shape;
  // The id comes from draft.ids, not from the host's element, so the host may be added after the
  // event.
  const attachedTo = host && isActivity(host.kind) ? draft.ids.get(host) : undefined;
  if (name === "boundaryEvent" && !attachedTo) return;
  const element = makeElement(draft, shape, name, {
    attachedToRef: name === "boundaryEvent" ? attachedTo : undefined,
    triggeredByEvent: shape.kind === "EventSubProcess" ? "true" : undefined,
  });
  scopeOf(draft, shape).add(element);
  if (stencils.get(shape.kind)?.group === "container") draft.scopes.set(shape, element);
  if (trigger) {
    const definition = element.need(trigger);
    if (trigger === "conditionalEventDefinition") definition.need("condition");
  }
  // A lane only refers to its steps by id. Just the innermost lane lists the step, not the lanes
  // around it.
  const lane = shape.parent?.kind === "Lane" ? draft.elements.get(shape.parent) : undefined;
  lane?.add(new XmlElement("flowNodeRef", {}, element.id ?? ""));
}

function addArtifact(draft: Draft, shape: Shape, { element: name }: Stencil): void {
  const { file } = draft;
  const scope = scopeOf(draft, shape);
  const element = makeElement(draft, shape, name);
  // In BPMN a data object reference has to point to a data object, so each one gets its own.
  if (name === "dataObjectReference") {
    const data = new XmlElement("dataObject", { id: file.claimId(`${element.id}_data`) });
    scope.add(file.register(data));
    element.set("dataObjectRef", data.id ?? "");
  }
  scope.add(element);
}
