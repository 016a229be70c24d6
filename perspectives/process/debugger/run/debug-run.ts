import { createStore } from "zustand";
import type { JsonRecord } from "#base/json";
import type { TaskOverride } from "#perspectives/process/tasks";
import { type Breakpoint, evaluateCondition } from "./breakpoints.ts";
import { type DebugActivity, isReady, refreshCurrentActivities, stepKindOf } from "./debug-activity.ts";
import {
  changeActivity,
  type DebugHost,
  type DebugState,
  type DebugStore,
  findActivity,
  initialState,
} from "./debug-state.ts";
import { type DebugInstanceRecord, restoreRun } from "./instance-record.ts";
import { settle } from "./move-on.ts";
import { ProcessGraph } from "./process-graph.ts";
import { mergeReturned, type Variables, withVariables } from "./run-variables.ts";
import { Stepper } from "./stepper.ts";
import { TemporaryRuns } from "./temporary-runs.ts";

/** Milliseconds before each step, in which the eye can follow the run. */
const stepDelay = 100;

/** Executes a model element by element. Commands don't overlap: one that comes during a step is ignored or waits. */
export class DebugRun {
  readonly store: DebugStore;
  readonly #stepper: Stepper;
  readonly #host: DebugHost;
  readonly #runs: TemporaryRuns;
  #work: Promise<void> | undefined;
  /** The run loop had to leave off at an element, and goes on once that is done. */
  #resumeAfter = "";
  /** The keys of the elements at which the run has halted already. */
  readonly #halted = new Set<string>();

  constructor(host: DebugHost, model: JsonRecord, record?: DebugInstanceRecord) {
    this.#host = host;
    this.#runs = new TemporaryRuns(host.requests, host.keyPrefix);
    const graph = new ProcessGraph(model);
    const restored = record?.curActivities.length && {
      ...restoreRun(graph, record),
      variables: record.variables,
    };
    const kept = { breakpoints: [], token: "" };
    this.store = createStore<DebugState>(() => ({
      ...kept,
      ...initialState(graph, host.userId),
      ...restored,
    }));
    this.#stepper = new Stepper(this.store, this.#runs, host);
    const [first] = this.#state.current;
    if (first) host.reveal(first);
  }

