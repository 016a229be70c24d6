import { readRecord, readText } from "#base/json";
import { failure } from "#base/result";
import { variableValue } from "#content/variables";
import type { DebugActivity } from "./debug-activity.ts";
import { changeActivity, type DebugHost, type DebugState, type DebugStore } from "./debug-state.ts";
import { entersSubProcess, type FlowResults, markPassed, moveOn } from "./move-on.ts";
import { showOutput } from "./output.ts";
import type { ModelShape } from "./process-graph.ts";
import { mergeReturned, mergeTaskOverride, type Variables } from "./run-variables.ts";
import {
  defaultHttpPrefix,
  elementModel,
  flowModel,
  httpPrefixOf,
  needsFlowResults,
  outputPathVariable,
  taskEndedVariable,
} from "./temporary-model.ts";
import { isFinal, type Outcome, type RequestFailure, type TemporaryRuns } from "./temporary-runs.ts";

/** Milliseconds between the completion checks of a step. After the last one the developer has to ask. */
const checkDelays = [300, 1000];

/** Carries out single steps in temporary models, and writes what they did into the state of the run. */
export class Stepper {
  readonly #store: DebugStore;
  readonly #runs: TemporaryRuns;
  readonly #host: DebugHost;

  constructor(store: DebugStore, runs: TemporaryRuns, host: DebugHost) {
    this.#store = store;
    this.#runs = runs;
    this.#host = host;
  }

  get #state(): DebugState {
    return this.#store.getState();
  }

  /** Starts an element, or picks up its earlier start, and waits for its end. */
  async run(element: DebugActivity): Promise<void> {
    const { graph, variables, token } = this.#state;
    const usesToken = element.stencil.id === "HttpTask" && token !== "" && usesCurrentToken(element);
    const build = (key: string) => elementModel(graph, element, key);
    const started = await this.#runs.start(element.key, build, variables, usesToken ? token : undefined);
    await (started.ok ? this.checkCompletion(element) : this.#fail(element, started, "history"));
  }

  /** Takes over the results of an element that has ended. A user task that goes on gets its dialog. */
  async checkCompletion(element: DebugActivity): Promise<void> {
    const { key, resourceId, stencil } = element;
    const isTask = stencil.id === "UserTask";
    const outcome = await this.#awaitOutcome(element, isTask ? "task" : "history");
    if (outcome === null && isTask) {
      changeActivity(this.#store, key, { libAppStatus: "task", failedPhase: undefined });
      this.#store.setState({ openTask: key });
    }
    if (!outcome) return;
    const { returned } = outcome;
    if (isTask && variableValue(returned, taskEndedVariable(resourceId)) !== true) {
      await this.#fail(element, failure("The task's instance was terminated."), "task", true);
      return;
    }
    const hidden = [defaultHttpPrefix, outputPathVariable(resourceId), taskEndedVariable(resourceId)];
    this.#takeVariables(outcome, (name) => hidden.some((part) => name.includes(part)));
    if (isTask) this.#store.setState({ variables: mergeTaskOverride(element, this.#state.variables) });
    if (stencil.id === "HttpTask") {
      const result = returned.filter(({ name }) => name.includes(httpPrefixOf(element)));
      const others = [...this.#state.httpResults].filter(([id]) => id !== resourceId);
      this.#store.setState({ httpResults: new Map([...others, [resourceId, result]]) });
    }
    const outPath = readText(variableValue(returned, outputPathVariable(resourceId))) || null;
    changeActivity(this.#store, key, { libAppStatus: "success", failedPhase: undefined, outPath });
  }

  /** Leaves an element through the flows that the engine chooses. */
  async moveOn(element: DebugActivity): Promise<void> {
    const { graph } = this.#state;
    const takesFlows = !element.outPath && !entersSubProcess(graph, element);
    const needsResults = takesFlows && (element.failedPhase || needsFlowResults(graph, element));
    const flowResults = needsResults ? await this.#evaluateFlows(element) : undefined;
    if (flowResults === null) return;
    const before = this.#state.current;
    const { current, passed, note } = moveOn(this.#state.graph, before, element, flowResults);
    this.#store.setState({ current, passed: markPassed(this.#state.passed, passed) });
    const arrived = current.find(({ key }) => !before.some((each) => each.key === key));
    if (arrived) this.#host.reveal(arrived);
    if (note) this.#say(note);
    // A boundary event may have interrupted a user task.
    await this.#runs.discardAll(current.map(({ key }) => key));
  }

  /** Null if that hasn't succeeded. */
  async #evaluateFlows(element: DebugActivity): Promise<FlowResults | null> {
    const { graph, variables } = this.#state;
    const started = await this.#runs.start(element.key, (key) => flowModel(graph, element, key), variables);
    if (!started.ok) await this.#fail(element, started, "flows");
    const outcome = started.ok && (await this.#awaitOutcome(element, "flows"));
    if (!outcome) return null;
    this.#takeVariables(outcome, (name) => element.outgoing.some(({ resourceId }) => resourceId === name));
    return outcome.returned;
  }

  /** Waits for the end of the temporary instance and deletes its model. Null if it goes on, false after a failure. */
  async #awaitOutcome(element: DebugActivity, phase: FailedPhase): Promise<Outcome | null | false> {
    const { key, resourceId } = element;
    const isOver = (variables: Variables) => variableValue(variables, taskEndedVariable(resourceId)) === true;
    let checked = await this.#runs.check(key, isOver);
    for (const delay of phase === "task" ? [] : checkDelays) {
      if (!checked.ok || checked.data) break;
      await this.#host.pause(delay);
      checked = await this.#runs.check(key, isOver);
    }
    if (!checked.ok) return this.#fail(element, checked, phase);
    if (!checked.data) {
      changeActivity(this.#store, key, {
        libAppStatus: "running",
        failedPhase: phase === "flows" ? phase : undefined,
      });
      return null;
    }
    const deleted = await this.#runs.discard(key);
    return deleted.ok ? checked.data : this.#fail(element, deleted, phase, false);
  }

  /** Keeps what was said since the last command: what the debugger has left out may be the cause of an error. */
  #say(text: string): void {
    const { message } = this.#state;
    if (!message.includes(text)) this.#store.setState({ message: `${message}\n${text}`.trim() });
  }

  #takeVariables({ sent, returned }: Outcome, isHidden: (name: string) => boolean): void {
    const shown = returned.filter(({ name }) => !isHidden(name));
    this.#store.setState({ variables: mergeReturned(this.#state.variables, sent, shown) });
  }

  /** @param startsAnew the next attempt is a new run, with the model and the variables as they are then */
  async #fail(
    { key }: DebugActivity,
    answer: RequestFailure,
    phase: FailedPhase,
    startsAnew = isFinal(answer),
  ): Promise<false> {
    console.log(phase === "task" ? "Error del" : "Error history", answer);
    const isDiscarded = startsAnew && (await this.#runs.discard(key)).ok;
    // Only the choice of flows is repeated, not the element before it.
    const failedPhase = isDiscarded && phase !== "flows" ? undefined : phase;
    changeActivity(this.#store, key, { libAppStatus: "error", failedPhase });
    this.#say(answer.reason);
    this.#store.setState({ output: answer.data ? showOutput(answer) : null });
    return false;
  }
}

type FailedPhase = NonNullable<DebugActivity["failedPhase"]>;

function usesCurrentToken({ properties }: ModelShape): boolean {
  const { useCurrentAuthToken, authTokenType } = readRecord(properties.authenticationdetails);
  return String(useCurrentAuthToken) === "true" || authTokenType === "current";
}
