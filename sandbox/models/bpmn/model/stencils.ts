/*
 * Ties the ids of stencils to their BPMN elements and to the group, size and trigger that go with
 * them. Small builders fill in what a group has in common, so that a row of the table names only
 * what differs. The table then becomes a map, which the tests at the end and other files look
 * things up in. An id that isn't in it, such as that of the canvas, has no entry, and these tests
 * answer false for it.
 */
import type { Size } from "./geometry.ts";

/** What a shape of the modeler is in BPMN. */
export interface Stencil {
  /** The BPMN element. Of stencils that share one, the first is what the element is read as. */
  readonly element: string;
  /**
   * More than a heading: labels of events, gateways and edges are placed outside the shape, and
   * lines end at a circle for events, a diamond for gateways and a box for the rest. A new group
   * would get the box and wouldn't count as a flow node until the lists below name it.
   */
  readonly group: "activity" | "container" | "gateway" | "event" | "swimlane" | "artifact" | "edge";
  /** In canvas units, as the palette drops it. */
  readonly size: Size;
  /** The child that says what the event waits for or raises. */
  readonly trigger?: string;
}

/**
 * Many rows pass the same element, so "serviceTask" alone doesn't tell a MailTask from an
 * HttpTask; only the stencil id does.
 */
const task = (element: string): Stencil => ({ element, group: "activity", size: { width: 100, height: 80 } });
/**
 * Kept apart from the activities because it holds other shapes, so a test that means both has to
 * name both groups.
 */
const container = (element: string): Stencil => ({
  element,
  group: "container",
  size: { width: 200, height: 160 },
});
/**
 * The default label goes above the diamond: with its top at 100 and one line of text 15 high, the
 * label starts at 100 - 6 - 15 = 79.
 */
const gateway = (element: string): Stencil => ({
  element,
  group: "gateway",
  size: { width: 40, height: 40 },
});
/**
 * Without a trigger the spread adds nothing, so the key is absent rather than undefined.
 * StartNoneEvent and StartEventRegistryEvent therefore have equal entries and differ only by id.
 */
const event = (element: string, trigger?: string): Stencil => ({
  element,
  group: "event",
  size: { width: 30, height: 30 },
  ...(trigger && { trigger }),
});
/**
 * Artifacts have no size in common, so each row brings its own.
 */
const artifact = (element: string, width: number, height: number): Stencil => ({
  element,
  group: "artifact",
  size: { width, height },
});
/**
 * The size is zero because an edge gets its extent from its points; reading a model gives it no
 * box either.
 */
const edge = (element: string): Stencil => ({ element, group: "edge", size: { width: 0, height: 0 } });

/**
 * Values for the trigger, spelled as BPMN names the definition elements. They can't be derived
 * from the constants: compensation is "compensateEventDefinition".
 */
const timer = "timerEventDefinition";
const message = "messageEventDefinition";
const signal = "signalEventDefinition";
const error = "errorEventDefinition";
const escalation = "escalationEventDefinition";
const conditional = "conditionalEventDefinition";
const compensation = "compensateEventDefinition";
const terminate = "terminateEventDefinition";

