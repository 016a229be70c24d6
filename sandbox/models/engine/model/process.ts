import type { Properties } from "./properties.ts";

/** What a deployed model says, in the form in which it runs. */
export interface Process {
  /** Holds all steps at the top. */
  readonly root: Element;
  /** Steps at any depth. */
  readonly elements: ReadonlyMap<string, Element>;
  readonly flows: ReadonlyMap<string, Flow>;
}

/** A step: an activity, a gateway or an event. */
export interface Element {
  readonly id: string;
  /** The id of its stencil, by which its behavior is found. */
  readonly kind: string;
  readonly name: string;
  readonly properties: Properties;
  /** The step that it lies in; none for the process itself. Pools and lanes hold nothing. */
  readonly holder: Element | undefined;
  readonly inner: Element[];
  /** In the order in which conditions are tested. */
  readonly outgoing: Flow[];
  readonly incoming: Flow[];
  /** The activity on whose border the event sits. */
  host: Element | undefined;
  /** The events on its border. */
  readonly borders: Element[];
  /** The activity that undoes it. */
  undo?: Element;
}

export interface Flow {
  readonly id: string;
  readonly name: string;
  readonly properties: Properties;
  readonly source: Element;
  readonly target: Element;
}

const eventKind = /^(Start|Catch|Boundary|Throw|End)(\w+?)Event$/;

/** What an event waits for or raises: "Timer", "Message", "None" … */
export const triggerOf = ({ kind }: Element): string | undefined => eventKind.exec(kind)?.[2];

export const isStart = ({ kind }: Element): boolean => kind.startsWith("Start");

export const isActivity = ({ kind }: Element): boolean => /(Task|Process|Activity)$/i.test(kind);

export const isEventSubProcess = ({ kind }: Element): boolean => kind === "EventSubProcess";
