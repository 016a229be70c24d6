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
  receiveMessage,
  receiveSignal,
  schedulesOf,
  start,
  terminateInstance,
  type Variable,
  type Work,
} from "#sandbox/models/engine";
import { HistoryRecorder } from "#sandbox/services/history";
import { familyOf, type Model, type RunningInstance, runningIn } from "#sandbox/services/workflow-records";
import { type Deployment, Models } from "../models.ts";
import type { JobEnvironment } from "../work/job-context.ts";
import { type Job, JobExecutor } from "../work/job-executor.ts";
import { type Notice, receiversOf } from "./receivers.ts";
import { Schedules } from "./schedules.ts";
import { TaskQueue } from "./task-queue.ts";
import { Timers } from "./timers.ts";

/** Options for starting an instance. */
export interface StartOptions {
  id?: string;
  name?: string;
  businessKey?: string | null;
  variables?: Variable[];
  debugMode?: boolean;
  /** The start event; by default the usual one. */
  eventId?: string;
  caller?: Instance["caller"];
}

type ProcessJob = Extract<Work, { type: "process" }> & { id: string };

/** Milliseconds that a caller waits for a busy instance. */
const maxWait = 20_000;
/** Limits the recursion of call activities. */
const maxCallDepth = 30;

/** Stores the running instances, and advances them on commands, timers and work results. */
export class Runtime {
  readonly running: Collection<RunningInstance>;
  readonly models: Models;
  readonly #recorder: HistoryRecorder;
  readonly #jobExecutor: JobExecutor;
  readonly #schedules: Schedules;
  readonly #timers = new Timers();
  readonly #queue = new TaskQueue(() => this.#notifyWatchers());
  readonly #watchers = new Set<() => void>();
  /** By instance, the job of the script that runs now. */
  readonly #scriptTurns = new Map<string, string>();

