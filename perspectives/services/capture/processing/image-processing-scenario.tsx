/*
 * Puts a form for choosing files and settings beside either the list of workflow runs or one
 * opened result. The form has two paths over the same uploaded files: process gets the processed
 * files back and shows them directly, while start gets a session id and returns the view to the
 * reloaded list. Opening a finished run from that list loads its stored result file and turns it
 * into the same ProcessingResult that process builds. ResultPage can thus show both, with the
 * query telling whether the files belong to a workflow session.
 */
import { Box } from "@mui/material";
import { ArrowSquareOutIcon, ImagesIcon } from "@phosphor-icons/react";
import { useState } from "react";
import { createTurns } from "#base/load";
import type { Result } from "#base/result";
import {
  captureErrorText,
  deleteCaptureWorkflow,
  type FileReference,
  failureIn,
  getCaptureSessionFile,
  processImage,
  readResultItem,
  sessionQuery,
  startCaptureWorkflow,
  type WorkflowSettings,
} from "#perspectives/services/clients/capture";
import { notify } from "#shell/context";
import {
  createList,
  DeletionDialog,
  deleteAction,
  type Ending,
  FigureInput,
  FormScreen,
  type HeadCell,
  ListTable,
  LoadedChoice,
  type RunningDialog,
  StackedField,
  TextInput,
  UnsavedGuard,
  useLoad,
} from "#shell/widgets";
import { CaptureUploadForm } from "../upload/capture-upload-form.tsx";
import { type JobContext, JobStatus, useJob } from "../upload/job.tsx";
import { SessionFiles, uploadFiles } from "../upload/upload-files.ts";
import { loadProfiles, loadRuns, loadWorkflowNames, type WorkflowRun } from "./requests.ts";
import { type ProcessingResult, ResultPage } from "./result-page.tsx";

/**
 * The list lives at module level so that the table, the form and the deletion dialog share it: a
 * reload from any of them updates what the table shows.
 */
const runs = createList<WorkflowRun>({ load: loadRuns });

const headCells: HeadCell<WorkflowRun>[] = [
  { id: "name", label: "Name" },
  { id: "workflowName", label: "Workflow" },
  { id: "Status", label: "Status" },
  { id: "processOwner", label: "Owner", secondary: true },
  { id: "startTime", label: "Started", date: true },
  { id: "endTime", label: "Ended", date: true, secondary: true },
];

/** Applies an image profile to uploaded files, at once or in a workflow, and lists the workflows' runs. */
export default function ImageProcessingScenario() {
  // Undefined shows the list of runs; a result takes its place until it is closed or a workflow is
  // started.
  const [result, setResult] = useState<ProcessingResult>();
  // Kept in state so that all renders share one sequence of turns; a new one per render couldn't
  // tell an earlier opening from a later one.
  const [startOpening] = useState(createTurns);

  async function openResult({ name, id, resultFileId, wf_session }: WorkflowRun): Promise<void> {
    // The turn is taken before the request. If the user opens run A and then run B, a late answer
    // for A is dropped, with its error, instead of replacing B.
    const isLast = startOpening();
    const query = sessionQuery(wf_session);
    const file = await getCaptureSessionFile(resultFileId, "json", { query, isAction: true });
    if (!isLast()) return;
    if (!file.ok) return notify("error", captureErrorText(file));
    // A file that loads well can still report a failure inside. That is notified, and the page
    // opens all the same with whatever files the answer holds, or none.
    const failed = failureIn(file.data);
    if (failed) notify("error", failed.reason);
    setResult({ name: name || id, files: readResultItem(file.data).files ?? [], answer: file.data, query });
  }

  return (
    <Box sx={{ display: "flex", flex: 1, minWidth: 0 }}>
      <ProcessingForm onResult={setResult} />
      {result ? (
        <ResultPage key={result.files[0]?.value} result={result} onClose={() => setResult(undefined)} />
      ) : (
        <ListTable
          list={runs}
          headCells={headCells}
          names={{ one: "run", many: "runs" }}
          icon={ImagesIcon}
          emptyHint="Choose files and start a workflow."
          actions={[
            {
              id: "openResult",
              label: "Open result",
              icon: ArrowSquareOutIcon,
              place: "row",
              opens: true,
              // The returned text is the reason for which the action is off; undefined leaves it
              // on.
              off: ({ resultFileId }) => (resultFileId ? undefined : "The run has no result yet."),
              run: openResult,
            },
            {
              ...deleteAction<WorkflowRun>(
                (run, onClose) => <DeleteSessionDialog run={run} onClose={onClose} />,
                "Delete session",
              ),
              // A run with an empty session id has no session that deleteCaptureWorkflow could
              // address.
              show: ({ wf_session }) => wf_session !== "",
            },
          ]}
        />
      )}
    </Box>
  );
}

