/*
 * Lists the open tasks of the capture process, uploads documents that start it, and opens or
 * completes a task. An upload yields a session id, and the list is then reloaded at growing
 * intervals until a task with that session turns up or the looks run out. The list lives outside
 * the component, so the waiting hook, the table and the dialog for completing a task work on the
 * same one. Opening a task replaces the table with its page until that is closed.
 */
import { Box } from "@mui/material";
import {
  ArrowSquareOutIcon,
  CheckIcon,
  FlowArrowIcon,
  ScanIcon,
  UploadSimpleIcon,
} from "@phosphor-icons/react";
import { useEffect, useState } from "react";
import { variableValue } from "#content/variables";
import { startCaptureWorkflow } from "#perspectives/services/clients/capture";
import { notify } from "#shell/context";
import { addAction, createList, type HeadCell, ListTable, openDialog } from "#shell/widgets";
import { UploadDialog } from "../upload/capture-upload-form.tsx";
import { type CaptureTask, captureProcessKey, findHindrance, listTasks } from "./requests.ts";
import { CompleteDialog, TaskPage, taskTabs } from "./task-page.tsx";

const list = createList<CaptureTask>({ load: listTasks, sort: "createTime", order: "desc" });

const textFilter = { filter: true, filterOperators: ["like", "eq"] };

const headCells: HeadCell<CaptureTask>[] = [
  { id: "fileName", label: "File" },
  { id: "instanceName", label: "Instance" },
  { id: "name", label: "Task", sorting: true, ...textFilter },
  { id: "assignee", label: "Assignee", secondary: true, ...textFilter },
  { id: "createTime", label: "Created", date: true, sorting: true },
  {
    id: "suspended",
    label: "Suspended",
    renderItem: ({ suspended }) => (
      <Box sx={{ color: suspended ? "failed" : "done" }}>{suspended ? "True" : "False"}</Box>
    ),
  },
];

/** Seconds before each look for the task of a new document. Few looks, since the API Drawer records them. */
const newTaskDelays = [2, 4, 8, 16, 32];

const missingTask =
  "The task of the last document isn't here yet. If the document can't be read, its instance under Process says why.";

/** Reloads the list until it has the task of the document that was uploaded last. */
function useNewTask() {
  // Undefined while no document is awaited. Otherwise `delays` holds the waits that are left, the
  // next one first.
  const [awaited, setAwaited] = useState<{ session: string; delays: readonly number[] }>();
  useEffect(() => {
    if (!awaited) return;
    const { session, delays } = awaited;
    // Each look uses up one delay and stores the rest, which runs this effect again. From [2, 4,
    // 8, 16, 32] the first look comes after 2 seconds and leaves [4, 8, 16, 32]; the fifth comes
    // after 62 seconds of waiting, plus the time of the reloads.
    const [delay = 0, ...later] = delays;
    const timer = setTimeout(async () => {
      // The reload has to end before the state is read, or the look would judge the old rows.
      await list.reload();
      const { answer } = list.state();
      // A failed reload counts as a look that found nothing, so the remaining ones still take
      // place.
      const rows = answer?.ok ? answer.data.rows : [];
      const isThere = rows.some(({ variables }) => variableValue(variables, "wf_session") === session);
      if (!isThere && later.length === 0) notify("warning", missingTask);
      // Undefined ends the waiting, whether the task was found or the last delay is spent. Only
      // the second case has warned.
      setAwaited(isThere || later.length === 0 ? undefined : { session, delays: later });
    }, delay * 1000);
    // Clears the pending look when the component unmounts or another upload takes over.
    return () => clearTimeout(timer);
  }, [awaited]);
  return {
    isAwaited: awaited !== undefined,
    // Replaces a session that is still awaited and starts again with the shortest delay.
    expect: (session: string) => setAwaited({ session, delays: newTaskDelays }),
  };
}

/** The open tasks of the capture process. */
export default function CaptureProcessTasks() {
  const [opened, setOpened] = useState<{ task: CaptureTask; firstTab: number }>();
  // Called before the early return below, as hooks must run at every render. The looks therefore
  // go on while a task is open.
  const newTask = useNewTask();
  // A task that was left while it was completed doesn't close the next one.
  const close = () => setOpened((present) => (present === opened ? undefined : present));
  if (opened) return <TaskPage {...opened} onClose={close} />;
  const openAt = (firstTab: number) => (task: CaptureTask) => setOpened({ task, firstTab });
  return (
    <ListTable
      list={list}
      headCells={headCells}
      names={{ one: "capture task", many: "capture tasks" }}
      icon={ScanIcon}
      emptyHint={
        newTask.isAwaited
          ? "The process is reading your document. Its task will appear here."
          : "Upload a document to start the capture process."
      }
      actions={[
        {
          ...addAction((onClose) => <StartDialog onStarted={newTask.expect} onClose={onClose} />, "Upload"),
          icon: UploadSimpleIcon,
        },
        {
          id: "formTask",
          label: "Open",
          icon: ArrowSquareOutIcon,
          place: "row",
          opens: true,
          run: openAt(taskTabs.values),
        },
        {
          id: "diagramView",
          label: "Diagram",
          icon: FlowArrowIcon,
          place: "row",
          run: openAt(taskTabs.diagram),
        },
        {
          id: "completeTask",
          label: "Complete",
          icon: CheckIcon,
          place: "row",
          off: findHindrance,
          // The dialog gets the list's reload, so that an answer can update the table behind it.
          run: (task) =>
            openDialog((close) => <CompleteDialog task={task} onAnswer={list.reload} onClose={close} />),
        },
      ]}
    />
  );
}

interface StartDialogProps {
  /** Gets the id of the workflow session. */
  onStarted(session: string): void;
  onClose(): void;
}

const StartDialog = ({ onStarted, onClose }: StartDialogProps) => (
  <UploadDialog
    title="Upload to the capture process"
    onClose={onClose}
    onUploaded={async (files, { options, report }) => {
      // The files are uploaded by now; this step starts the process on them. A failed start is
      // returned before the message and before onStarted, so no task is awaited for it.
      report("Starting the process");
      const settings = { name: captureProcessKey(), profile: "", connection: "" };
      const started = await startCaptureWorkflow(files, settings, options);
      if (!started.ok) return started;
      notify("success", "Started the capture process. Its task appears once the document has been read.");
      // The id of the new session, which useNewTask compares with the wf_session variable of the
      // listed tasks.
      onStarted(started.data);
      return started;
    }}
  />
);