  constructor(environment: Omit<JobEnvironment, "scripts">) {
    this.running = runningIn(environment.store);
    this.models = new Models(environment.store);
    this.#recorder = new HistoryRecorder(environment.store);
    this.#jobExecutor = new JobExecutor(environment, (id, command) =>
      this.#later(() => this.#change(id, command)),
    );
    this.#schedules = new Schedules(environment.store, this.models, (model, starter, eventId) =>
      this.#later(() => this.#begin(model, starter, { eventId })),
    );
  }

  /** Resumes the instances that were running when the sandbox stopped. */
  resume(): void {
    this.#later(() => {
      for (const record of this.running.values()) this.#follow(record);
    });
    this.#schedules.resume();
  }

  stop(): void {
    this.#queue.stop();
    this.#timers.stop();
    this.#jobExecutor.stop();
    this.#schedules.stop();
  }

  deploy(owner: Caller, deployment: Deployment): Model {
    // Throws for an unreadable model before it is stored.
    const schedules = schedulesOf(this.models.process(deployment), new Date());
    const model = this.models.deploy(owner, deployment);
    this.#schedules.renew(model, owner, schedules);
    return model;
  }

  /** Deletes a model with its running instances. */
  undeploy(model: Model): void {
    for (const { modelId, instance } of [...this.running.values()]) {
      if (modelId === model.id) this.change(instance.id, terminateInstance("Its model was deleted"));
    }
    this.models.delete(model.id);
    this.#schedules.drop(model);
  }

  /** Starts an instance and returns its id. */
  begin(model: Model, starter: Caller, options: StartOptions): string {
    const id = this.#begin(model, starter, options);
    this.#queue.take();
    return id;
  }

  change(id: string, command: Command): void {
    this.#change(id, command);
    this.#queue.take();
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
        if (!this.#queue.hasPending && !this.#isAtWork(id)) finish();
      };
      const timer = setTimeout(finish, maxWait);
      this.#watchers.add(check);
      check();
    });
  }

  /** Resolves when an instance waits, or has ended and those that it leads on wait. */
  async settledWithCallers({ id, caller }: Instance): Promise<void> {
    await this.settled(id);
    const above = this.running.get(caller?.instanceId ?? "");
    if (above && !this.running.get(id)) await this.settledWithCallers(above.instance);
  }

  #isAtWork(id: string): boolean {
    return (
      this.#jobExecutor.isBusyFor(id) || this.#calledBy(id).some((child) => this.#isAtWork(child.instance.id))
    );
  }

  #calledBy(id: string): RunningInstance[] {
    return [...this.running.values()].filter(({ instance }) => instance.caller?.instanceId === id);
  }

  /** Queues a task without waiting for its result. */
  #later(task: () => void): void {
    this.#queue.add(task);
    this.#queue.take();
  }

  /** Rechecks the conditions of callers who wait for an instance. */
  #notifyWatchers(): void {
    for (const check of [...this.#watchers]) check();
  }

  #begin(model: Model, starter: Caller, options: StartOptions): string {
    const { id = randomUUID(), name = "", businessKey = null, variables = [], eventId, caller } = options;
    const now = new Date();
    const about = {
      id,
      processDefinitionId: model.processDefinitionId,
      name,
      businessKey,
      startUserId: starter.userId,
      ...(model.family && { family: model.family }),
      ...(caller && { caller }),
      ...(options.debugMode && { debugMode: true as const }),
    };
    const record = { modelId: model.id, starter, instance: newInstance(about, now) };
    // An instance that fails to start isn't recorded.
    const outcome = advance(this.models.process(model), record.instance, now, start(variables, eventId));
    this.#recorder.begin(about, model, starter, now);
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

  /** Stores an instance's new state and handles its events. */
  #keep(record: RunningInstance, { instance, events }: Outcome, now: Date): void {
    const changed = { ...record, instance };
    this.#recorder.note(instance, events, now);
    if (instance.executions.length > 0) this.running.put(instance.id, changed);
    else this.running.delete(instance.id);
    this.#follow(changed);
    for (const event of events) this.#deliver(changed, event);
  }

  /** Starts the timers, jobs and called processes that an instance waits for. */
  #follow(record: RunningInstance): void {
    const { instance } = record;
    this.#timers.set(instance.id, nextDue(instance), () =>
      this.#later(() => this.#change(instance.id, reachTime)),
    );
    const jobs: Job[] = [];
    const called = new Set<string>();
    for (const execution of instance.executions) {
      if (execution.wait?.for !== "work") continue;
      const { id, work } = execution.wait;
      if (work.type !== "process") jobs.push({ id, work, execution });
      else {
        called.add(id);
        this.#queue.add(() => this.#call(record, execution, { id, ...work }));
      }
    }
    this.#jobExecutor.take(record, this.#inTurn(instance.id, jobs));
    for (const child of this.#calledBy(instance.id)) {
      if (called.has(child.instance.id)) continue;
      this.#queue.add(() =>
        this.#change(child.instance.id, terminateInstance("Its caller doesn't wait for it")),
      );
    }
  }

  /**
   * The scripts of an instance run one after the other, so that each finds the variables of those before it: the next
   * one starts when the result of the last is in the record.
   */
  #inTurn(instanceId: string, jobs: Job[]): Job[] {
    const scripts = jobs.filter(({ work }) => work.type === "script");
    const current = scripts.find(({ id }) => id === this.#scriptTurns.get(instanceId)) ?? scripts[0];
    if (current) this.#scriptTurns.set(instanceId, current.id);
    else this.#scriptTurns.delete(instanceId);
    return jobs.filter((job) => job === current || job.work.type !== "script");
  }

  /** Starts a called process. It gets the id of the work, so that it is found again after a restart. */
  #call({ instance, starter }: RunningInstance, execution: Execution, order: ProcessJob): void {
    const { id, process, variables } = order;
    const caller = this.running.get(instance.id)?.instance;
    const isWanted = caller?.executions.some(({ wait }) => wait?.for === "work" && wait.id === id);
    if (!isWanted || caller?.suspended || this.running.get(id)) return;
    try {
      if (this.#countCallers(instance) > maxCallDepth)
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
    const { family } = called;
    const latest = (key: string) => this.models.latest(starter, key, family);
    const named = "id" in called ? this.models.find(starter, called.id, family) : latest(called.key);
    const model = named && "id" in called && !called.isPinned ? latest(named.key) : named;
    if (model) return model;
    throw new Problem(`There is no ${familyOf(called)} ${"key" in called ? called.key : called.id}`);
  }

  #countCallers({ caller }: Instance): number {
    const above = this.running.get(caller?.instanceId ?? "");
    return above ? 1 + this.#countCallers(above.instance) : 0;
  }

  /** Delivers an event to the instances that wait for it. */
  #deliver(record: RunningInstance, event: EngineEvent): void {
    if (event.type === "signal" || event.type === "message") this.#announce(record, event);
    if (event.type !== "ended" || !record.instance.caller) return;
    const { id, caller } = record.instance;
    const { variables, error, reason, isExit } = event;
    const message = `The called ${familyOf(record.instance)} has ended: ${reason}`;
    const failure = error ?? (reason && !isExit && { code: "", message });
    this.#change(caller.instanceId, failure ? failWork(id, failure) : finishWork(id, { value: variables }));
  }

  #announce(record: RunningInstance, notice: Notice): void {
    const { instanceIds, starts } = receiversOf(notice, record, this.running.values(), this.models);
    const receive = notice.type === "signal" ? receiveSignal : receiveMessage;
    for (const id of instanceIds) this.#queue.add(() => this.#change(id, receive(notice.name)));
    for (const { model, eventId } of starts) {
      this.#queue.add(() => this.#begin(model, record.starter, { eventId }));
    }
  }
}

/** The earliest due time of the instance's timers. */
function nextDue({ suspended, executions }: Instance): string | undefined {
  if (suspended) return undefined;
  return executions.flatMap(({ wait }) => (wait?.for === "time" ? [wait.due] : [])).sort()[0];
}
