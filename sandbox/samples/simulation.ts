/*
 * Plays scripted scenarios through the workflow engine as if they had happened in the past. After
 * each command, the simulation looks at what the instance waits for, picks the earliest possible
 * next move and sets its clock to that time, until nothing can move or the next move would lie
 * after the present. The recorder notes the events of every command, and instances with open
 * executions are also stored as running. Ids and delays come from one seeded random source, so the
 * order of calls determines both.
 */
import { randomFrom } from "#sandbox/files";
import type { Caller, Store } from "#sandbox/kernel";
import {
  advance,
  type Command,
  changeTask,
  completeTask,
  type Execution,
  failWork,
  finishWork,
  type Instance,
  newInstance,
  reachTime,
  start,
  suspend,
  textOf,
  toVariable,
  trigger,
  type UserTask,
  type Work,
  type WorkResult,
} from "#sandbox/models/engine";
import { addComment, HistoryRecorder } from "#sandbox/services/history";
import { Models } from "#sandbox/services/workflow";
import { type Model, runningIn } from "#sandbox/services/workflow-records";
import { groups, members } from "#sandbox/tenant";

/** The scripted course of a sample instance. */
export interface Scenario {
  model: Model;
  name: string;
  starter: Caller;
  /** Days before the present. */
  began: number;
  variables: Record<string, unknown>;
  /** How people decide, by step; else they take the first choice. */
  outcomes?: Record<string, string>;
  /** Steps that are still active. */
  halts?: string[];
  /** Plan items that somebody starts or triggers as soon as they wait for it, each once. */
  triggers?: string[];
  /** A step that failed, and why. */
  failure?: { step: string; message: string };
  /** The state of the open tasks, by step. */
  tasks?: Record<string, Partial<UserTask>>;
  isSuspended?: boolean;
  comment?: string;
}

/** The work results of the sample models' steps, by step id. */
export type Results = Record<string, WorkResult>;

interface Move {
  time: number;
  command: Command;
}

const HOUR = 3_600_000;

/** Runs sample instances through the engine with past timestamps, so that their history is consistent. */
export class Simulation {
  readonly #store: Store;
  readonly #recorder: HistoryRecorder;
  readonly #models: Models;
  readonly #present: number;
  readonly #results: Results;
  readonly #random: () => number;

  /** @param seed simulations with different seeds give different ids */
  constructor(store: Store, present: Date, results: Results, seed = 7) {
    this.#random = randomFrom(seed);
    this.#store = store;
    this.#recorder = new HistoryRecorder(store);
    this.#models = new Models(store);
    this.#present = present.getTime();
    this.#results = results;
  }

