/*
 * Keeps the timed start events of deployed models, each as a stored record and a timer under the
 * same id. The records outlast a stop, and `resume` sets the timers again from them. `#put` and
 * `#remove` change both together, so that neither exists without the other while the sandbox runs.
 */
import type { Caller, Collection, Store } from "#sandbox/kernel";
import { nextSchedule, type Schedule } from "#sandbox/models/engine";
import type { Model } from "#sandbox/services/workflow-records";
import type { Models } from "../models.ts";
import { Timers } from "./timers.ts";

interface StoredSchedule extends Schedule {
  modelId: string;
  /** Who deployed the model, and so starts its instances. */
  starter: Caller;
}

/** Starts the processes that begin at a time. Only the newest version of a model does. */
export class Schedules {
  readonly #records: Collection<StoredSchedule>;
  readonly #models: Models;
  readonly #begin: (model: Model, starter: Caller, eventId: string) => void;
  readonly #timers = new Timers();

  constructor(store: Store, models: Models, begin: (model: Model, starter: Caller, eventId: string) => void) {
    this.#records = store.collection("workflow/schedules");
    this.#models = models;
    this.#begin = begin;
  }

  resume(): void {
    // A time that passed in the meantime gives a delay of 0, so its process starts soon after the
    // resume.
    for (const schedule of this.#records.values()) this.#put(schedule);
  }

  renew(model: Model, starter: Caller, schedules: Schedule[]): void {
    // Old schedules go before new ones are put, as the new ones have the same key and family and
    // would be removed too.
    for (const schedule of [...this.#records.values()]) {
      const other = this.#models.get(schedule.modelId);
      if (other?.key === model.key && other.family === model.family) this.#remove(schedule);
    }
    for (const schedule of schedules) this.#put({ ...schedule, modelId: model.id, starter });
  }

  drop({ id }: Model): void {
    for (const schedule of [...this.#records.values()]) if (schedule.modelId === id) this.#remove(schedule);
  }

  stop(): void {
    this.#timers.stop();
  }

  #put(schedule: StoredSchedule): void {
    const id = idOf(schedule);
    this.#records.put(id, schedule);
    this.#timers.set(id, schedule.due, () => this.#onDue(schedule));
  }

  #remove(schedule: StoredSchedule): void {
    const id = idOf(schedule);
    this.#records.delete(id);
    this.#timers.set(id, undefined, () => {});
  }

  #onDue(schedule: StoredSchedule): void {
    const { modelId, starter, eventId } = schedule;
    // The following time is stored before the process starts, so a failing start doesn't end the
    // series.
    const next = nextSchedule(schedule, new Date());
    if (next) this.#put({ ...next, modelId, starter });
    else this.#remove(schedule);
    const model = this.#models.get(modelId);
    if (model) this.#begin(model, starter, eventId);
  }
}

/**
 * One schedule for each start event of a model; putting the same pair again overwrites it.
 */
const idOf = ({ modelId, eventId }: StoredSchedule): string => `${modelId}:${eventId}`;
