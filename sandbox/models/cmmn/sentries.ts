import { isRecord, type Model, recordOf, type Shape, textOf } from "#sandbox/models/bpmn";
import { isCriterion, isPlanItem } from "./stencils.ts";

/** What a plan item does that a sentry can wait for. */
export type Transition = "start" | "complete" | "exit";

/** It is satisfied when all its on-parts have occurred and its condition holds. */
export interface Sentry {
  /** Id of its criterion. */
  readonly id: string;
  readonly onParts: readonly OnPart[];
  /** "" always holds. */
  readonly condition: string;
  /** On-parts count only at the moment when they occur. Otherwise they are remembered. */
  readonly isOnEvent: boolean;
}

export interface OnPart {
  readonly id: string;
  readonly sourceId: string;
  readonly transition: Transition | undefined;
  /** Only an exit by this criterion counts. */
  readonly criterionId?: string;
}

export interface Criteria {
  readonly entry: readonly Sentry[];
  readonly exit: readonly Sentry[];
}

/**
 * The transitions by standard event. The modeler proposes "complete" whatever the source is, so it also means that
 * a milestone or listener occurs. Nothing but an exit terminates a plan item.
 */
export const transitions: ReadonlyMap<string, Transition> = new Map([
  ["start", "start"],
  ["complete", "complete"],
  ["occur", "complete"],
  ["exit", "exit"],
  ["terminate", "exit"],
]);

export const standardEventOf = ({ properties }: Shape): string =>
  textOf(properties, "standardevent") || "complete";

/** The criteria on the border of a shape. */
export const criteriaOn = ({ shapes }: Model, host: Shape): Shape[] =>
  shapes.filter((shape) => shape.host === host && isCriterion(shape.kind));

/** The plan item that an association into a criterion waits for. It may begin at one of that item's exit criteria. */
export function sourceItemOf({ source, target }: Shape): Shape | undefined {
  const item = source?.kind === "ExitCriterion" ? source.host : source;
  return item && isPlanItem(item.kind) && isCriterion(target?.kind ?? "") ? item : undefined;
}

/** The id of the plan item that starts a timer; "" if the timer starts with its stage. */
export function startTriggerOf({ properties }: Shape): string {
  const trigger = recordOf(properties.starttrigger);
  return isRecord(trigger) ? textOf(trigger, "id") : "";
}

/** The sentries of a plan item or the plan model. The start trigger of a timer acts as an entry criterion. */
export function criteriaOf(model: Model, shape: Shape): Criteria {
  const criteria = criteriaOn(model, shape);
  const ofKind = (kind: string) => criteria.filter((criterion) => criterion.kind === kind).map(sentryOf);
  const { id } = shape;
  const sourceId = startTriggerOf(shape);
  const onParts = [{ id, sourceId, transition: transitions.get(standardEventOf(shape)) }];
  return {
    entry: sourceId ? [{ id, onParts, condition: "", isOnEvent: false }] : ofKind("EntryCriterion"),
    exit: ofKind("ExitCriterion"),
  };
}

const sentryOf = ({ id, properties, incoming }: Shape): Sentry => ({
  id,
  onParts: incoming.flatMap(onPartOf),
  condition: textOf(properties, "condition"),
  isOnEvent: textOf(properties, "triggermode") === "onEvent",
});

function onPartOf(association: Shape): OnPart[] {
  const { id, source } = association;
  const item = sourceItemOf(association);
  if (!item) return [];
  return source && source !== item
    ? [{ id, sourceId: item.id, transition: "exit", criterionId: source.id }]
    : [{ id, sourceId: item.id, transition: transitions.get(standardEventOf(association)) }];
}
