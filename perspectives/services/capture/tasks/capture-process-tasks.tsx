import { Box } from "@mui/material";
import {
  ArrowSquareOutIcon,
  CheckIcon,
  FlowArrowIcon,
  ScanIcon,
  UploadSimpleIcon,
} from "@phosphor-icons/react";
import { useState } from "react";
import { notify } from "#shell/context";
import { addAction, createList, type HeadCell, ListTable, openDialog } from "#shell/widgets";
import { startCaptureWorkflow } from "../client/index.ts";
import { UploadDialog } from "../upload/capture-upload-form.tsx";
import { type CaptureTask, captureProcessKey, listTasks } from "./requests.ts";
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

/** The open tasks of the capture process. */
export default function CaptureProcessTasks() {
  const [opened, setOpened] = useState<{ task: CaptureTask; firstTab: number }>();
  if (opened) return <TaskPage {...opened} onClose={() => setOpened(undefined)} />;
  const openAt = (firstTab: number) => (task: CaptureTask) => setOpened({ task, firstTab });
  return (
    <ListTable
      list={list}
      headCells={headCells}
      names={{ one: "capture task", many: "capture tasks" }}
      icon={ScanIcon}
      emptyHint="Upload a document to start the capture process."
      actions={[
        { ...addAction((onClose) => <StartDialog onClose={onClose} />, "Upload"), icon: UploadSimpleIcon },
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
          off: ({ suspended }) => (suspended ? "The task is suspended." : undefined),
          run: (task) =>
            openDialog((close) => <CompleteDialog task={task} onAnswer={list.reload} onClose={close} />),
        },
      ]}
    />
  );
}

const StartDialog = ({ onClose }: { onClose(): void }) => (
  <UploadDialog
    title="Upload to the capture process"
    onClose={onClose}
    onUploaded={async (files, { options, report }) => {
      report("Starting the process");
      const settings = { name: captureProcessKey(), profile: "", lifetime: "", connection: "" };
      const started = await startCaptureWorkflow(files, settings, options);
      if (!started.ok) return started;
      notify("success", "Started the capture process. Reload the list once the document has been read.");
      void list.reload();
      return started;
    }}
  />
);
