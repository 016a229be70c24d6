import { createStore } from "zustand/vanilla";
import type { ContentObject } from "#content/objects";
import { notify } from "#shell/context";
import { saveAutomationFile } from "./automation-file.ts";
import { type Automation, AutomationRunner } from "./runner.ts";
import { hasSucceeded, modelMappings, type Steps, setStepField, type UserInputRequest } from "./steps.ts";
import { readWorkflowModel } from "./workflow.ts";

interface SessionState {
  /** The step on screen. It follows the run. */
  selected: number;
  /** Edits that aren't saved. What is entered for a run doesn't count. */
  hasChanges: boolean;
  /** The inputs that the prepared run waits for. */
  requests: readonly UserInputRequest[];
}

/** An automation while it is open: its runner, and what the screen does with it. */
export class AutomationSession {
  readonly runner: AutomationRunner;
  readonly store = createStore<SessionState>(() => ({ selected: 0, hasChanges: false, requests: [] }));
  readonly #onSuccess: () => void;

  /** `onSuccess` is called when a run ends and all steps have succeeded. */
  constructor(automation: Automation, object: ContentObject | undefined, onSuccess: () => void) {
    this.runner = new AutomationRunner(automation, object);
    this.#onSuccess = onSuccess;
    this.runner.store.subscribe(({ position }, before) => {
      if (position !== before.position) this.select(position);
    });
  }

  get #steps(): Steps {
    return this.runner.store.getState().steps;
  }

  readonly select = (selected: number): void => this.store.setState({ selected });

  edit(steps: Steps, selected = this.store.getState().selected): void {
    if (this.runner.store.getState().isRunning) return;
    this.runner.store.setState({ steps });
    this.store.setState({ hasChanges: true, selected });
  }

  /** Rebuilds the inputs of a workflow step from its model, unless the step has been given another one meanwhile. */
  async loadWorkflowModelVariables(componentName: string, position: number): Promise<void> {
    const model = await readWorkflowModel(componentName);
    const step = this.#steps[position];
    if (!model || step?.componentName !== componentName) return;
    this.edit(setStepField(this.#steps, position, "variableMappings", modelMappings(model, step)));
  }

  /** Replaces the open automation. */
  open(automation: Automation): void {
    this.runner.stop();
    this.runner.store.setState(automation);
    this.store.setState(this.store.getInitialState());
  }

  async save(name: string, target: ContentObject | null): Promise<boolean> {
    const file = await saveAutomationFile(name, this.#steps, target);
    if (!file.ok) return false;
    this.runner.store.setState({ file: file.data });
    this.store.setState({ hasChanges: false });
    return true;
  }

  /** Runs all steps, or only the one at `position`. User inputs are asked for first. */
  start(position?: number): void {
    if (position !== undefined) this.runner.store.setState({ position });
    const requests = this.runner.resetRun(position !== undefined);
    this.store.setState({ requests, selected: position ?? 0 });
    if (requests.length === 0) void this.proceed();
  }

  /** Goes on once the user inputs are entered. */
  async proceed(): Promise<void> {
    this.closePrompt();
    if ((await this.runner.run()) && this.#steps.every(hasSucceeded)) this.#onSuccess();
  }

  /** Ends a run that is under way, and says that its remaining steps are left out. */
  close(): void {
    const { isRunning, position } = this.runner.store.getState();
    if (isRunning) notify("warning", `The automation was stopped at step ${position}.`);
    this.runner.stop();
  }

  closePrompt(): void {
    this.store.setState({ requests: [] });
  }
}
