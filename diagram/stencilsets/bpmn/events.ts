/*
 * Builds the event stencils by combining triggers, which say what happens, with places, which say
 * where the event stands. A trigger supplies phrases and properties, a place supplies the id
 * prefix, group, color and sentence, and the events function merges them into one stencil per
 * trigger. Events without a trigger come from plain. The exported lists decide which combinations
 * exist, and the rules build their roles from the same lists.
 */
import { general, listeners } from "../bundles.ts";
import type { IconName } from "../icons.ts";
import type { PropertyName } from "../properties.ts";
import type { Stencil } from "../stencil-set.ts";
import { type EventKind, type EventSymbol, eventView } from "../views/event.ts";
import { paint } from "../views/paint.ts";
import { groups } from "./groups.ts";

/**
 * The waiting places read occurs and catches, the throwing and end places read does and throws. A
 * trigger listed in a place without the matching phrase would get the word undefined in its
 * description.
 */
interface Trigger {
  /** In a stencil's id. */
  id: string;
  /**
   * Comes first in the stencil's title: Timer and start event give "Timer start event".
   */
  title: string;
  /**
   * Used both for the drawing inside the circle and as the palette icon, so it has to be a valid
   * name for both.
   */
  symbol: EventSymbol & IconName;
  /** "Waits until …" */
  occurs?: string;
  /** What it does where it throws. */
  does?: string;
  /**
   * Left out, the event simply gets no properties of its own.
   */
  catches?: PropertyName[];
  throws?: PropertyName[];
  /** It always stops what it interrupts. */
  alwaysInterrupts?: true;
  /** As a start event it stands in event sub-processes only. */
  inner?: true;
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
/**
 * Because it always interrupts, its start and boundary stencils carry the interrupting property as
 * a hidden one.
 */
const error: Trigger = {
  id: "Error",
  title: "Error",
  symbol: "error",
  occurs: "an error is raised",
  does: "Raises an error",
  catches: ["errorref"],
  throws: ["errorref"],
  alwaysInterrupts: true,
  inner: true,
};
/**
 * Unlike an error it may leave the surrounding activity running, so the interrupting choice stays
 * visible.
 */
const escalation: Trigger = {
  id: "Escalation",
  title: "Escalation",
  symbol: "escalation",
  occurs: "an escalation is raised",
  does: "Raises an escalation",
  catches: ["escalationref"],
  throws: ["escalationref"],
  inner: true,
};
const conditional: Trigger = {
  id: "Conditional",
  title: "Conditional",
  symbol: "conditional",
  occurs: "a condition becomes true",
  catches: ["condition"],
};
/**
 * It has nothing to set up where it is caught, hence no catches; where it is thrown, it can refer
 * to an activity.
 */
const compensation: Trigger = {
  id: "Compensation",
  title: "Compensation",
  symbol: "compensation",
  occurs: "completed work has to be undone",
  does: "Undoes completed activities",
  throws: ["activityref"],
  alwaysInterrupts: true,
  inner: true,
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

/**
 * The describe and properties functions are taken out of the object before they are called, so
 * they must not rely on this.
 */
interface Place {
  /** Begins the ids of its stencils. */
  prefix: string;
  /**
   * In lower case, since it follows the trigger's title.
   */
  title: string;
  group: string;
  color: string;
  describe(trigger: Trigger): string;
  properties(trigger: Trigger): PropertyName[] | undefined;
  /** Says whether the event stops the activity around it. */
  interrupts?: PropertyName;
}

/** Where events stand in a process. */
const places: Record<EventKind, Place> = {
  start: {
    prefix: "Start",
    title: "start event",
    group: groups.start,
    color: paint.startLine,
    // An error gives "Starts an event sub-process when an error is raised.", a timer "Starts when
    // a time is reached."
    describe: ({ inner, occurs }) => `Starts ${inner ? "an event sub-process " : ""}when ${occurs}.`,
    properties: ({ catches }) => catches,
    interrupts: "isinterrupting",
  },
  catch: {
    prefix: "Catch",
    title: "catching event",
    group: groups.catching,
    color: paint.eventLine,
    describe: ({ occurs }) => `Waits until ${occurs}.`,
    properties: ({ catches }) => catches,
  },
  boundary: {
    prefix: "Boundary",
    title: "boundary event",
    group: groups.boundary,
    color: paint.eventLine,
    describe: ({ occurs }) => `Sits on an activity and reacts when ${occurs}.`,
    properties: ({ catches }) => catches,
    interrupts: "cancelactivity",
  },
  throw: {
    prefix: "Throw",
    title: "throwing event",
    group: groups.throwing,
    color: paint.eventLine,
    // The phrase opens the sentence, so does begins with a capital while occurs doesn't: "Sends a
    // message and goes on."
    describe: ({ does }) => `${does} and goes on.`,
    properties: ({ throws }) => throws,
  },
  end: {
    prefix: "End",
    title: "end event",
    group: groups.end,
    color: paint.endLine,
    describe: ({ does }) => `${does} and ends the path.`,
    properties: ({ throws }) => throws,
  },
};

/**
 * The stencils come out in the order of the triggers, which becomes their order in the palette.
 */
const events = (kind: EventKind, ...triggers: Trigger[]): Stencil[] =>
  triggers.map((trigger) => {
    const { prefix, title, group, color, describe, properties, interrupts } = places[kind];
    const choice = interrupts ? [interrupts] : [];
    // A timer start shows isinterrupting; an error start moves it to the hidden properties, so the
    // stencil still has it. In a place without the choice, both lists are empty.
    const [shown, hidden] = trigger.alwaysInterrupts ? [[], choice] : [choice, []];
    // The view is told whether the place has an interrupting choice at all, even when that choice
    // is hidden.
    return {
      type: "node",
      id: `${prefix}${trigger.id}Event`,
      title: `${trigger.title} ${title}`,
      description: describe(trigger),
      groups: [group],
      icon: trigger.symbol,
      iconColor: color,
      view: eventView(kind, trigger.symbol, interrupts !== undefined),
      properties: general(...(properties(trigger) ?? []), ...shown, ...listeners),
      hiddenProperties: hidden,
    };
  });

/** An event without a trigger. */
const plain = (
  kind: EventKind,
  title: string,
  description: string,
  icon: IconName,
  ...own: PropertyName[]
): Stencil => ({
  type: "node",
  id: `${places[kind].prefix}NoneEvent`,
  title,
  description,
  groups: [places[kind].group],
  icon,
  iconColor: places[kind].color,
  view: eventView(kind),
  properties: general(...own, ...listeners),
});

/** Starts that only an event sub-process can have. */
export const innerStartEvents = events("start", error, escalation, compensation);

/**
 * The inner starts are included here and also exported separately, so that the rules can subtract
 * them from all starts.
 */
export const startEvents = [
  plain(
    "start",
    "Start event",
    "Starts when a person or a program starts the process.",
    "start_event",
    "initiator",
  ),
  ...events("start", timer, message, signal, conditional, registry),
  ...innerStartEvents,
];

export const catchingEvents = events("catch", timer, message, signal, conditional);

/**
 * Compensation can be caught here and in a start event, but it isn't among the catching events in
 * the flow.
 */
export const boundaryEvents = events(
  "boundary",
  timer,
  message,
  error,
  signal,
  escalation,
  conditional,
  compensation,
);

export const throwingEvents = [
  plain("throw", "Intermediate event", "Marks a state that the process has reached.", "none"),
  ...events("throw", message, signal, escalation, compensation),
];

/**
 * Error and terminate throw only here; neither is in the throwing list, whose events go on
 * afterwards.
 */
export const endEvents = [
  plain("end", "End event", "Ends the path.", "end_none"),
  ...events("end", message, error, signal, escalation, compensation, terminate),
];
