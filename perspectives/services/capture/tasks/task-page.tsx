import { Alert, Box, Button } from "@mui/material";
import { CheckIcon } from "@phosphor-icons/react";
import { useState } from "react";
import { useStore } from "zustand";
import { readText } from "#base/json";
import { mapResult } from "#base/result";
import { type CaptureResult, unchangedResult } from "#content/workflow";
import { listDocTypes } from "#perspectives/services/clients/capture";
import { appContext } from "#shell/context";
import { EmbeddedPanel } from "#shell/perspective";
import {
  confirmLeave,
  type Ending,
  FormDialog,
  LoadStatus,
  OpenedBar,
  openDialog,
  type RunningDialog,
  StackedRow,
  TabbedView,
  Tag,
  TextInput,
  UnsavedGuard,
  useForm,
  useLoad,
} from "#shell/widgets";
import { readFieldLabels } from "../validation/definitions.ts";
import { CaptureFileValidation, useFilePages } from "./capture-file-validation.tsx";
import {
  type CaptureTask,
  captureProcessKey,
  completeCaptureTask,
  documentOf,
  findHindrance,
  isForeignProcess,
  readStoredValues,
} from "./requests.ts";
import TaskValidation from "./task-validation.tsx";

export const taskTabs = { values: 0, correction: 1, diagram: 2 };

interface TaskPageProps {
  task: CaptureTask;
  firstTab: number;
  onClose(): void;
}

/** A capture task in place of its list. */
export function TaskPage({ task, firstTab, onClose }: TaskPageProps) {
  const source = documentOf(task.variables);
  const { userId, email } = appContext();
  const hindrance = findHindrance(task);
  const isOthers = !["", userId, email].includes(task.assignee);
  const [tab, setTab] = useState(firstTab);
  // The widget's document is read only when it is asked for, and then stays.
  const [isCorrecting, setCorrecting] = useState(false);
  if (tab === taskTabs.correction && !isCorrecting) setCorrecting(true);
  const [correction, setCorrection] = useState<CaptureResult>();
  const [hasChanges, setHasChanges] = useState(false);

  const pages = useFilePages(source);
  const newFileId = useStore(pages.store, (state) => state.newFileId);
  const isUnreadable = useStore(
    pages.store,
    (state) => !state.isBusy && !state.pages.some(({ picture }) => picture),
  );
  const stored = useLoad(task.id, async (signal) => {
    const [values, types] = await Promise.all([
      readStoredValues(source, { signal }),
      listDocTypes({ signal }),
    ]);
    return mapResult(values, (uimData) => ({
      uimData,
      labels: types.ok ? readFieldLabels(types.data, readText(uimData.docType)) : {},
    }));
  });

  const complete = () =>
    openDialog((close) => (
      <CompleteDialog
        task={task}
        result={{ ...correction, newFileId }}
        isUnreadable={isUnreadable}
        onDone={onClose}
        onClose={close}
      />
    ));
  const values = (
    <CaptureFileValidation pages={pages} values={stored.data?.uimData} labels={stored.data?.labels}>
      <LoadStatus load={stored} name="values" skeleton />
    </CaptureFileValidation>
  );
  const validation = isCorrecting && (
    <TaskValidation
      variables={task.variables}
      newFileId={newFileId}
      onChange={(result, isChanged) => {
        setCorrection(result);
        setHasChanges(isChanged);
      }}
    />
  );
  const diagram = <EmbeddedPanel id="instanceDiagram" props={{ instanceId: task.processInstanceId }} />;
  return (
    <Box sx={{ display: "flex", flexDirection: "column", flex: 1, minWidth: 0 }}>
      <OpenedBar
        listName="Capture Tasks"
        name={task.fileName || task.name}
        tags={
          <>
            {hindrance && <Tag tone="warn">{hindrance}</Tag>}
            {isOthers && <Tag tone="warn">Assigned to {task.assignee}</Tag>}
          </>
        }
        onClose={() => confirmLeave(onClose)}
      >
        <Button
          variant="contained"
          color="primary"
          startIcon={<CheckIcon size={16} />}
          disabled={hindrance !== undefined}
          onClick={complete}
        >
          Complete
        </Button>
      </OpenedBar>
      <TabbedView
        open={tab}
        onOpen={setTab}
        tabs={[
          { label: "Extracted values", bare: true, content: values },
          { label: "Correction", bare: true, keepMounted: true, content: validation },
          { label: "Diagram", bare: true, content: diagram },
        ]}
      />
      <UnsavedGuard hasChanges={hasChanges} onDiscard={() => setHasChanges(false)}>
        <p>Your corrections are sent only when you complete the task.</p>
      </UnsavedGuard>
    </Box>
  );
}

interface CompleteDialogProps {
  task: CaptureTask;
  result?: Partial<CaptureResult>;
  /** The document's pages couldn't be shown. */
  isUnreadable?: boolean;
  onDone?(): void;
  /** Called after every attempt: a task that was refused may have been completed by someone else. */
  onAnswer?(): void;
  onClose(): void;
}

export function CompleteDialog({
  task,
  result,
  isUnreadable,
  onDone,
  onAnswer,
  onClose,
}: CompleteDialogProps) {
  const form = useForm({ outcome: "Approved" }, { outcome: { label: "Outcome" } });
  const problems = result?.problems ?? [];
  async function save({ outcome }: typeof form.values, dialog: RunningDialog): Promise<Ending> {
    const isDone = await completeCaptureTask(task, outcome.trim(), {
      ...unchangedResult(task.variables),
      ...result,
    });
    onAnswer?.();
    return dialog.closeIf(isDone, onDone);
  }
  return (
    <FormDialog
      width="small"
      form={form}
      title={`Complete ${task.name}`}
      verb="Complete"
      onSave={save}
      onClose={onClose}
    >
      <StackedRow form={form} name="outcome">
        {(field) => <TextInput {...field} autoFocus />}
      </StackedRow>
      {problems.length > 0 && (
        <Alert severity="warning">
          These values aren't valid:
          {problems.map((problem) => (
            <div key={problem}>{problem}</div>
          ))}
        </Alert>
      )}
      {isUnreadable && (
        <Alert severity="warning">The document can't be shown, so its values haven't been checked.</Alert>
      )}
      {isForeignProcess() && (
        <Alert severity="warning">
          The process <bdi>{captureProcessKey()}</bdi> gets your access token, and whoever can change it can
          act in your name. Only the subscription's configuration names it.
        </Alert>
      )}
    </FormDialog>
  );
}
