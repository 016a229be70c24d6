import { Box, Button, Typography } from "@mui/material";
import { useEffect, useState } from "react";
import { type Result, success } from "#base/result";
import type { WorkflowVariable } from "#content/variables";
import {
  assignTask,
  countEndedTasks,
  getHistoricInstance,
  instancePath,
  processFamily,
  readInstance,
  readOpenTasks,
  type Task,
} from "#perspectives/process/services";
import { appContext } from "#shell/context";
import { expectJson, request, serviceRequest } from "#shell/net";
import {
  Choice,
  confirmLeave,
  DialogFrame,
  EditorGroupContext,
  LoadStatus,
  StackedField,
  useLoad,
} from "#shell/widgets";
import { isOwnTask } from "./completion.ts";
import { TaskForm } from "./task-form.tsx";

/** Milliseconds between two looks at an instance that has no open task and hasn't ended its activity. */
const pollInterval = 1000;

/** The editors of the task, as against the model's editor behind the dialog. */
const taskGroup = Symbol("task");

/** Who a task of a multi-instance activity was meant for. `index` counts the tasks in the order of completion. */
export interface TaskOverride {
  index: number;
  assignment: string;
}

interface TaskExecutionDialogProps {
  executionOpen: boolean;
  /** The user task, with what was last given to `setTaskOverride`. */
  curActivity: { resourceId: string; taskOverride?: readonly TaskOverride[] };
  /** The temporary instance that runs it. */
  curInstanceId: string;
  /** Called with true and the instance's variables once the activity has ended, and with false on "Cancel". */
  onExecuteSuccess(hasEnded: boolean, variables: WorkflowVariable[]): void;
  /** Receives the instance's variables while the activity is still open. */
  setExecVariables?(variables: WorkflowVariable[]): void;
  /** Receives all overrides so far, whenever the developer takes over the task of somebody else. */
  setTaskOverride?(overrides: TaskOverride[]): void;
}

/** Lets the developer complete the tasks of one activity of a debug run, also those of other people. */
export const TaskExecutionDialog = (props: TaskExecutionDialogProps) =>
  props.executionOpen && <ActivityTasks key={props.curInstanceId} {...props} />;

interface DebuggerTaskFormDialogProps {
  taskFormOpen: boolean;
  curInstanceId: string;
  onTaskFormClose(): void;
}

/**
 * The task form for whichever tasks an instance has open. It closes when none is left. No screen opens it: a debug run
 * knows the activity, and takes `TaskExecutionDialog`.
 */
export const DebuggerTaskFormDialog = ({
  taskFormOpen,
  curInstanceId,
  onTaskFormClose,
}: DebuggerTaskFormDialogProps) =>
  taskFormOpen && (
    <ActivityTasks key={curInstanceId} curInstanceId={curInstanceId} onExecuteSuccess={onTaskFormClose} />
  );

type ActivityTasksProps = Omit<TaskExecutionDialogProps, "executionOpen" | "curActivity"> &
  Partial<Pick<TaskExecutionDialogProps, "curActivity">>;

function ActivityTasks(props: ActivityTasksProps) {
  const { curInstanceId, curActivity, onExecuteSuccess } = props;
  const [completed, setCompleted] = useState(0);
  const [chosenId, setChosenId] = useState("");
  const [hasEntries, setHasEntries] = useState(false);
  const load = useLoad(`${completed}`, async (signal) => {
    const state = await refresh(curInstanceId, curActivity?.resourceId, signal);
    if (!state.ok || signal.aborted) return state;
    if (state.data.hasEnded) onExecuteSuccess(true, state.data.variables);
    else props.setExecVariables?.(state.data.variables);
    return state;
  });
  const { data, reload } = load;
  const { tasks = [], variables = [] } = data ?? {};
  const task = tasks.find(({ id }) => id === chosenId) ?? tasks[0];
  useEffect(() => {
    if (!data || data.hasEnded || data.tasks.length > 0) return;
    const timer = setTimeout(reload, pollInterval);
    return () => clearTimeout(timer);
  }, [data, reload]);

  /** Only its assignee may complete a task. */
  async function takeOver(open: Task): Promise<boolean> {
    const isForeign = open.assignee !== "" && !isOwnTask(open);
    const known = curActivity?.taskOverride ?? [];
    if (!isForeign && known.length === 0) return true;
    // Tasks may have been completed before this dialog opened.
    const ended = await countEndedTasks(curInstanceId);
    if (!ended.ok) return false;
    const earlier = known.filter(({ index }) => index < ended.data);
    props.setTaskOverride?.(
      isForeign ? [...earlier, { index: ended.data, assignment: open.assignee }] : earlier,
    );
    return !isForeign || assignTask(processFamily, open.id, appContext().userId);
  }

  return (
    <DialogFrame
      open
      width="large"
      title={`Complete ${task?.name || "the task"}`}
      hasEntries={hasEntries}
      onClose={() => confirmLeave(() => onExecuteSuccess(false, variables), taskGroup)}
    >
      <LoadStatus load={load} name="tasks" skeleton />
      {data?.hasEnded === false && !task && (
        <Typography role="status" sx={{ color: "soft" }}>
          The instance has no open task yet. <Button onClick={reload}>Check again</Button>
        </Typography>
      )}
      {task && tasks.length > 1 && (
        <StackedField
          label={`${tasks.length} open tasks`}
          hint={hasEntries ? "Complete this task before you choose another." : undefined}
        >
          {(field) => (
            <Choice
              {...field}
              disabled={hasEntries}
              value={task.id}
              choices={tasks.map(choiceOf)}
              onChange={(id) => confirmLeave(() => setChosenId(id), taskGroup)}
            />
          )}
        </StackedField>
      )}
      {task && (
        <Box sx={{ display: "flex", mx: -4, maxHeight: "60vh" }}>
          <EditorGroupContext value={taskGroup}>
            <TaskForm
              key={task.id}
              family={processFamily}
              task={task}
              variables={variables}
              takeOver={() => takeOver(task)}
              onEntries={setHasEntries}
              onDone={() => setCompleted(completed + 1)}
            />
          </EditorGroupContext>
        </Box>
      )}
    </DialogFrame>
  );
}

const choiceOf = ({ id, name, assignee }: Task) => ({
  val: id,
  label: `${name} (${assignee || "unassigned"})`,
});

interface ActivityState {
  hasEnded: boolean;
  variables: WorkflowVariable[];
  tasks: Task[];
}

/** A temporary model sets a variable when its user task has ended. Without an activity, no open task is the end. */
async function refresh(
  id: string,
  activityId: string | undefined,
  signal: AbortSignal,
): Promise<Result<ActivityState>> {
  const path = `${instancePath(processFamily, id)}?includeProcessVariables=true`;
  const running = await request(
    serviceRequest("get", path, { signal, exactNumbers: true }),
    expectJson((body) => readInstance(body, id), 200),
    { quiet: true },
  );
  // An instance that has ended is only in the history.
  const instance =
    !running.ok && running.status === 404 ? await getHistoricInstance(processFamily, id) : running;
  if (!instance.ok) return instance;
  const { variables, endTime } = instance.data;
  const isMarked = variables.some(
    ({ name, value }) => name === `_tmp_task_ended_variable_${activityId}` && value === true,
  );
  if (isMarked || endTime !== "") return success({ hasEnded: true, variables, tasks: [] });
  const tasks = await readOpenTasks(processFamily, id, signal);
  if (!tasks.ok) return tasks;
  return success({
    hasEnded: activityId === undefined && tasks.data.length === 0,
    variables,
    tasks: tasks.data,
  });
}
