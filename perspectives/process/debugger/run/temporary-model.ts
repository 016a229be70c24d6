import { type JsonRecord, readText } from "#base/json";
import { cleanShape, listenersOf, needsEngine, waitingKinds } from "./debug-activity.ts";
import { errorHandlersOf } from "./move-on.ts";
import { isSubProcess, type ModelShape, type ProcessGraph } from "./process-graph.ts";

/*
 * The models in which the engine runs one element. They report what happened through hidden variables.
 */

/** True once the user task is completed. */
export const taskEndedVariable = (resourceId: string): string => `_tmp_task_ended_variable_${resourceId}`;

/** The boundary error event through which the element left. */
export const outputPathVariable = (resourceId: string): string => `_tmp_outputpath_variable_${resourceId}`;

/** The result prefix of an HTTP task that has none. */
export const defaultHttpPrefix = "_tmp_http";

export const httpPrefixOf = ({ properties }: ModelShape): string =>
  readText(properties.httptaskresultvariableprefix) || defaultHttpPrefix;

/** The properties of a process that its elements refer to. Its listeners would run at every step. */
const sharedProperties = [
  "process_namespace",
  "messagedefinitions",
  "signaldefinitions",
  "escalationdefinitions",
];

/** Runs an element between a start and an end. */
export function elementModel(graph: ProcessGraph, element: ModelShape, key: string): JsonRecord {
  const { resourceId: id, stencil } = element;
  const isHttp = stencil.id === "HttpTask";
  const model = new ModelBuilder(id, waitingKinds.has(stencil.id) ? "ManualTask" : stencil.id, {
    ...cleanShape(element).properties,
    ...(isHttp && { httptaskresultvariableprefix: httpPrefixOf(element) }),
  });
  let last = endId;
  if (stencil.id === "UserTask") {
    // The instance stays alive, so that the task dialog can read that the task has ended.
    const hold = model.node("_tmp_hold", "ReceiveTask");
    last = model.setter("_tmp_ended", taskEndedVariable(id), true);
    model.connect(last, hold);
    model.connect(hold, endId);
  }
  model.connect(id, last);
  // An error status is an error only for an HTTP task that has a boundary error event itself.
  const canRaise = !isHttp || graph.boundaryEvents(element, "BoundaryErrorEvent").length > 0;
  for (const { resourceId: event, properties } of canRaise ? errorHandlersOf(graph, element) : []) {
    model.attach(id, model.node(event, "BoundaryErrorEvent", { ...properties, executionlisteners: "" }));
    const setter = model.setter(`_tmp_left_${event}`, outputPathVariable(id), event);
    model.connect(event, setter);
    model.connect(setter, last);
  }
  return model.build(key, graph.properties);
}

/** Whether leaving an element takes the engine: to test conditions, or for listeners that haven't run yet. */
export function needsFlowResults(graph: ProcessGraph, element: ModelShape): boolean {
  const flows = graph.outgoingFlows(element);
  const isChoice = element.stencil.id === "ExclusiveGateway" && flows.length > 1;
  const hasRule = (flow: ModelShape) =>
    Boolean(flow.properties.conditionexpression) ||
    String(flow.properties.defaultflow) === "true" ||
    listenersOf(flow).length > 0;
  return isChoice || flows.some(hasRule) || openListeners(element) !== undefined;
}

/** Lets the engine choose among the flows of an element. Each that it takes sets a variable named by its id. */
export function flowModel(graph: ProcessGraph, element: ModelShape, key: string): JsonRecord {
  const { resourceId: id, stencil, properties } = element;
  const kind = /^(Exclusive|Inclusive|Parallel)Gateway$/.test(stencil.id) ? stencil.id : "ManualTask";
  const { name, overrideid, sequencefloworder } = properties;
  const executionlisteners = openListeners(element);
  const model = new ModelBuilder(id, kind, { name, overrideid, sequencefloworder, executionlisteners });
  const flows = graph.outgoingFlows(element);
  for (const flow of flows) {
    const targetName = graph.find(flow.target?.resourceId)?.properties.name;
    // With the name of the real target, the service's complaints about the flow make sense.
    const setter = model.setter(`_tmp_took_${flow.resourceId}`, flow.resourceId, true, targetName);
    model.connect(id, setter, flow);
    model.connect(setter, endId);
  }
  if (flows.length === 0) model.connect(id, endId);
  return model.build(key, graph.properties);
}

/** The smallest process that runs a script. */
export function scriptModel(key: string, name: string, script: string): JsonRecord {
  const model = new ModelBuilder("script", "ScriptTask", { scriptformat: "javascript", script });
  model.connect("script", endId);
  return model.build(key, {}, name);
}

/** The listeners of an element that has no run of its own. A sub-process's start listeners would come too late. */
function openListeners(element: ModelShape): JsonRecord | undefined {
  const executionListeners = needsEngine(element)
    ? []
    : listenersOf(element).filter(({ event }) => event === "end" || !isSubProcess(element));
  return executionListeners.length > 0 ? { executionListeners } : undefined;
}

const [startId, endId] = ["_tmp_start", "_tmp_end"];

/** Nobody looks at these models, so all shapes have the same place. */
const bounds = { upperLeft: { x: 0, y: 0 }, lowerRight: { x: 100, y: 80 } };
const center = { x: 50, y: 40 };

/** A model with a start event that leads to one element, and an end event. */
class ModelBuilder {
  readonly #shapes = new Map<string, ModelShape>();

  constructor(id: string, kind: string, properties: JsonRecord) {
    this.connect(this.node(startId, "StartNoneEvent"), this.node(id, kind, properties));
    this.node(endId, "EndNoneEvent");
  }

  node(resourceId: string, kind: string, properties: JsonRecord = {}, more: JsonRecord = {}): string {
    const shape = { resourceId, stencil: { id: kind }, properties, outgoing: [] };
    this.#shapes.set(resourceId, { ...shape, bounds, childShapes: [], dockers: [], ...more });
    return resourceId;
  }

  /** A script task that sets one variable. */
  setter(resourceId: string, variable: string, value: unknown, name?: unknown): string {
    const script = `execution.setVariable(${JSON.stringify(variable)}, ${JSON.stringify(value)});`;
    return this.node(resourceId, "ScriptTask", { name, scriptformat: "javascript", script });
  }

  attach(from: string, resourceId: string): void {
    this.#shapes.get(from)?.outgoing.push({ resourceId });
  }

  /** @param like a flow of the real model, whose id and properties the new one gets */
  connect(from: string, to: string, like?: ModelShape): void {
    const target = { resourceId: to };
    const id = like?.resourceId ?? `_tmp_flow_${this.#shapes.size}`;
    const ends = { target, outgoing: [target], dockers: [center, center] };
    this.attach(from, this.node(id, "SequenceFlow", like?.properties, ends));
  }

  build(key: string, original: JsonRecord, name = "Debugger step"): JsonRecord {
    const shared = Object.fromEntries(sharedProperties.map((property) => [property, original[property]]));
    return {
      resourceId: "canvas",
      stencil: { id: "BPMNDiagram" },
      stencilset: { namespace: "http://lumetry/stencilset/bpmn2.0#" },
      properties: { ...shared, process_id: key, name, isexecutable: true },
      bounds,
      childShapes: [...this.#shapes.values()],
    };
  }
}
