import { createStore } from "zustand/vanilla";
import type { ContentObject } from "#content/objects";
import { notify } from "#shell/context";
import { saveAutomationFile } from "./automation-file.ts";
import { type Automation, AutomationRunner } from "./runner.ts";
import {
  hasSucceeded,
  modelMappings,
  type Steps,
  setStepField,
  stepsWithToken,
  toAutomationFile,
  type UserInputRequest,
} from "./steps.ts";
import { readWorkflowModel } from "./workflow.ts";

interface SessionState {
  /** The step on screen. It follows the run. */
  selected: number;
  /** Edits that aren't saved. What is entered for a run doesn't count. */
  hasChanges: boolean;
  /** The inputs that the prepared run waits for. */
  requests: readonly UserInputRequest[];
  /** A run that waits for the user's consent: of all steps, or of the one at `position`. */
  question: { position?: number; origin: ForeignOrigin } | null;
  /** How many workflows were chosen whose inputs are still being read. A run would start them without any. */
  unreadInputs: number;
}

/**
 * Where others can have chosen what the steps do. Those of a link never run without consent, the others not with the
 * user's token.
 */
export type ForeignOrigin = "link" | "file" | "model";

/** An automation while it is open: its runner, and what the screen does with it. */
export class AutomationSession {
  readonly runner: AutomationRunner;
  readonly store = createStore<SessionState>(() => ({
    selected: 0,
    hasChanges: false,
    requests: [],
    question: null,
    unreadInputs: 0,
  }));
  readonly #onSuccess: () => void;
  #origin: ForeignOrigin | "user";

  /** `onSuccess` is called when a run ends and all steps have succeeded. */
  constructor(
    automation: Automation,
    object: ContentObject | undefined,
    onSuccess: () => void,
    isLinked = false,
  ) {
    this.runner = new AutomationRunner(automation, object);
    this.#origin = isLinked ? "link" : automation.file ? "file" : "user";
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
    const count = (change: number) =>
      this.store.setState(({ unreadInputs }) => ({ unreadInputs: unreadInputs + change }));
    count(1);
    const model = await readWorkflowModel(componentName).finally(() => count(-1));
    const step = this.#steps[position];
    if (!model || step?.componentName !== componentName) return;
    this.edit(setStepField(this.#steps, position, "variableMappings", modelMappings(model, step)));
    if (this.#origin === "user" && stepsWithToken(this.#steps).includes(position)) this.#origin = "model";
  }

  /** Replaces the open automation. */
  open(automation: Automation): void {
    this.runner.stop();
    this.#origin = "file";
    this.runner.store.setState(automation);
    const { unreadInputs } = this.store.getState();
    this.store.setState({ ...this.store.getInitialState(), unreadInputs });
  }

  async save(name: string, target: ContentObject | null, signal?: AbortSignal): Promise<boolean> {
    const sent = toAutomationFile(this.#steps);
    const before = this.runner.store.getState().file;
    const file = await saveAutomationFile(name, sent, target, signal);
    if (!file.ok) return false;
    // The dialog can be closed before the save has ended, and another automation be opened or the steps be edited then.
    if (this.runner.store.getState().file !== before) return true;
    this.runner.store.setState({ file: file.data });
    this.store.setState({
      hasChanges: JSON.stringify(toAutomationFile(this.#steps)) !== JSON.stringify(sent),
    });
    return true;
  }

  /** Runs all steps, or only the one at `position`. Consent and user inputs are asked for first. */
  start(position?: number): void {
    const origin = this.#origin;
    const isTrusted = origin === "user" || (origin !== "link" && stepsWithToken(this.#steps).length === 0);
    if (isTrusted) this.#prepare(position);
    else this.store.setState({ question: { position, origin } });
  }

  /** Takes the answer to the question. Consent holds for further runs, until a file or model brings other inputs. */
  answer(isConfirmed: boolean): void {
    const { question } = this.store.getState();
    this.store.setState({ question: null });
    if (!question || !isConfirmed) return;
    this.#origin = "user";
    this.#prepare(question.position);
  }

  #prepare(position?: number): void {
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