/** Every stencil of the workflow modeler by its id, which stored models hold. */
const table: Record<string, Stencil> = {
  Task: task("task"),
  UserTask: task("userTask"),
  ServiceTask: task("serviceTask"),
  SendTask: task("sendTask"),
  ReceiveTask: task("receiveTask"),
  ManualTask: task("manualTask"),
  ScriptTask: task("scriptTask"),
  MailTask: task("serviceTask"),
  HttpTask: task("serviceTask"),
  CMSContentTask: task("serviceTask"),
  SignatureTask: task("serviceTask"),
  TesselCaptureTask: task("serviceTask"),
  agentTask: task("serviceTask"),
  DecisionTask: task("businessRuleTask"),
  CaseTask: task("serviceTask"),
  SendEventTask: task("serviceTask"),
  CallActivity: task("callActivity"),

  SubProcess: container("subProcess"),
  EventSubProcess: container("subProcess"),
  AdhocSubProcess: container("adHocSubProcess"),

  ExclusiveGateway: gateway("exclusiveGateway"),
  InclusiveGateway: gateway("inclusiveGateway"),
  ParallelGateway: gateway("parallelGateway"),
  EventBasedGateway: gateway("eventBasedGateway"),

  StartNoneEvent: event("startEvent"),
  StartTimerEvent: event("startEvent", timer),
  StartMessageEvent: event("startEvent", message),
  StartSignalEvent: event("startEvent", signal),
  StartErrorEvent: event("startEvent", error),
  StartEscalationEvent: event("startEvent", escalation),
  StartConditionalEvent: event("startEvent", conditional),
  StartCompensationEvent: event("startEvent", compensation),
  StartEventRegistryEvent: event("startEvent"),

  CatchTimerEvent: event("intermediateCatchEvent", timer),
  CatchMessageEvent: event("intermediateCatchEvent", message),
  CatchSignalEvent: event("intermediateCatchEvent", signal),
  CatchConditionalEvent: event("intermediateCatchEvent", conditional),

  BoundaryTimerEvent: event("boundaryEvent", timer),
  BoundaryMessageEvent: event("boundaryEvent", message),
  BoundaryErrorEvent: event("boundaryEvent", error),
  BoundarySignalEvent: event("boundaryEvent", signal),
  BoundaryEscalationEvent: event("boundaryEvent", escalation),
  BoundaryConditionalEvent: event("boundaryEvent", conditional),
  BoundaryCompensationEvent: event("boundaryEvent", compensation),

  ThrowNoneEvent: event("intermediateThrowEvent"),
  ThrowMessageEvent: event("intermediateThrowEvent", message),
  ThrowSignalEvent: event("intermediateThrowEvent", signal),
  ThrowEscalationEvent: event("intermediateThrowEvent", escalation),
  ThrowCompensationEvent: event("intermediateThrowEvent", compensation),

  EndNoneEvent: event("endEvent"),
  EndMessageEvent: event("endEvent", message),
  EndErrorEvent: event("endEvent", error),
  EndSignalEvent: event("endEvent", signal),
  EndEscalationEvent: event("endEvent", escalation),
  EndCompensationEvent: event("endEvent", compensation),
  EndTerminateEvent: event("endEvent", terminate),

  Pool: { element: "participant", group: "swimlane", size: { width: 600, height: 250 } },
  Lane: { element: "lane", group: "swimlane", size: { width: 570, height: 250 } },

  TextAnnotation: artifact("textAnnotation", 100, 50),
  DataObject: artifact("dataObjectReference", 36, 50),
  DataStore: artifact("dataStoreReference", 50, 46),
  Group: artifact("group", 200, 150),

  SequenceFlow: edge("sequenceFlow"),
  MessageFlow: edge("messageFlow"),
  Association: edge("association"),
  DataAssociation: edge("dataInputAssociation"),
};

/**
 * The map keeps the order of the rows, which decides between stencils that share an element, so
 * moving a row can change how files are read. Unlike a plain object, it finds nothing for an id
 * such as "constructor".
 */
export const stencils: ReadonlyMap<string, Stencil> = new Map(Object.entries(table));

/** The canvas. */
export const rootStencil = "BPMNDiagram";

/** By which modelers know the stencils. */
export const stencilNamespace = "http://lumetry/stencilset/bpmn2.0#";

/**
 * A shape with an unknown stencil counts as a node, so its bounds are still read.
 */
export const isEdge = (stencilId: string): boolean => stencils.get(stencilId)?.group === "edge";

/**
 * Swimlanes, artifacts and edges are no flow nodes. The empty text stands in for an unknown id and
 * matches no group.
 */
export const isFlowNode = (stencilId: string): boolean =>
  ["activity", "container", "gateway", "event"].includes(stencils.get(stencilId)?.group ?? "");

/** Boundary events can sit on it. */
export const isActivity = (stencilId: string): boolean =>
  ["activity", "container"].includes(stencils.get(stencilId)?.group ?? "");

/**
 * Goes by the element, since the event group also holds start, intermediate and end events.
 */
export const isBoundaryEvent = (stencilId: string): boolean =>
  stencils.get(stencilId)?.element === "boundaryEvent";
