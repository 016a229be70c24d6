/*
 * Sets out what may connect to, lie inside, or turn into what in a workflow diagram. Most roles
 * are computed from the stencil lists, so a new task or event joins its roles by itself; the rules
 * then speak of these roles, or of single stencil ids where one stencil differs from its kind. Ids
 * written out as strings are not checked against the lists, so renaming a stencil means searching
 * for its id here.
 */
import type { ConnectionRuleJson, LayoutRuleJson, RulesJson } from "../format.ts";
import { ids } from "../stencil-set.ts";
import { artifacts } from "./artifacts.ts";
import { connections } from "./connections.ts";
import {
  boundaryEvents,
  catchingEvents,
  endEvents,
  innerStartEvents,
  startEvents,
  throwingEvents,
} from "./events.ts";
import { gateways } from "./gateways.ts";
import { tasks } from "./tasks.ts";

/**
 * Returns a new list in the same order. An id that isn't in the list is passed over silently, so a
 * misspelled one removes nothing.
 */
const without = (list: string[], ...left: string[]) => list.filter((id) => !left.includes(id));

/**
 * The event sub-process is left out: it starts through its own event, so no flow leads to it and
 * no boundary event sits on it.
 */
const activities = [...ids(tasks), "SubProcess", "AdhocSubProcess"];
/**
 * Holds the starts of event sub-processes as well; the roles below separate the two kinds.
 */
const starts = ids(startEvents);
/**
 * What a sequence flow can both enter and leave, apart from the event-based gateway, which has its
 * own rule for leaving.
 */
const steps = [...activities, ...ids(gateways), ...ids(catchingEvents), ...ids(throwingEvents)];
/**
 * These must equal the ids that the events are built with: prefix, trigger id, then Event, as in
 * Boundary, Message, Event.
 */
const messageCatchers = ["StartMessageEvent", "CatchMessageEvent", "BoundaryMessageEvent"];
const messageThrowers = ["ThrowMessageEvent", "EndMessageEvent"];

/** What the rules call the stencils. A name never equals a stencil's id. */
export const roles: Record<string, string[]> = {
  Activity: activities,
  Gateway: ids(gateways),
  StartEvent: starts,
  CatchEvent: ids(catchingEvents),
  ThrowEvent: ids(throwingEvents),
  EndEvent: ids(endEvents),
  BoundaryEvent: ids(boundaryEvents),

  /** Starts of a process, and of an event sub-process. */
  TopStart: without(starts, ...ids(innerStartEvents)),
  EventStart: without(starts, "StartNoneEvent"),
  /** What stands between start and end. */
  Step: [...steps, "EventSubProcess"],
  Artifact: ids(artifacts),
  Data: ["DataObject", "DataStore"],

  SequenceSource: without(
    [...starts, ...steps, ...ids(boundaryEvents)],
    "EventBasedGateway",
    "BoundaryCompensationEvent",
  ),
  SequenceTarget: [...steps, ...ids(endEvents)],
  /** What an event-based gateway can wait for. */
  Awaited: [...ids(catchingEvents), "ReceiveTask"],
  MessageSource: ["Pool", ...activities, ...messageThrowers],
  MessageTarget: ["Pool", ...activities, ...messageCatchers],
  /** Containers whose border no sequence flow crosses. */
  Scope: ["Pool", "SubProcess", "EventSubProcess", "AdhocSubProcess"],
  /** What notes can be about. */
  Annotated: [
    "Pool",
    "EventSubProcess",
    ...steps,
    ...starts,
    ...ids(endEvents),
    ...without(ids(boundaryEvents), "BoundaryCompensationEvent"),
    ...without(ids(artifacts), "TextAnnotation"),
    "SequenceFlow",
    "MessageFlow",
  ],

  /** Stencils that can replace each other. */
  TaskMorph: ids(tasks),
  ContainerMorph: ["SubProcess", "AdhocSubProcess"],
  EdgeMorph: ids(connections),
};

/**
 * The event-based gateway and the boundary compensation event are taken out of SequenceSource
 * because each has narrower targets. The gateway leads only to catching events and receive tasks;
 * the compensation event uses an association to an activity instead of a sequence flow.
 */