/** `onResult` gets undefined when the list of runs has something new. */
function ProcessingForm({ onResult }: { onResult(result: ProcessingResult | undefined): void }) {
  const profiles = useLoad("profiles", loadProfiles);
  const workflows = useLoad("workflows", loadWorkflowNames);
  const [settings, setSettings] = useState<WorkflowSettings>({ profile: "", name: "", connection: "" });
  /** The same files can be tried with several profiles without another upload. */
  const [uploaded, setUploaded] = useState(() => new SessionFiles());
  const job = useJob();
  // Lifetime isn't among these keys; its input sets it separately below.
  const bind = (key: "profile" | "name" | "connection") => ({
    value: settings[key],
    onChange: (value: string) => setSettings({ ...settings, [key]: value }),
  });

  // Upload and service call run inside one job, so they share its progress, its options and its
  // stop. The work gets references to the session files, not the local files.
  const withFiles = <Data,>(
    files: readonly File[],
    work: (files: FileReference[], context: JobContext) => Promise<Result<Data>>,
  ) =>
    job.run((context) =>
      uploaded.use(
        () => uploadFiles(files, context),
        (references) => work(references, context),
      ),
    );

  // The answer already holds the processed files, so no run has to be looked up. The query is
  // empty because these files don't belong to a workflow session.
  async function process(chosen: readonly File[]): Promise<void> {
    const files = await withFiles(chosen, (files, { options, report }) => {
      report(`Applying ${settings.profile}`);
      return processImage(files, settings, options);
    });
    if (files) onResult({ name: settings.profile, files, answer: { files }, query: "" });
  }

  // Needs a workflow name but no profile, which may go out empty. The answer is just the session
  // id; results come later through the list, so an open result is closed and the runs are
  // reloaded. Without an id nothing of this happens, and an open result stays.
  async function start(chosen: readonly File[]): Promise<void> {
    const session = await withFiles(chosen, (files, { options, report }) => {
      report(`Starting ${settings.name}`);
      return startCaptureWorkflow(files, settings, options);
    });
    if (!session) return;
    notify("success", `Started ${settings.name} in the session ${session}.`);
    onResult(undefined);
    void runs.reload();
  }

  // A job without progress is idle. While one runs, both submit buttons are off and leaving asks
  // for confirmation.
  const isBusy = job.progress !== undefined;
  return (
    <FormScreen sx={{ flex: "0 0 300px", borderRight: 1, borderColor: "line" }}>
      <CaptureUploadForm
        ifChanged={() => {
          // A running job works on the former selection, so it is stopped. The fresh SessionFiles
          // then makes the next run upload the new selection; keeping the old one would apply the
          // work to the files chosen before.
          if (isBusy) job.stop();
          setUploaded(new SessionFiles());
        }}
        submitLabel="Process images"
        isDisabled={isBusy || !settings.profile}
        callback={process}
        submitLabel2="Start workflow"
        isDisabled2={isBusy || !settings.name}
        callback2={start}
      >
        <StackedField label="Profile">
          {(field) => <LoadedChoice {...field} {...bind("profile")} load={profiles} placeholder="None" />}
        </StackedField>
        <StackedField label="Workflow">
          {(field) => <LoadedChoice {...field} {...bind("name")} load={workflows} placeholder="None" />}
        </StackedField>
        {settings.name && (
          <>
            <StackedField label="Lifetime" hint="The workflow's data is removed after it.">
              {(field) => (
                <FigureInput
                  {...field}
                  value={settings.lifetime}
                  onChange={(lifetime) => setSettings({ ...settings, lifetime })}
                />
              )}
            </StackedField>
            <StackedField label="Connection">
              {(field) => <TextInput {...field} {...bind("connection")} />}
            </StackedField>
          </>
        )}
      </CaptureUploadForm>
      <JobStatus job={job} />
      <UnsavedGuard hasChanges={isBusy} onDiscard={job.stop}>
        <p>The files are being processed. That stops if you leave.</p>
      </UnsavedGuard>
    </FormScreen>
  );
}

/**
 * Deletes by session id, not by run, and names the run merely for the user.
 */
function DeleteSessionDialog({ run, onClose }: { run: WorkflowRun; onClose(): void }) {
  async function onDelete(dialog: RunningDialog): Promise<Ending> {
    const result = await deleteCaptureWorkflow(run.wf_session);
    if (result.ok) notify("success", `Deleted the workflow session of ${run.name}.`);
    else notify("error", captureErrorText(result));
    // The list is reloaded after a failure too, so the table shows the service's current state
    // either way. The dialog is told to close on success alone, which leaves it open for another
    // try.
    void runs.reload();
    return dialog.closeIf(result.ok);
  }
  return (
    <DeletionDialog title="Delete workflow session" onDelete={onDelete} onClose={onClose}>
      <p>Delete the session of {run.name}? A run that hasn't finished is ended. It stays in the history.</p>
    </DeletionDialog>
  );
}
