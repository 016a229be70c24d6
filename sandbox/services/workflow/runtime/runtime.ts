import { randomUUID } from "node:crypto";
import type { Caller, Collection } from "#sandbox/kernel";
import {
  advance,
  type CalledProcess,
  type Command,
  type EngineEvent,
  type Execution,
  failWork,
  finishWork,
  type Instance,
  newInstance,
  type Outcome,
  Problem,
  reachTime,
  readProcess,
  receiveMessage,
  receiveSignal,
  schedulesOf,
  start,
  terminateInstance,
  type Variable,
  type Work,
} from "#sandbox/models/engine";
import { Chronicle } from "#sandbox/services/history";
import { type Model, type RunningInstance, runningIn } from "#sandbox/services/workflow-records";
import { type Deployment, Models } from "../models.ts";
import type { Surroundings } from "../work/assignment.ts";
import { type Order, Workshop } from "../work/workshop.ts";
import { Clocks } from "./clocks.ts";
import { type Notice, receiversOf } from "./receivers.ts";
import { Schedules } from "./schedules.ts";
import { Turns } from "./turns.ts";

/** What is said about an instance that begins. */
export interface Beginning {
  id?: string;
  name?: string;
  businessKey?: string | null;
  variables?: Variable[];
  debugMode?: boolean;
  /** The start event; by default the usual one. */
  eventId?: string;
  caller?: Instance["caller"];
}

type ProcessOrder = Extract<Work, { type: "process" }> & { id: string };

/** How long a caller waits for an instance that is at work. */
const mostPatience = 20_000;
/** A process can call itself. */
const mostCallers = 30;

/** Keeps the running instances, and lets them go on when something has happened. */
export class Runtime {
  readonly running: Collection<RunningInstance>;
  readonly models: Models;
  readonly #chronicle: Chronicle;
  readonly #workshop: Workshop;
  readonly #schedules: Schedules;
  readonly #clocks = new Clocks();
  readonly #turns = new Turns(() => this.#lookAround());
  readonly #watchers = new Set<() => void>();

