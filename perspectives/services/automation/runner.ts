import { createStore, type StoreApi } from "zustand/vanilla";
import { readRecord, readText } from "#base/json";
import { failure, messageOf } from "#base/result";
import type { ContentObject } from "#content/objects";
import { checkStep, runAction } from "./actions.ts";
import type { StepFailure, StepOutcome, StepRun, TransferKind } from "./step-run.ts";
import {
  type AutomationStep,
  changeStep,
  notRun,
  type RunState,
  type Steps,
  type UserInputRequest,
  userInputRequests,
} from "./steps.ts";

export interface Automation {
  steps: Steps;
  /** The file that it was loaded from or saved to. */
  file: ContentObject | null;
}

export interface RunnerState extends Automation {
  /** The current step: the one that runs, or would run by itself. */
  position: number;
  isRunning: boolean;
  transfer: { kind: TransferKind; percent: number } | null;
}

/** Runs the steps of an automation. It needs no page: screens read `store`, and change it while nothing runs. */
export class AutomationRunner {
  readonly store: StoreApi<RunnerState>;
  readonly #object?: ContentObject;
  /** Only the current step runs. */
  #keepPosition = false;
  #running?: AbortController;

  /** `object` is the library's current object. */
  constructor(automation: Automation, object?: ContentObject) {
    this.store = createStore<RunnerState>(() => ({
      ...automation,
      position: 0,
      isRunning: false,
      transfer: null,
    }));
    this.#object = object;
  }

  /**
   * Prepares a run, and returns the inputs to ask for before it. With `keepPosition` it is a run of the current step
   * alone, and the other steps keep their results.
   */
  resetRun(keepPosition = false): UserInputRequest[] {
    this.stop();
    this.#keepPosition = keepPosition;
    const { steps, position } = this.store.getState();
    const takesPart = (index: number) => !keepPosition || index === position;
    this.store.setState({
      steps: steps.map((step, index) => (takesPart(index) ? { ...step, ...notRun } : step)),
      position: keepPosition ? position : 0,
    });
    return userInputRequests(steps).filter(({ index }) => takesPart(index));
  }

  /** Carries out the prepared run, up to the first step that fails. True if all its steps succeeded. */
  async run(): Promise<boolean> {
    this.stop();
    this.#running = new AbortController();
    const { signal } = this.#running;
    const { steps, position: first } = this.store.getState();
    const last = this.#keepPosition ? first : steps.length - 1;
    for (const [position, step] of steps.entries()) {
      const problem = position >= first && position <= last && checkStep(step);
      if (!problem) continue;
      this.store.setState({ position });
      this.#fail(problem);
      return false;
    }
    for (let position = first; position <= last; position++) {
      this.store.setState({ position, isRunning: true });
      const outcome = await this.#runCurrentStep(signal);
      if (signal.aborted) return false;
      if (!outcome.ok) {
        this.#fail(outcome);
        return false;
      }
      this.#endStep({ execution: "success", ...outcome.data });
    }
    this.store.setState({ isRunning: false });
    return true;
  }

  /** Ends the requests and the wait of the running step, which fails. A started instance goes on. */
  stop(): void {
    this.#running?.abort();
    const { isRunning, steps, position } = this.store.getState();
    if (isRunning) this.#fail(stopped(steps[position]));
  }

  async #runCurrentStep(signal: AbortSignal): Promise<StepOutcome> {
    this.#update({ execution: "running" });
    const { steps, position, file } = this.store.getState();
    const step = steps[position];
    if (!step) return failure(`There is no step ${position}.`);
    const run: StepRun = {
      step,
      steps,
      position,
      signal,
      object: this.#object,
      automationName: file?.name,
      update: (changes) => signal.aborted || this.#update(changes),
      progress: (kind) => ({
        progressKind: kind,
        onProgress: (percent) =>
          signal.aborted || this.store.setState({ transfer: percent < 100 ? { kind, percent } : null }),
      }),
    };
    try {
      return await runAction(run);
    } catch (error) {
      // Such as a damaged image. The run must end all the same.
      console.error(error);
      return failure(messageOf(error));
    }
  }

  #update(changes: Partial<RunState>): void {
    this.store.setState(({ steps, position }) => ({ steps: changeStep(steps, position, changes) }));
  }

  #endStep(changes: Partial<RunState>): void {
    this.#update({ ...changes, timerRun: -1 });
    this.store.setState({ transfer: null });
  }

  #fail({ reason, details }: StepFailure): void {
    this.#endStep({ execution: "error", result: { error: reason, ...details } });
    this.store.setState({ isRunning: false });
  }
}

/** A step that waits keeps its instance, which can only be ended among the process instances. */
function stopped(step?: AutomationStep): StepFailure {
  if (!step || step.timerRun < 0) return failure("The run was stopped.");
  const id = readText(readRecord(step.result).id);
  return {
    ...failure(`The run was stopped, but the process instance goes on. ID: ${id}`),
    details: { data: step.result },
  };
}
