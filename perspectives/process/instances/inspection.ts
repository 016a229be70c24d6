import { create, type StoreApi, type UseBoundStore } from "zustand";
import type { JsonRecord } from "#base/json";
import { dataOr, success } from "#base/result";
import type { WorkflowVariable } from "#content/variables";
import {
  continueBreakpoint,
  type Diagram,
  type Execution,
  type FailedJob,
  getHistoricInstance,
  type HistoricActivity,
  moveFailedJob,
  type ProcessInstance,
  readBreakpoints,
  readDiagram,
  readExecutionActivities,
  readFailedJobs,
  readInstanceModel,
  readInstanceVariables,
  readNamedExecutions,
  type ServiceFamily,
  triggerExecution,
} from "#perspectives/process/services";
import { notify } from "#shell/context";
import { confirmTrigger } from "./confirm-trigger.ts";
import { findActivity, type IndentedExecution, indentExecutions, indentPlanItems } from "./execution-tree.ts";

/** Milliseconds that the service needs after a continue until its diagram is up to date. */
const diagramDelay = 1000;

export interface InspectionState {
  instance: ProcessInstance;
  isLoading: boolean;
  /** The variables and executions have been read. */
  isRead: boolean;
  /** Null until the first one has come. */
  diagram: Diagram | null;
  variables: readonly WorkflowVariable[];
  executions: readonly IndentedExecution[];
  failedJobs: readonly FailedJob[];
  /** Ids of the executions that are paused at a breakpoint. */
  breakpoints: readonly string[];
  /** The instance's model; only in debug mode. */
  model: JsonRecord | null;
  chosen: { executionId: string; activity: HistoricActivity | null } | null;
}

type Show = (changes: Partial<InspectionState>) => void;

/** The state and operations of the debug view of one instance. */
export interface Inspection {
  family: ServiceFamily;
  /** In components: `const variables = inspection.useState((state) => state.variables)`. */
  useState: UseBoundStore<StoreApi<InspectionState>>;
  reload(): Promise<void>;
  /** Loads the history record of an execution's current activity; null clears it. */
  choose(execution: Execution | null): Promise<void>;
  retry(job: FailedJob): Promise<void>;
  resume(execution: Execution): Promise<void>;
  trigger(execution: Execution): Promise<void>;
}

export function inspect(family: ServiceFamily, instance: ProcessInstance): Inspection {
  const useState = create<InspectionState>(() => ({
    instance,
    isLoading: false,
    isRead: false,
    diagram: null,
    variables: [],
    executions: [],
    failedJobs: [],
    breakpoints: [],
    model: null,
    chosen: null,
  }));
  const { setState, getState } = useState;
  const { id } = instance;
  const indent = family.wfService === "case" ? indentPlanItems : indentExecutions;

  /** Counts the loads: only the latest one shows what it reads. */
  let loads = 0;
  /** Counts the choices. */
  let choices = 0;

  async function load(delay = 0): Promise<void> {
    loads += 1;
    choices += 1;
    const own = loads;
    const show: Show = (changes) => {
      if (own === loads) setState(changes);
    };
    show({ isLoading: true, chosen: null });
    const historic = await getHistoricInstance(family, id);
    if (historic.ok) show({ instance: historic.data });
    else notify("error", `Error getting historical data for instance ${id}`);
    const { endTime, variables } = getState().instance;
    const hasEnded = endTime !== "";
    await Promise.all([
      loadDiagram(hasEnded, delay, show),
      hasEnded
        ? show({ isRead: true, variables, executions: [], failedJobs: [], breakpoints: [] })
        : loadRuntimeState(family.wfService === "process" && isInDebugMode(variables), show),
    ]);
    show({ isLoading: false });
  }

  async function loadDiagram(hasEnded: boolean, delay: number, show: Show): Promise<void> {
    if (delay > 0) await new Promise((resolve) => setTimeout(resolve, delay));
    show({ diagram: await readDiagram(family, id, hasEnded) });
  }

  /** A part that fails to load keeps its previous value. */
  async function loadRuntimeState(isDebugged: boolean, show: Show): Promise<void> {
    const [variables, executions, failedJobs, breakpoints] = await Promise.all([
      readInstanceVariables(family, id),
      readNamedExecutions(family, id),
      readFailedJobs(family, id),
      isDebugged ? readBreakpoints(id) : success([]),
      isDebugged && loadModel(),
    ]);
    // A platform may not tell which executions are paused. Then each of them can be continued.
    const paused = breakpoints.ok ? breakpoints : executions;
    show({
      isRead: true,
      ...(variables.ok && { variables: variables.data }),
      ...(executions.ok && { executions: indent(executions.data) }),
      ...(failedJobs.ok && { failedJobs: failedJobs.data }),
      ...(paused.ok && { breakpoints: paused.data.map((execution) => execution.id) }),
    });
  }

  async function loadModel(): Promise<void> {
    const { model, instance: current } = getState();
    if (model) return;
    const read = dataOr(await readInstanceModel(family, current), null);
    if (read && "childShapes" in read) setState({ model: read });
    else notify("error", `Error getting model data for modelId ${current.definitionId}`);
  }

  return {
    family,
    useState,
    reload: () => load(),
    async choose(execution) {
      choices += 1;
      const own = choices;
      setState({ chosen: null });
      if (!execution) return;
      const { id: executionId, activityId } = execution;
      if (executionId === id) {
        setState({ chosen: { executionId, activity: planModelOf(getState().instance) } });
        return;
      }
      const activities = await readExecutionActivities(family, executionId);
      if (activities.ok && own === choices)
        setState({ chosen: { executionId, activity: findActivity(activities.data, activityId) } });
    },
    async retry(job) {
      if (await moveFailedJob(family, id, job.id)) await load();
    },
    async trigger(execution) {
      if (!(await confirmTrigger(family, id, execution))) return;
      // A refusal often means that the view is out of date.
      await triggerExecution(family, id, execution);
      await load();
    },
    async resume(execution) {
      if (await continueBreakpoint(id, execution)) await load(diagramDelay);
    },
  };
}

/** The plan model among the plan items of a case. It has the id of the case, and no record of its own. */
const planModelOf = ({ id, name, startTime, endTime }: ProcessInstance): HistoricActivity => ({
  activityId: id,
  activityName: name,
  activityType: "case",
  executionId: id,
  assignee: "",
  startTime,
  endTime,
  durationInMillis: null,
});

const isInDebugMode = (variables: readonly WorkflowVariable[]): boolean =>
  variables.some(({ name, value }) => name === "debugMode" && value === true);
