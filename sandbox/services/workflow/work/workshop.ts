/*
 * Runs the external work of all instances side by side and reports each outcome as a command.
 * `take` compares an instance's current orders with those under way, aborts what is no longer
 * wanted, and hands new ones to `#undertake`. The map `#underWay` decides who may report: an order
 * that has lost its entry tells nothing when its work ends.
 */
import { type Command, type Execution, failWork, finishWork } from "#sandbox/models/engine";
import type { RunningInstance } from "#sandbox/services/workflow-records";
import { ScriptRunner } from "../scripts/script-runner.ts";
import type { Surroundings } from "./assignment.ts";
import { WorkFailure } from "./failure.ts";
import { type OwnWork, perform } from "./perform.ts";
import { visibleVariables } from "./variables.ts";

export interface Order {
  id: string;
  work: OwnWork;
  execution: Execution;
}

interface Undertaking {
  instanceId: string;
  stop: AbortController;
}

/** Does what the steps of all instances order, and tells what came of it. */
export class Workshop {
  readonly #surroundings: Surroundings;
  readonly #scripts = new ScriptRunner();
  /**
   * Keyed by the id of the order.
   */
  readonly #underWay = new Map<string, Undertaking>();
  readonly #tell: (instanceId: string, command: Command) => void;

  constructor(
    surroundings: Omit<Surroundings, "scripts">,
    tell: (instanceId: string, command: Command) => void,
  ) {
    this.#surroundings = { ...surroundings, scripts: this.#scripts };
    this.#tell = tell;
  }

  isBusyFor(id: string): boolean {
    return [...this.#underWay.values()].some(({ instanceId }) => instanceId === id);
  }

  /** Begins with new orders of an instance, and drops those that are no longer among them. */
  take(record: RunningInstance, orders: Order[]): void {
    const { id } = record.instance;
    const wanted = new Set(orders.map((order) => order.id));
    for (const [orderId, { instanceId, stop }] of this.#underWay) {
      if (instanceId !== id || wanted.has(orderId)) continue;
      // Removed before the abort, so that the aborted work finds no entry and its failure isn't
      // told.
      this.#underWay.delete(orderId);
      stop.abort();
    }
    // A suspended instance begins nothing new, but work that is still wanted goes on.
    if (record.instance.suspended) return;
    for (const order of orders) if (!this.#underWay.has(order.id)) void this.#undertake(record, order);
  }

  stop(): void {
    for (const { stop } of this.#underWay.values()) stop.abort();
    this.#underWay.clear();
    this.#scripts.stop();
  }

  async #undertake({ instance, starter }: RunningInstance, { id, work, execution }: Order): Promise<void> {
    const stop = new AbortController();
    // Set before the first await, so the next `take` already finds the order and doesn't begin it
    // twice.
    this.#underWay.set(id, { instanceId: instance.id, stop });
    const variables = visibleVariables(instance, execution);
    const assignment = {
      ...this.#surroundings,
      instance,
      execution,
      variables,
      starter,
      signal: stop.signal,
    };
    // Both outcomes become a command here, so failed work doesn't reject this promise, which
    // `take` leaves unawaited.
    const command = await perform(work, assignment).then(
      (result) => finishWork(id, result),
      (error: unknown) => failure(id, error),
    );
    // `delete` gives false when `take` or `stop` has removed the entry meanwhile.
    if (this.#underWay.delete(id)) this.#tell(instance.id, command);
  }
}

function failure(id: string, error: unknown): Command {
  if (error instanceof WorkFailure) return failWork(id, error, error.calls);
  // An unexpected error goes to the log in full, while the job gets a general message.
  console.error(error);
  return failWork(id, { code: "", message: "The sandbox failed; its log says why" });
}
