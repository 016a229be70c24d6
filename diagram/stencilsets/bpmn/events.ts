import type { IconName } from "../icons.ts";
import type { PropertyName } from "../properties.ts";
import type { Stencil } from "../stencil-set.ts";
import { type EventSymbol, eventView } from "../views/event.ts";
import { paint } from "../views/paint.ts";
import { general, listeners } from "./bundles.ts";
import { groups } from "./groups.ts";

interface Trigger {
  /** In a stencil's id. */
  id: string;
  title: string;
  symbol: EventSymbol & IconName;
  /** "Waits until …" */
  occurs?: string;
  /** What it does where it throws. */
  does?: string;
  catches?: PropertyName[];
  throws?: PropertyName[];
  /** It always stops what it interrupts. */
  alwaysInterrupts?: true;
}

const timer: Trigger = {
  id: "Timer",
  title: "Timer",
  symbol: "timer",
  occurs: "a time is reached",
  catches: ["mandatoryinfo", "timeduration", "timedate", "timecycle"],
};
const message: Trigger = {
  id: "Message",
  title: "Message",
  symbol: "message",
  occurs: "a message arrives",
  does: "Sends a message",
  catches: ["messageref"],
  throws: ["messageref"],
};
const signal: Trigger = {
  id: "Signal",
  title: "Signal",
  symbol: "signal",
  occurs: "a signal is broadcast",
  does: "Broadcasts a signal",
  catches: ["signalref"],
  throws: ["signalref"],
};
const error: Trigger = {
  id: "Error",
  title: "Error",
  symbol: "error",
  occurs: "an error is raised",
  does: "Raises an error",
  catches: ["errorref"],
  throws: ["errorref"],
  alwaysInterrupts: true,
};
const escalation: Trigger = {
  id: "Escalation",
  title: "Escalation",
  symbol: "escalation",
  occurs: "an escalation is raised",
  does: "Raises an escalation",
  catches: ["escalationref"],
  throws: ["escalationref"],
};
const conditional: Trigger = {
  id: "Conditional",
  title: "Conditional",
  symbol: "conditional",
  occurs: "a condition becomes true",
  catches: ["condition"],
};
const compensation: Trigger = {
  id: "Compensation",
  title: "Compensation",
  symbol: "compensation",
  occurs: "completed work has to be undone",
  does: "Undoes completed activities",
  throws: ["activityref"],
  alwaysInterrupts: true,
};
const terminate: Trigger = {
  id: "Terminate",
  title: "Terminate",
  symbol: "terminate",
  does: "Stops all other paths",
};
const registry: Trigger = {
  id: "EventRegistry",
  title: "Event registry",
  symbol: "starteventregistry",
  occurs: "an event comes in through a channel",
  catches: [
    "eventkey",
    "eventname",
    "eventoutparameters",
    "eventcorrelationparameters",
    "channelkey",
    "channelname",
    "channeldestination",
    "channeltype",
    "keydetectionfixedvalue",
    "keydetectionjsonfield",
    "keydetectionjsonpointer",
  ],
};

const withListeners = (...own: PropertyName[]) => general(...own, ...listeners);

/** Inside an event sub-process a start event may leave the work around it running. */
const start = ({ id, title, symbol, occurs, catches = [], alwaysInterrupts }: Trigger): Stencil => ({
  type: "node",
  id: id === "EventRegistry" ? "StartEventRegistryEvent" : `Start${id}Event`,
  title: `${title} start event`,
  description: `Starts when ${occurs}.`,
  groups: [groups.start],
  icon: symbol,
  iconColor: paint.startLine,
  view: eventView("start", symbol, true),
  properties: withListeners(...catches, ...(alwaysInterrupts ? [] : (["isinterrupting"] as const))),
  ...(alwaysInterrupts && { hiddenProperties: ["isinterrupting"] }),
});

const catching = ({ id, title, symbol, occurs, catches = [] }: Trigger): Stencil => ({
  type: "node",
  id: `Catch${id}Event`,
  title: `${title} catching event`,
  description: `Waits until ${occurs}.`,
  groups: [groups.catching],
  icon: symbol,
  iconColor: paint.eventLine,
  view: eventView("catch", symbol),
  properties: withListeners(...catches),
});

const boundary = ({ id, title, symbol, occurs, catches = [], alwaysInterrupts }: Trigger): Stencil => ({
  type: "node",
  id: `Boundary${id}Event`,
  title: `${title} boundary event`,
  description: `Sits on an activity and reacts when ${occurs}.`,
  groups: [groups.boundary],
  icon: symbol,
  iconColor: paint.eventLine,
  view: eventView("boundary", symbol, true),
  properties: withListeners(...catches, ...(alwaysInterrupts ? [] : (["cancelactivity"] as const))),
  ...(alwaysInterrupts && { hiddenProperties: ["cancelactivity"] }),
});

const throwing = ({ id, title, symbol, does, throws = [] }: Trigger): Stencil => ({
  type: "node",
  id: `Throw${id}Event`,
  title: `${title} throwing event`,
  description: `${does} and goes on.`,
  groups: [groups.throwing],
  icon: symbol,
  iconColor: paint.eventLine,
  view: eventView("throw", symbol),
  properties: withListeners(...throws),
});

const end = ({ id, title, symbol, does, throws = [] }: Trigger): Stencil => ({
  type: "node",
  id: `End${id}Event`,
  title: `${title} end event`,
  description: `${does} and ends the path.`,
  groups: [groups.end],
  icon: symbol,
  iconColor: paint.endLine,
  view: eventView("end", symbol),
  properties: withListeners(...throws),
});

export const startEvents: Stencil[] = [
  {
    type: "node",
    id: "StartNoneEvent",
    title: "Start event",
    description: "Starts when a person or a program starts the process.",
    groups: [groups.start],
    icon: "start_event",
    iconColor: paint.startLine,
    view: eventView("start"),
    properties: withListeners("initiator"),
  },
  ...[timer, message, signal, conditional, registry, error, escalation, compensation].map(start),
];

export const catchingEvents = [timer, message, signal, conditional].map(catching);

export const boundaryEvents = [timer, message, error, signal, escalation, conditional, compensation].map(
  boundary,
);

export const throwingEvents: Stencil[] = [
  {
    type: "node",
    id: "ThrowNoneEvent",
    title: "Intermediate event",
    description: "Marks a state that the process has reached.",
    groups: [groups.throwing],
    icon: "none",
    iconColor: paint.eventLine,
    view: eventView("throw"),
    properties: withListeners(),
  },
  ...[message, signal, escalation, compensation].map(throwing),
];

export const endEvents: Stencil[] = [
  {
    type: "node",
    id: "EndNoneEvent",
    title: "End event",
    description: "Ends the path.",
    groups: [groups.end],
    icon: "end_none",
    iconColor: paint.endLine,
    view: eventView("end"),
    properties: withListeners(),
  },
  ...[message, error, signal, escalation, compensation, terminate].map(end),
];
