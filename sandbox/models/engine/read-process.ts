/*
 * Builds the element tree of a process from model JSON, in passes that share one map of elements
 * by id. Flow nodes are placed under their holders first; then events are tied to their hosts,
 * compensation handlers to those hosts, and sequence flows to both of their ends. A link whose
 * ends aren't in the map is mostly passed over. The helpers that parse the JSON and make a blank
 * step serve the case reader too.
 */
import { isFlowNode, type Model, ModelProblem, readModel, type Shape } from "#sandbox/models/bpmn";
import { Problem } from "#sandbox/models/expressions";
import { dataDeclarations } from "./model/declared-variables.ts";
import type { Element, Flow, Process } from "./model/process.ts";
import { textOf } from "./model/properties.ts";

/** Reads model JSON as a process that can run. */
export function readProcess(json: unknown): Process {
  const model = readOrExplain(json);
  const root: Element = {
    ...step({ id: "", kind: "BPMNDiagram", properties: model.properties }),
    holder: undefined,
    host: undefined,
  };
  const elements = new Map<string, Element>();
  for (const shape of model.shapes) {
    // The first shape with an id wins. A second one would replace it in the map while the first
    // stayed in its holder's `inner`.
    if (!isFlowNode(shape.kind) || elements.has(shape.id)) continue;
    // This relies on parents standing before their children in `model.shapes`: a step met before
    // its sub-process would land in an outer holder or the root.
    const holder = ownerOf(shape, elements) ?? root;
    const element: Element = { ...step(shape), holder, host: undefined };
    holder.inner.push(element);
    elements.set(shape.id, element);
  }
  attachEvents(model, elements);
  // Must follow `attachEvents`, which sets the `host` that this pass reads; in the other order no
  // handler would be linked.
  attachCompensation(model, elements);
  return {
    root,
    elements,
    flows: connect(model, elements),
    declarations: dataDeclarations(model.properties),
  };
}

export function readOrExplain(json: unknown): Model {
  try {
    return readModel(json);
  } catch (error) {
    throw error instanceof ModelProblem ? new Problem(error.message) : error;
  }
}

export const step = ({ id, kind, properties }: Pick<Shape, "id" | "kind" | "properties">) => ({
  id,
  kind,
  name: textOf(properties, "name"),
  properties,
  inner: [],
  outgoing: [],
  incoming: [],
  boundaryEvents: [],
});

/** The nearest step around a shape; pools and lanes are passed over. */
function ownerOf({ parent }: Shape, elements: ReadonlyMap<string, Element>): Element | undefined {
  // Climbs until a parent is in the map. For a task in a lane in a pool neither is found, so the
  // result is undefined and the caller takes the root.
  return parent && (elements.get(parent.id) ?? ownerOf(parent, elements));
}

function attachEvents({ shapes }: Model, elements: Map<string, Element>): void {
  for (const { id, host } of shapes) {
    const [event, activity] = [elements.get(id), elements.get(host?.id ?? "")];
    if (!event || !activity || activity.boundaryEvents.includes(event)) continue;
    event.host = activity;
    activity.boundaryEvents.push(event);
  }
}

/** Links each activity to its compensation handler, along the association from its compensation event. */
function attachCompensation({ shapes }: Model, elements: ReadonlyMap<string, Element>): void {
  for (const { kind, source, target } of shapes) {
    const event = elements.get(source?.id ?? "");
    if (kind !== "Association" || event?.kind !== "BoundaryCompensationEvent" || !event.host) continue;
    // If several associations leave one event, the last one decides.
    event.host.undo = elements.get(target?.id ?? "");
  }
}

function connect({ shapes }: Model, elements: ReadonlyMap<string, Element>): Map<string, Flow> {
  const flows = new Map<string, Flow>();
  for (const { id, kind, properties, source, target } of shapes.flatMap(({ outgoing }) => outgoing)) {
    const [from, to] = [elements.get(source?.id ?? ""), elements.get(target?.id ?? "")];
    if (kind !== "SequenceFlow" || !from || !to) continue;
    const flow: Flow = { id, name: textOf(properties, "name"), properties, source: from, target: to };
    flows.set(id, flow);
    from.outgoing.push(flow);
    to.incoming.push(flow);
  }
  return flows;
}