const connectionRules: ConnectionRuleJson[] = [
  {
    role: "SequenceFlow",
    connects: [
      { from: "SequenceSource", to: ["SequenceTarget"] },
      { from: "EventBasedGateway", to: ["Awaited"] },
    ],
    within: "Scope",
  },
  {
    role: "MessageFlow",
    connects: [{ from: "MessageSource", to: ["MessageTarget"] }],
    across: "Pool",
  },
  {
    role: "Association",
    connects: [
      { from: "TextAnnotation", to: ["Annotated", "BoundaryCompensationEvent"] },
      { from: "Annotated", to: ["TextAnnotation"] },
      { from: "BoundaryCompensationEvent", to: ["Activity"] },
    ],
  },
  {
    role: "DataAssociation",
    connects: [
      { from: "Data", to: ["Activity", "ThrowEvent", "EndEvent"] },
      { from: "Activity", to: ["Data"] },
      { from: "CatchEvent", to: ["Data"] },
      { from: "StartEvent", to: ["Data"] },
    ],
  },
  // Boundary events sit on the border of activities.
  { role: "BoundaryEvent", connects: [{ from: "Activity", to: ["BoundaryEvent"] }] },
];

/** Flows run from left to right, messages up and down. */
const messageSides = { edgeRole: "MessageFlow", t: 3, b: 3 };
/**
 * The entry for message flows covers top and bottom, the one without an edge role covers the right
 * side, where other lines leave.
 */
const outs = [messageSides, { r: 3 }];
const ins = [messageSides, { l: 3 }];
/** Their names stand below. */
const eventOuts = [messageSides, { r: 3, t: 2 }];
/**
 * The top counts for less than the left side, 2 against 3, and the bottom is left to messages
 * because the name is there.
 */
const eventIns = [messageSides, { l: 3, t: 2 }];
/**
 * An end event has only message sides for outgoing lines, since no sequence flow starts from it
 * but an end message event can send a message. A boundary event has no incoming sides, as it is
 * never the target of a sequence flow.
 */
const layoutRules: LayoutRuleJson[] = [
  { role: "Activity", ins, outs },
  { role: "CatchEvent", ins: eventIns, outs: eventOuts },
  { role: "ThrowEvent", ins: eventIns, outs: eventOuts },
  { role: "StartEvent", ins: eventIns, outs: eventOuts },
  { role: "EndEvent", ins: eventIns, outs: [messageSides] },
  { role: "BoundaryEvent", out: { t: 3, b: 3 } },
  { role: "Gateway", in: { t: 4, b: 4, l: 3 }, out: { t: 4, b: 4, r: 3 } },
];

/**
 * A pool takes only lanes directly, so steps go into a lane, and lanes can be nested. The kind of
 * start depends on the container: a plain sub-process takes just the start without a trigger, an
 * event sub-process every start but that one, and an ad-hoc sub-process has neither start nor end
 * events. Boundary events appear in no container's list; their connection rule ties them to
 * activities.
 */
export const rules: RulesJson = {
  connectionRules,
  cardinalityRules: [
    { role: "BoundaryCompensationEvent", outgoingEdges: [{ role: "Association", maximum: 1 }] },
  ],
  containmentRules: [
    { role: "BPMNDiagram", contains: ["Pool", "TopStart", "Step", "EndEvent", "Artifact"] },
    { role: "Pool", contains: ["Lane"] },
    { role: "Lane", contains: ["Lane", "TopStart", "Step", "EndEvent", "Artifact"] },
    { role: "SubProcess", contains: ["StartNoneEvent", "Step", "EndEvent", "Artifact"] },
    { role: "EventSubProcess", contains: ["EventStart", "Step", "EndEvent", "Artifact"] },
    { role: "AdhocSubProcess", contains: ["Step", "Artifact"] },
  ],
  morphingRules: [
    { role: "TaskMorph", baseMorphs: ["UserTask"], preserveBounds: true },
    { role: "Gateway", baseMorphs: ["ExclusiveGateway"] },
    { role: "StartEvent", baseMorphs: ["StartNoneEvent"] },
    { role: "CatchEvent", baseMorphs: ["CatchTimerEvent"] },
    { role: "ThrowEvent", baseMorphs: ["ThrowNoneEvent"] },
    { role: "EndEvent", baseMorphs: ["EndNoneEvent"] },
    { role: "BoundaryEvent", baseMorphs: ["BoundaryTimerEvent"] },
    { role: "ContainerMorph", baseMorphs: ["SubProcess"], preserveBounds: true },
    { role: "EdgeMorph", baseMorphs: ["SequenceFlow", "MessageFlow"], showInShapeMenu: false },
  ],
  layoutRules,
};