  get #state(): DebugState {
    return this.store.getState();
  }

  /** Takes over the edits of the model. */
  setModel(model: JsonRecord): void {
    const graph = new ProcessGraph(model);
    this.store.setState({
      graph,
      current: settle(graph, refreshCurrentActivities(graph, this.#state.current)),
    });
  }

  setVariables(changed: Variables): void {
    this.store.setState({ variables: withVariables(this.#state.variables, changed) });
  }

  setBreakpoints(breakpoints: readonly Breakpoint[]): void {
    const hit = this.#state.breakpoints[this.#state.hitIndex];
    this.store.setState({ breakpoints, hitIndex: hit ? breakpoints.indexOf(hit) : -1 });
  }

  setToken(token: string): void {
    this.store.setState({ token });
  }

  /** Takes over what has changed in the instance of a user task that is still open. */
  setExecVariables(key: string, variables: Variables): void {
    const { sent, returned } = this.#runs.progress(key, variables);
    this.store.setState({ variables: mergeReturned(this.#state.variables, sent, returned) });
  }

  setTaskOverride(key: string, taskOverride: TaskOverride[]): void {
    changeActivity(this.store, key, { taskOverride });
  }

  /** The temporary instance of a current element. */
  instanceIdOf(key: string): string {
    return this.#runs.instanceIdOf(key);
  }

  /** Does the next thing with a current element: runs it, checks it again, opens its task, or moves on from it. */
  step(key: string): Promise<void> {
    return this.#command(async () => {
      await this.#step(key);
      await this.#resume(key);
    });
  }

  /** Steps until a breakpoint, an error, an element that waits, or the end. */
  continueRun(): Promise<void> {
    const isHalted = this.#state.hitIndex >= 0;
    return this.#command(() => this.#loop(isHalted));
  }

  /** Takes effect after the step that is under way. */
  stop(): void {
    this.#resumeAfter = "";
    this.store.setState({ isRunning: false, hitIndex: -1 });
  }

  /** The task dialog has seen the end of a user task. */
  finishTask(key: string, variables: Variables): Promise<void> {
    console.log("Finishing the task instance");
    this.#runs.end(key, variables);
    this.store.setState({ openTask: "" });
    return this.#command(async () => {
      await this.#busyWith(key, (element) => this.#stepper.checkCompletion(element));
      await this.#resume(key);
    });
  }

  /** The task dialog was closed while the task goes on. */
  leaveTask(): void {
    this.stop();
    this.store.setState({ openTask: "" });
  }

  async restartDebugRun(): Promise<void> {
    await this.close();
    this.store.setState(initialState(this.#state.graph, this.#host.userId));
  }

  /** Stops, and deletes the temporary models. True if none is left. */
  async close(): Promise<boolean> {
    while (this.#work) {
      this.stop();
      await this.#work;
    }
    let isClean = false;
    await this.#command(async () => {
      this.stop();
      isClean = await this.#runs.discardAll();
    });
    return isClean;
  }

  async #command(work: () => Promise<void>): Promise<void> {
    if (this.#work) return;
    this.store.setState({ hitIndex: -1, message: "", output: null });
    this.#work = work().finally(() => {
      this.#work = undefined;
      this.store.setState({ isRunning: false, busyKey: "" });
    });
    await this.#work;
  }

  /** @param stepsPast a variable's condition still holds where it halted the run, so one element passes first */
  async #loop(stepsPast: boolean): Promise<void> {
    const { passed } = this.#state;
    this.#resumeAfter = "";
    this.store.setState({ isRunning: true });
    while (this.#state.isRunning) {
      if (!(stepsPast && this.#state.passed === passed) && this.#halts()) return;
      const { key } = this.#state.current.find(isReady) ?? {};
      if (!key) return;
      await this.#step(key);
      if (!this.#isStuck(key)) continue;
      if (this.#state.isRunning) this.#resumeAfter = key;
      return;
    }
  }

  async #resume(key: string): Promise<void> {
    if (this.#resumeAfter === key && !this.#isStuck(key)) await this.#loop(false);
  }

  /** Whether an element has failed, or waits for its temporary instance. */
  #isStuck(key: string): boolean {
    const element = findActivity(this.store, key);
    return element?.libAppStatus === "error" || this.#runs.instanceIdOf(key) !== "";
  }

  #halts(): boolean {
    const { breakpoints, variables, current } = this.#state;
    const arrivalAt = (id: string) =>
      current.find(({ resourceId, key }) => resourceId === id && !this.#halted.has(key));
    const hitIndex = breakpoints.findIndex(
      (each) =>
        !each.isDisabled &&
        (each.type === "activity" ? arrivalAt(each.actId) : evaluateCondition(variables, each)),
    );
    const hit = breakpoints[hitIndex];
    if (!hit) return false;
    const element = hit.type === "activity" && arrivalAt(hit.actId);
    if (element) {
      this.#halted.add(element.key);
      this.#host.reveal(element);
    }
    console.log(`Hit ${hit.type} breakpoint index ${hitIndex}`);
    this.store.setState({ hitIndex });
    return true;
  }

  #step(key: string): Promise<void> {
    return this.#busyWith(key, async (element) => {
      const kind = stepKindOf(element);
      if (!kind) return;
      this.#host.reveal(element);
      await this.#host.pause(stepDelay);
      const latest = findActivity(this.store, key) ?? element;
      await (kind === "next" || element.failedPhase === "flows"
        ? this.#stepper.moveOn(latest)
        : this.#stepper.run(latest));
    });
  }

  async #busyWith(key: string, work: (element: DebugActivity) => Promise<void>): Promise<void> {
    const element = findActivity(this.store, key);
    if (!element) return console.warn("Did not find the activity in the array");
    this.store.setState({ busyKey: key });
    await work(element);
    this.store.setState({ busyKey: "" });
  }
}