  /** The same ids for each fresh start. */
  readonly newId = (): string => {
    // Digits 12 and 16 are dropped for a fixed 4 and a, which mark a random UUID. The groups are
    // 8, 4, 4, 4 and 12 digits long.
    const digits = Array.from({ length: 32 }, () => Math.floor(this.#random() * 16).toString(16)).join("");
    const parts = [
      digits.slice(0, 8),
      digits.slice(8, 12),
      `4${digits.slice(13, 16)}`,
      `a${digits.slice(17, 20)}`,
    ];
    return [...parts, digits.slice(20)].join("-");
  };

  /**
   * Both ends are included: number(1, 18) can give 1 as well as 18.
   */
  number(least: number, most: number): number {
    return least + Math.floor(this.#random() * (most - least + 1));
  }

  play(play: Scenario): void {
    const { model, name, starter, variables, tasks = {}, isSuspended, comment } = play;
    const process = this.#models.process(model);
    // Up to six hours are added to the age, so a scenario that began 3 days ago starts 72 to 78
    // hours before the present.
    let now = new Date(this.#present - play.began * 24 * HOUR - this.number(0, 6) * HOUR);
    const { processDefinitionId } = model;
    const about = {
      id: this.newId(),
      ...(model.family && { family: model.family }),
      processDefinitionId,
      name,
      businessKey: null,
      startUserId: starter.userId,
    };
    let instance = newInstance(about, now);
    this.#recorder.begin(about, model, starter, now);
    // Reads instance and now at the moment of the call and replaces instance with the outcome.
    // Going through it for every command keeps the history in step with the engine.
    const apply = (command: Command) => {
      const outcome = advance(process, instance, now, command, this.newId);
      instance = outcome.instance;
      this.#recorder.note(instance, outcome.events, now);
    };

    apply(start(Object.entries(variables).map(([key, value]) => toVariable(key, value))));
    // The moves are worked out anew after each command, because it may have opened or closed
    // executions.
    for (let move = this.#next(play, instance, now); move; move = this.#next(play, instance, now)) {
      now = new Date(move.time);
      apply(move.command);
    }
    // Runs after the moves, as the changes describe tasks that are still open at the end. They
    // carry the time of the last move.
    for (const { elementId, task } of instance.executions) {
      const change = tasks[elementId];
      if (task && change) apply(changeTask(task.id, change));
    }
    if (isSuspended) apply(suspend);
    if (comment) addComment(this.#store, instance.id, starter, comment);
    // An instance without executions has ended and stays in the history only.
    if (instance.executions.length > 0) {
      runningIn(this.#store).put(instance.id, { modelId: model.id, starter, instance });
    }
  }

  /** The next command, unless it would lie in the future. */
  #next(play: Scenario, instance: Instance, now: Date): Move | undefined {
    const moves = instance.executions.flatMap((execution) => this.#moveOf(play, execution, now) ?? []);
    // Taking the earliest move keeps a timer due in 3 hours from being overtaken by a person who
    // acts in 5. Moves at the same time keep the order of their executions.
    const [next] = moves.sort((a, b) => a.time - b.time);
    return next && next.time <= this.#present ? next : undefined;
  }

  /**
   * Gives undefined for an execution that stays as it is. Only steps that wait for a person heed
   * halts; work, timers and triggers go on regardless.
   */
  #moveOf(
    { model, halts = [], outcomes = {}, triggers = [], failure }: Scenario,
    execution: Execution,
    now: Date,
  ): Move | undefined {
    const { elementId, wait, task } = execution;
    if (wait?.for === "work") {
      const hasFailed = failure?.step === elementId;
      // A result given for the step's id comes first, then the usual one for the type of work.
      const command = hasFailed
        ? failWork(wait.id, { code: "", message: failure.message })
        : finishWork(wait.id, this.#results[elementId] ?? usualResult(wait.work));
      return { time: now.getTime() + 400, command };
    }
    if (wait?.for === "time") return { time: Date.parse(wait.due), command: reachTime };
    // The count limits this to an item's first round, so a repeating item isn't triggered again.
    if (wait?.for === "trigger" && triggers.includes(elementId) && execution.planItem?.count === 1) {
      return { time: now.getTime() + HOUR / 2, command: trigger(execution.id) };
    }
    if (wait?.for !== "person" || !task || halts.includes(elementId)) return undefined;
    // Between 1 hour and 18 hours 59 minutes from now. The delay is drawn again on each pass, so a
    // task that wasn't first gets a new time, counted from the move that was.
    const time = now.getTime() + this.number(1, 18) * HOUR + this.number(0, 59) * 60_000;
    // A task without an assignee takes two moves: somebody claims it now, and a later pass finds
    // the assignee and completes it after a further delay.
    if (!task.assignee) {
      const claimTime = new Date(time).toISOString();
      return { time, command: changeTask(task.id, { assignee: this.#someoneOf(task), claimTime }) };
    }
    const choices = textOf(
      this.#models.process(model).elements.get(elementId)?.properties ?? {},
      "possibleoutcomes",
    );
    // Without a scripted decision, "approve,reject" gives "approve".
    const outcome = outcomes[elementId] ?? choices.split(",")[0] ?? "";
    return { time, command: completeTask(task.id, outcome, []) };
  }

  /**
   * Where several groups may take the task, the order of the tenant's groups decides, not the
   * task's. An empty group makes number(0, -1) return 0, which finds nobody and leads to the
   * fallback name.
   */
  #someoneOf({ candidateGroups }: UserTask): string {
    const group = groups.find(({ name }) => candidateGroups.includes(name));
    const choices = members[group?.id ?? ""]?.people ?? ["a.okafor"];
    return choices[this.number(0, choices.length - 1)] ?? "a.okafor";
  }
}

const usualResult = (work: Work): WorkResult => (work.type === "process" ? { value: [] } : {});
