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
    const { created_by, create_time, updated_by, update_time, category } = object;
    const later = this.#events.get(seriesOf(object)) ?? [];
    const made = event("create_object", created_by, `The ${category} was created`, create_time);
    const changed = event("update_object", updated_by, `The ${category} was changed`, update_time);
    const isTold = later[0]?.action_name === made.action_name;
    const known = isTold ? [] : later.length || update_time === create_time ? [made] : [made, changed];
    return [...known, ...later].reverse();
  }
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