  constructor(surroundings: Omit<Surroundings, "scripts">) {
    this.running = runningIn(surroundings.store);
    this.models = new Models(surroundings.store);
    this.#chronicle = new Chronicle(surroundings.store);
    this.#workshop = new Workshop(surroundings, (id, command) =>
      this.#later(() => this.#change(id, command)),
    );
    this.#schedules = new Schedules(surroundings.store, this.models, (model, starter, eventId) =>
      this.#later(() => this.#begin(model, starter, { eventId })),
    );
  }

  /** Goes on with all that ran when the sandbox stopped. */
  resume(): void {
    this.#later(() => {
      for (const record of this.running.values()) this.#follow(record);
    });
    this.#schedules.resume();
  }

  stop(): void {
    this.#turns.stop();
    this.#clocks.stop();
    this.#workshop.stop();
    this.#schedules.stop();
  }

  deploy(owner: Caller, deployment: Deployment): Model {
    // What can't be read isn't stored.
    const schedules = schedulesOf(readProcess(deployment.content), new Date());
    const model = this.models.deploy(owner, deployment);
    this.#schedules.renew(model, owner, schedules);
    return model;
  }

  /** Deletes a model with all that runs after it. */
  undeploy(model: Model): void {
    for (const { modelId, instance } of [...this.running.values()]) {
      if (modelId === model.id) this.change(instance.id, terminateInstance("Its model was deleted"));
    }
    this.models.delete(model.id);
    this.#schedules.drop(model);
  }

  /** Begins an instance, and tells its id. */
  begin(model: Model, starter: Caller, beginning: Beginning): string {
    const id = this.#begin(model, starter, beginning);
    this.#turns.take();
    return id;
  }

  change(id: string, command: Command): void {
    this.#change(id, command);
    this.#turns.take();
  }

  /** Resolves when an instance waits or has ended. */
  settled(id: string): Promise<void> {
    return new Promise((done) => {
      const finish = () => {
        clearTimeout(timer);
        this.#watchers.delete(check);
        done();
      };
      const check = () => {
        if (!this.#turns.areLeft && !this.#isAtWork(id)) finish();
      };
      const timer = setTimeout(finish, mostPatience);
      this.#watchers.add(check);
      check();
    });
  }

  #isAtWork(id: string): boolean {
    return (
      this.#workshop.isBusyFor(id) || this.#calledBy(id).some((child) => this.#isAtWork(child.instance.id))
    );
  }

  #calledBy(id: string): RunningInstance[] {
    return [...this.running.values()].filter(({ instance }) => instance.caller?.instanceId === id);
  }

  /** Does something for which nobody waits. */
  #later(turn: () => void): void {
    this.#turns.add(turn);
    this.#turns.take();
  }

  /** Somebody may have waited for what has happened. */
  #lookAround(): void {
    for (const check of [...this.#watchers]) check();
  }

  #begin(model: Model, starter: Caller, beginning: Beginning): string {
    const { id = randomUUID(), name = "", businessKey = null, variables = [], eventId, caller } = beginning;
    const now = new Date();
    const about = {
      id,
      processDefinitionId: model.processDefinitionId,
      name,
      businessKey,
      startUserId: starter.userId,
      ...(caller && { caller }),
      ...(beginning.debugMode && { debugMode: true as const }),
    };
    const record = { modelId: model.id, starter, instance: newInstance(about, now) };
    // A model that can't begin leaves no trace.
    const outcome = advance(this.models.process(model), record.instance, now, start(variables, eventId));
    this.#chronicle.begin(about, model, starter, now);
    this.#keep(record, outcome, now);
    return id;
  }

  #change(id: string, command: Command): void {
    const record = this.running.get(id);
    const model = this.models.get(record?.modelId ?? "");
    if (!record || !model) return;
    const now = new Date();
    this.#keep(record, advance(this.models.process(model), record.instance, now, command), now);
  }

  /** Stores what has become of an instance, and sees to what follows from it. */
  #keep(record: RunningInstance, { instance, events }: Outcome, now: Date): void {
    const changed = { ...record, instance };
    this.#chronicle.note(instance, events, now);
    if (instance.executions.length > 0) this.running.put(instance.id, changed);
    else this.running.delete(instance.id);
    this.#follow(changed);
    for (const event of events) this.#passOn(changed, event);
  }

  /** Sees to all that an instance waits for. */
  #follow(record: RunningInstance): void {
    const { instance } = record;
    this.#clocks.set(instance.id, nextDue(instance), () =>
      this.#later(() => this.#change(instance.id, reachTime)),
    );
    const orders: Order[] = [];
    const called = new Set<string>();
    for (const execution of instance.executions) {
      if (execution.wait?.for !== "work") continue;
      const { id, work } = execution.wait;
      if (work.type !== "process") orders.push({ id, work, execution });
      else {
        called.add(id);
        this.#turns.add(() => this.#call(record, execution, { id, ...work }));
      }
    }
    this.#workshop.take(record, orders);
    for (const child of this.#calledBy(instance.id)) {
      if (called.has(child.instance.id)) continue;
      this.#turns.add(() =>
        this.#change(child.instance.id, terminateInstance("Its caller doesn't wait for it")),
      );
    }
  }

  /** Begins a process that a step calls. It gets the id of the work, so that it is known after a restart. */
  #call({ instance, starter }: RunningInstance, execution: Execution, order: ProcessOrder): void {
    const { id, process, variables } = order;
    const caller = this.running.get(instance.id)?.instance;
    const isWanted = caller?.executions.some(({ wait }) => wait?.for === "work" && wait.id === id);
    if (!isWanted || caller?.suspended || this.running.get(id)) return;
    try {
      if (this.#countCallers(instance) > mostCallers)
        throw new Problem("The processes call each other without an end");
      const model = this.#findCalled(process, starter);
      const about = { name: instance.name, caller: { instanceId: instance.id, executionId: execution.id } };
      this.#begin(model, starter, { id, variables, ...about });
    } catch (error) {
      if (!(error instanceof Problem)) throw error;
      this.#change(instance.id, failWork(id, { code: "", message: error.message }));
    }
  }

  #findCalled(called: CalledProcess, starter: Caller): Model {
    const model =
      "key" in called ? this.models.latest(starter, called.key) : this.models.find(starter, called.id);
    if (model) return model;
    throw new Problem(`There is no process ${"key" in called ? called.key : called.id}`);
  }

  #countCallers({ caller }: Instance): number {
    const above = this.running.get(caller?.instanceId ?? "");
    return above ? 1 + this.#countCallers(above.instance) : 0;
  }

  /** Tells others what they waited for. */
  #passOn(record: RunningInstance, event: EngineEvent): void {
    if (event.type === "signal" || event.type === "message") this.#announce(record, event);
    if (event.type !== "ended" || !record.instance.caller) return;
    const { id, caller } = record.instance;
    const { variables, error, reason } = event;
    const failure = error ?? (reason && { code: "", message: `The called process has ended: ${reason}` });
    this.#change(caller.instanceId, failure ? failWork(id, failure) : finishWork(id, { value: variables }));
  }

  #announce(record: RunningInstance, notice: Notice): void {
    const { instanceIds, starts } = receiversOf(notice, record, this.running.values(), this.models);
    const receive = notice.type === "signal" ? receiveSignal : receiveMessage;
    for (const id of instanceIds) this.#turns.add(() => this.#change(id, receive(notice.name)));
    for (const { model, eventId } of starts) {
      this.#turns.add(() => this.#begin(model, record.starter, { eventId }));
    }
  }
}

/** The next time at which something happens by itself. */
function nextDue({ suspended, executions }: Instance): string | undefined {
  if (suspended) return undefined;
  return executions.flatMap(({ wait }) => (wait?.for === "time" ? [wait.due] : [])).sort()[0];
}
