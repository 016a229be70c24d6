import type { Criteria } from "#sandbox/models/cmmn";
import type { Declaration } from "./declared-variables.ts";
import type { Properties } from "./properties.ts";

/** The executable form of a deployed model, of a process or a case. */
export interface Process {
  /** The root scope, which contains the top-level steps. */
  readonly root: Element;
  /** Steps at any depth. */
  readonly elements: ReadonlyMap<string, Element>;
  readonly flows: ReadonlyMap<string, Flow>;
  /** What its data objects allow. */
  readonly declarations: readonly Declaration[];
}

/** A step: an activity, a gateway, an event or a plan item. */
export interface Element {
  readonly id: string;
  /** The id of its stencil, by which its behavior is found. */
  readonly kind: string;
  readonly name: string;
  readonly properties: Properties;
  /** The enclosing scope; undefined for the process itself. Pools and lanes aren't scopes. */
  readonly holder: Element | undefined;
  readonly inner: Element[];
  /** In the order in which conditions are tested. */
  readonly outgoing: Flow[];
  readonly incoming: Flow[];
  /** The activity on whose border the event sits. */
  host: Element | undefined;
  readonly boundaryEvents: Element[];
  /** Its compensation handler. */
  undo?: Element;
  /** Only the plan model and the plan items of a case have them. */
  readonly criteria?: Criteria;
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
