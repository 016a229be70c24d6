import { Box } from "@mui/material";
import {
  ArrowBendUpLeftIcon,
  ArrowBendUpRightIcon,
  ArrowSquareOutIcon,
  ChatTextIcon,
  FlowArrowIcon,
  TextboxIcon,
  ThumbsDownIcon,
  ThumbsUpIcon,
  UserMinusIcon,
  UserPlusIcon,
} from "@phosphor-icons/react";
import { readText } from "#base/json";
import { addTypedComment, LoadedDiagram } from "#perspectives/process/instances";
import {
  type ServiceFamily,
  sendTaskAction,
  type Task,
  type TaskAction,
  whileClaimed,
} from "#perspectives/process/services";
import { appContext, notify } from "#shell/context";
import { askToConfirm, DialogFrame, openDialog, type RowAction } from "#shell/widgets";
import { checkEnding, isOwnTask, outcomeLabel, readTaskAgain, reportFailure } from "./completion.ts";
import { DelegateDialog } from "./delegate-dialog.tsx";
import { parseFormReference } from "./task-config.ts";
import { defaultDefinition, loadTaskDefinition } from "./task-definition.ts";

interface TaskActionTargets {
  /** @param form a form reference that takes the place of the task's own form */
  onOpen(task: Task, form?: string): unknown;
  onComments(): void;
  /** Called after every attempt: a refusal often means that the list is out of date. */
  onChanged(): unknown;
}

const isPending = (task: Task): boolean => task.delegationState === "pending";

/** The row actions of a task list. */
export function taskActions(
  family: ServiceFamily,
  { onOpen, onComments, onChanged }: TaskActionTargets,
): RowAction<Task>[] {
  const { config, userId } = appContext();
  const { forms, approve_action, reject_action } = config[family.wfService];
  // Without an outcome, a process would go on as if nobody had decided.
  const approval = approve_action || "Approve";
  const rejection = reject_action || "Reject";
  const isProcess = family.wfService === "process";
  const formOf = ({ name }: Task) => readText(forms[name]);
  const hasForm = (task: Task) => parseFormReference(formOf(task)).name !== "";

  /** Tells the user if others have ended the task or taken it since it was listed. */
  async function isAsListed(task: Task): Promise<boolean> {
    const now = await readTaskAgain({ family, task });
    const state = now.ok ? checkEnding(task, now.data, true) : now;
    if (!state.ok) notify("error", state.reason);
    return state.ok;
  }

  async function act(task: Task, data: TaskAction): Promise<boolean> {
    // The service itself refuses to give a task to a second person.
    if (data.action !== "claim") {
      if (!(await isAsListed(task))) {
        await onChanged();
        return false;
      }
      // It is meant for whoever goes on with the task, which may leave the list now.
      if (!(await addTypedComment(family, task.instanceId))) return false;
    }
    const send = () => sendTaskAction(family, task, data);
    const isDone = await (data.action === "complete" ? whileClaimed(family, task, send) : send());
    if (isDone) {
      notify("success", `Acted successfully with action ${data.action} on task: ${task.id}`);
      if (data.action === "complete") void reportFailure(family, task);
    }
    await onChanged();
    return isDone;
  }
  const change = {
    place: "row",
    off: ({ suspended }: Task) => (suspended ? "The instance is suspended." : undefined),
  } as const;
  const asDeveloper = (action: "claim" | "unclaim" | "resolve") => ({
    ...change,
    run: (task: Task) => act(task, { action, assignee: userId }),
  });
  const completing = (outcome: string) => ({
    ...change,
    show: (task: Task) => isProcess && !isPending(task),
    run: async (task: Task) =>
      (await mayEndWith(outcome, task)) && act(task, { action: "complete", outcome }),
  });
  /** After an outcome that a task doesn't have, the process can go on in any way: a rejected bill would be paid. */
  async function mayEndWith(outcome: string, task: Task): Promise<boolean> {
    const definition = await loadTaskDefinition(family, task);
    const { outcomes } = definition.ok ? definition.data : defaultDefinition;
    const isNamed = outcomes !== defaultDefinition.outcomes;
    // An approval writes "Approve:Yes".
    const isOffered = outcomes.some((known) => known.split(":").some((part) => part.trim() === outcome));
    if (isOffered || (!isNamed && outcome === approval)) return true;
    return askToConfirm({
      title: `${outcome} ${task.name || task.id}`,
      verb: outcome,
      content: isNamed
        ? `This task ends with ${outcomes.map(outcomeLabel).join(" or ")}: open it to choose. After another outcome, the process may go on as if nobody had decided.`
        : "No outcomes of this task are known, so the process may go on as if the task had been done.",
    });
  }

  return [
    {
      id: "formTask",
      label: "Open",
      icon: ArrowSquareOutIcon,
      place: "row",
      opens: true,
      show: () => isProcess || config.case.allow_task_view !== false,
      run: (task) => onOpen(task),
    },
    {
      id: "claimTask",
      label: "Claim",
      icon: UserPlusIcon,
      show: ({ assignee }) => assignee === "",
      ...asDeveloper("claim"),
    },
    {
      id: "unclaimTask",
      label: "Unclaim",
      icon: UserMinusIcon,
      show: (task) => isOwnTask(task) && !isPending(task),
      ...asDeveloper("unclaim"),
    },
    {
      id: "delegateTask",
      label: "Delegate",
      icon: ArrowBendUpRightIcon,
      ...change,
      // Whoever looks after a team passes on the tasks of absent people.
      show: ({ assignee }) => assignee !== "",
      run: (task) =>
        openDialog((onClose) => (
          <DelegateDialog
            task={task}
            onDelegate={(assignee) => act(task, { action: "delegate", assignee })}
            onClose={onClose}
          />
        )),
    },
    {
      id: "resolveTask",
      label: "Resolve",
      icon: ArrowBendUpLeftIcon,
      show: isPending,
      ...asDeveloper("resolve"),
    },
    {
      id: "approveAction",
      label: approval,
      icon: ThumbsUpIcon,
      ...completing(approval),
    },
    {
      id: "rejectAction",
      label: rejection,
      icon: ThumbsDownIcon,
      ...completing(rejection),
    },
    {
      id: "customAction",
      label: "Open form",
      icon: TextboxIcon,
      place: "menu",
      show: hasForm,
      run: (task) => onOpen(task, formOf(task)),
    },
    {
      id: "showComments",
      label: "Comments",
      icon: ChatTextIcon,
      place: "menu",
      show: () => isProcess || config.case.show_task_comments,
      run: onComments,
    },
    {
      id: "instanceView",
      label: "Instance",
      icon: FlowArrowIcon,
      place: "menu",
      run: (task) => linkToInstance(family, task),
    },
  ];
}

const linkToInstance = (family: ServiceFamily, { name, instanceId }: Task): void =>
  openDialog((onClose) => (
    <DialogFrame open width="large" title={`Instance of ${name}`} closeLabel="Close" onClose={onClose}>
      <Box sx={{ display: "flex", height: "55vh" }}>
        <LoadedDiagram family={family} instanceId={instanceId} />
      </Box>
    </DialogFrame>
  ));
