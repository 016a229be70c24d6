import type { Collection, Store } from "#sandbox/kernel";
import { type ContentObject, seriesOf } from "./objects/content-object.ts";
import { principal } from "./principals.ts";

/** Something that happened to an object, in the form of the audit service. */
export interface HistoryEvent {
  action_name: string;
  event_source: string;
  event_status: string;
  event_application: string;
  event_user: string;
  event_message: string;
  additional_data?: string;
  event_time: string;
}

/** The events of a subscription's objects. All versions of a file share theirs. */
export class History {
  readonly #events: Collection<HistoryEvent[]>;

  constructor(store: Store, contractId: string) {
    this.#events = store.collection(`cms/${contractId}/history`);
  }

  add(object: ContentObject, event: HistoryEvent): void {
    const series = seriesOf(object);
    this.#events.put(series, [...(this.#events.get(series) ?? []), event]);
  }

  record(object: ContentObject, userId: string, action: string, message: string): void {
    this.add(object, event(action, userId, message, new Date().toISOString()));
  }

  /** The newest first. The object itself tells when it was made. */
  of(object: ContentObject): HistoryEvent[] {
    const later = this.#events.get(seriesOf(object)) ?? [];
    const isTold = later[0]?.action_name === "create_object";
    const known = isTold ? [] : impliedEvents(object, object.category).slice(0, later.length ? 1 : 2);
    return [...known, ...later].reverse();
  }
}

type Stamped = Pick<ContentObject, "created_by" | "create_time" | "updated_by" | "update_time">;

/** The events that a record's own times tell: its creation, then its last change if there was one. */
export function impliedEvents(record: Stamped, kind: string): HistoryEvent[] {
  const { created_by, create_time, updated_by, update_time } = record;
  const made = event("create_object", created_by, `The ${kind} was created`, create_time);
  const changed = event("update_object", updated_by, `The ${kind} was changed`, update_time);
  return update_time === create_time ? [made] : [made, changed];
}

function event(action: string, userId: string, message: string, time: string): HistoryEvent {
  return {
    action_name: action,
    event_source: "API",
    event_status: "SUCCESS",
    event_application: "Content service",
    event_user: principal(userId).email,
    event_message: message,
    event_time: time,
  };
}
