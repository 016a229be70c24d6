import { Problem } from "#sandbox/models/expressions";
import { checkWrite } from "../model/declared-variables.ts";
import type { Element, Flow, Process } from "../model/process.ts";
import type { EngineEvent, TaskRecord } from "../state/event.ts";
import type { Execution, Instance, Stage } from "../state/instance.ts";
import type { Wait } from "../state/wait.ts";
import { changed, toVariable, type Variable, type VariableType } from "../variables/index.ts";

/** The mutable state of an instance during one call of `advance`. */
export class Run {
  readonly events: EngineEvent[] = [];
  readonly #executions: Map<string, Execution>;
  readonly #moving: Execution[] = [];

  constructor(
    readonly process: Process,
    readonly instance: Instance,
    readonly now: Date,
    readonly newId: () => string,
  ) {
    this.#executions = new Map(instance.executions.map((execution) => [execution.id, execution]));
  }

  get executions(): Execution[] {
    return [...this.#executions.values()];
  }

  /** The whole process; undefined once it has ended. */
  get root(): Execution | undefined {
    return this.#executions.get(this.instance.id);
  }

  find(id: string | null): Execution | undefined {
    return this.#executions.get(id ?? "");
  }

  parentOf({ parentId }: Execution): Execution | undefined {
    return this.find(parentId);
  }

  childrenOf({ id }: Execution): Execution[] {
    return this.executions.filter(({ parentId }) => parentId === id);
  }

  elementOf({ elementId }: Execution): Element {
    return this.process.elements.get(elementId) ?? this.process.root;
  }

  flowOf({ flowId }: Execution): Flow {
    const flow = this.process.flows.get(flowId ?? "");
    if (!flow) throw new Problem("The model has lost the flow on which this came");
    return flow;
  }

  add(parent: Execution | null, elementId: string, more: Partial<Execution> = {}): Execution {
    const id = parent ? this.newId() : this.instance.id;
    const execution: Execution = {
      id,
      parentId: parent?.id ?? null,
      elementId,
      stage: "arriving",
      variables: [],
      ...more,
    };
    this.#executions.set(id, execution);
    return execution;
  }

  /** Removes an execution with its descendants. */
  remove(execution: Execution, reason?: string): void {
    for (const child of this.childrenOf(execution)) this.remove(child, reason);
    if (!this.#executions.delete(execution.id)) return;
    if (execution.task) this.closeTask(execution, reason);
    this.closeVisit(execution, reason);
    if (!execution.planItem || execution.planItem.state === "completed") return;
    execution.planItem.state = "terminated";
    this.notePlanItem(execution, reason);
  }

  /** Records the state of a plan item in the history. */
  notePlanItem(execution: Execution, reason?: string): void {
    if (!execution.planItem) return;
    const { id, kind, name } = this.elementOf(execution);
    this.events.push({
      type: "planItem",
      executionId: execution.id,
      element: { id, kind, name },
      state: execution.planItem.state,
      ...(reason && { reason }),
    });
  }

  /** Puts an execution on a flow. */
  take(execution: Execution, { id, name }: Flow): void {
    execution.flowId = id;
    execution.elementId = id;
    const visitId = this.newId();
    this.events.push({
      type: "taken",
      visitId,
      executionId: execution.id,
      flow: { id, kind: "SequenceFlow", name },
    });
  }

  /** Records in the history that an execution has entered a step. */
  openVisit(execution: Execution): void {
    const { id, kind, name } = this.elementOf(execution);
    const visitId = this.newId();
    this.events.push({ type: "arrived", visitId, executionId: execution.id, element: { id, kind, name } });
    execution.visitId = visitId;
  }

  closeVisit(execution: Execution, reason?: string): void {
    if (!execution.visitId) return;
    this.events.push({ type: "left", visitId: execution.visitId, ...(reason && { reason }) });
    delete execution.visitId;
  }

  /** Records that a user task was created or changed. */
  offerTask(execution: Execution): void {
    const task = recordOf(execution);
    if (task) this.events.push({ type: "task", task });
  }

  closeTask(execution: Execution, reason?: string): void {
    const task = recordOf(execution);
    if (task) this.events.push({ type: "taskEnded", task, ...(reason && { reason }) });
    delete execution.task;
  }

  /** Queues an execution to continue at a stage. */
  go(execution: Execution, stage: Stage): void {
    if (execution.stage !== stage) delete execution.heard;
    execution.stage = stage;
    delete execution.wait;
    this.#moving.push(execution);
  }

  next(): Execution | undefined {
    let execution = this.#moving.shift();
    while (execution && !this.#executions.has(execution.id)) execution = this.#moving.shift();
    return execution;
  }

  wait(execution: Execution, wait: Wait): void {
    execution.wait = wait;
  }

  /** Marks an execution as failed until its stage is retried. */
  fail(execution: Execution, message: string): void {
    const wait = { for: "retry", id: this.newId(), message, time: this.now.toISOString() } as const;
    this.wait(this.find(execution.id) ?? this.parentOf(execution) ?? execution, wait);
  }

  /** Runs `action`; a `Problem` marks the execution as failed. */
  attempt(execution: Execution, action: () => void): void {
    try {
      action();
    } catch (error) {
      if (!(error instanceof Problem)) throw error;
      this.fail(execution, error.message);
    }
  }

  /** The nearest variable of a name, seen from an execution. */
  variable(execution: Execution | undefined, name: string): Variable | undefined {
    for (let at = execution; at; at = this.parentOf(at)) {
      const found = at.variables.find((variable) => variable.name === name);
      if (found) return found;
    }
    return undefined;
  }

  /** Changes the nearest variable of a name, or makes one for the whole process. */
  set(execution: Execution, name: string, value: unknown, type?: VariableType): void {
    this.setLocal(this.#ownerOf(execution, name), name, value, type);
  }

  #ownerOf(execution: Execution, name: string): Execution {
    let holder = execution;
    for (let at: Execution | undefined = execution; at; at = this.parentOf(at)) {
      holder = at;
      if (at.variables.some((variable) => variable.name === name)) break;
    }
    return holder;
  }

  setLocal(execution: Execution, name: string, value: unknown, type?: VariableType): void {
    this.#checkWrite(execution, name, value);
    const index = execution.variables.findIndex((variable) => variable.name === name);
    const present = execution.variables[index];
    if (!present) execution.variables.push(toVariable(name, value, type));
    else execution.variables[index] = type ? toVariable(name, value, type) : changed(present, value);
  }

  /** Stores a typed variable in the scope where `set` or `setLocal` would. */
  assign(execution: Execution, variable: Variable, isLocal = false): void {
    const holder = isLocal ? execution : this.#ownerOf(execution, variable.name);
    this.#checkWrite(holder, variable.name, variable.value);
    const index = holder.variables.findIndex(({ name }) => name === variable.name);
    if (index < 0) holder.variables.push(variable);
    else holder.variables[index] = variable;
  }

  /** Data objects are variables of the root. */
  #checkWrite(holder: Execution, name: string, value: unknown): void {
    if (!holder.parentId) checkWrite(this.process.declarations, name, value);
  }

  /** Deletes the nearest variable of a name. */
  unset(execution: Execution, name: string): void {
    const holder = this.#ownerOf(execution, name);
    holder.variables = holder.variables.filter((variable) => variable.name !== name);
  }

  /** Makes a variable transient: it is dropped when the instance next waits. */
  forget(execution: Execution, name: string): void {
    const variable = this.variable(execution, name);
    if (variable) variable.transient = true;
  }

  /** A snapshot of the instance. */
  result(): Instance {
    return { ...this.instance, executions: this.executions };
  }
}

function recordOf({ id, elementId, visitId = "", variables, task }: Execution): TaskRecord | undefined {
  return task && { ...task, executionId: id, activityId: elementId, visitId, variables: [...variables] };
}
