import { styled, Typography } from "@mui/material";
import { useRef, useState } from "react";
import { isSecondClick } from "#base/clicks";
import { type Result, success } from "#base/result";
import { checkDocument, documentEditorUrl, EditorFrame } from "#content/document-editor";
import type { ReadingOptions } from "#content/forms";
import type { CaptureResult } from "#content/workflow";
import { readOpenTasks, whileClaimed } from "#perspectives/process/services";
import { notify } from "#shell/context";
import { notifyFailure } from "#shell/net";
import { EmbeddedPanel } from "#shell/perspective";
import { tokens } from "#shell/theme";
import {
  askToConfirm,
  BusyButton,
  LoadStatus,
  refuseEntries,
  useBusyKeys,
  useLoad,
  whileSaving,
} from "#shell/widgets";
import {
  assignedTo,
  checkEnding,
  complete,
  isAdministrator,
  isCaptureTask,
  isLeftToOther,
  type OpenTask,
  outcomeLabel,
  resolve,
} from "./completion.ts";
import { checkForm, type FormResult, FormVariables, initialFormData } from "./form-variables.ts";
import { RenderedForm } from "./rendered-form.tsx";
import { findSharedData } from "./shared-fields.ts";
import { chooseForm, readTaskConfig, storedTaskConfig } from "./task-config.ts";
import { defaultDefinition, loadTaskDefinition } from "./task-definition.ts";
import { type FormHandle, VariableFields } from "./variable-fields.tsx";

const Frame = styled("div")(({ theme }) => ({
  display: "flex",
  flexDirection: "column",
  flex: 1,
  minWidth: 0,
  minHeight: 0,
  "& > .fields": { flex: 1, minHeight: 0, padding: "12px 16px", overflow: "auto" },
  "& > .fields > fieldset": { minWidth: 0, margin: 0, padding: 0, border: 0 },
  "& > .fields > .variables": { maxWidth: 760 },
  "& > .fields > .editor": { height: 440, marginTop: 12 },
  "& .capture": { display: "flex", height: "100%", minHeight: 420, marginBottom: 12 },
  // Above the fields, where the notification of a failed attempt doesn't cover them.
  "& > .outcomes": {
    display: "flex",
    flexWrap: "wrap",
    alignItems: "center",
    gap: 8,
    minHeight: tokens.height.bar,
    padding: "6px 16px",
    borderBottom: `1px solid ${theme.vars.palette.line}`,
  },
}));

/** Busy while entries are saved for later. No outcome has a comma. */
const savingKey = "save,";

/** Shows once before invalid values of a captured document are sent. */
const warningOf = ({ problems = [] }: Partial<CaptureResult> = {}): string =>
  problems.length > 0
    ? `These values aren't valid: ${problems.join(" ")} To send them as they are, press the button again.`
    : "";

const unknownOutcomes = ({ name, id }: OpenTask["task"]) => ({
  title: `Complete ${name || id}`,
  verb: "Complete",
  content:
    "The task's own outcomes couldn't be read. If it has some, such as Approve and Reject, it may now go on as if nobody had decided.",
});

export interface TaskFormProps extends OpenTask {
  /** A form reference that takes the place of the task's own form. */
  requestedForm?: string;
  /** What the model says about the task, if that is being read already. */
  definition?: ReturnType<typeof loadTaskDefinition>;
  /**
   * Makes the developer the assignee, last before the task is completed; false stops that. Without it, only those
   * who may complete the task as it is can end it here.
   */
  takeOver?(): Promise<boolean>;
  /** Tells whether there are entries that haven't been saved. */
  onEntries(hasEntries: boolean): void;
  /** Called after the task was completed or resolved. */
  onDone(): void;
}

/** The fields of one open task, and a button for each way to end it. Give it the task's id as its `key`. */
export function TaskForm(props: TaskFormProps) {
  const { family, task, variables, requestedForm = "", onEntries } = props;
  const begun = useRef(props.definition);
  const config = readTaskConfig(storedTaskConfig(variables));
  const load = useLoad(task.id, async (signal) => {
    const first = begun.current;
    begun.current = undefined;
    const read = await (first ?? loadTaskDefinition(family, task, signal));
    if (!read.ok) return read;
    const binding = chooseForm(requestedForm, config, read.data);
    const shared = await findSharedData(variables, binding, read.data.modelKey);
    return success({ ...read.data, shared });
  });
  const [store] = useState(() => new FormVariables(family, task.instanceId, variables));
  const [problem, setProblem] = useState("");
  const [isFormReady, setFormReady] = useState(false);
  const fields = useRef<FormHandle>(null);
  const data = useRef<HTMLFieldSetElement>(null);
  const capture = useRef<CaptureResult>(undefined);
  const wasSent = useRef(false);
  /** Whether something was entered since entries were last saved for later. */
  const hasLaterEntries = useRef(false);
  const busy = useBusyKeys();
  // Until then neither the ways to end the task are known nor where its data belongs.
  const isKnown = load.data !== undefined;
  const definition = load.data ?? defaultDefinition;
  const { form, payload } = chooseForm(requestedForm, config, definition);

  const mayEndForOthers = definition.isForInitiator || props.takeOver !== undefined;
  const isWithheld = isLeftToOther(task) && !mayEndForOthers;

  async function readEntries(options?: ReadingOptions): Promise<Result<FormResult>> {
    const checked = config.communication ? await checkDocument() : success(true);
    return checked.ok ? checkForm(await fields.current?.getFormData(options)) : checked;
  }

  /** Writes what was entered, but not for a task that others have ended or taken meanwhile. */
  async function save(entries: FormResult, isForLater = false): Promise<Result<unknown>> {
    const open = await readOpenTasks(family, task.instanceId);
    if (!open.ok) return open;
    const now = open.data.find(({ id }) => id === task.id) ?? null;
    // An earlier attempt may have ended the task though its answer was lost, which the next one finds out.
    if (!now && wasSent.current) return success(true);
    // How the task ends has changed if it was delegated meanwhile, but not where its entries belong.
    const opened = isForLater && now ? { ...task, delegationState: now.delegationState } : task;
    const ending = checkEnding(opened, now, mayEndForOthers);
    return ending.ok ? store.submit(entries, payload, open.data.length > 1) : ending;
  }

  const completeWith = async (outcome: string) =>
    (await props.takeOver?.()) !== false && complete(props, outcome, capture.current);
  const offered =
    task.delegationState === "pending"
      ? [{ id: "resolve", label: "Resolve", send: () => resolve(props, capture.current) }]
      : definition.outcomes.map((id) => ({ id, label: outcomeLabel(id), send: () => completeWith(id) }));
  const endings = isWithheld ? [] : offered;
  const isBusy = busy.has(savingKey) || endings.some(({ id }) => busy.has(id));
  const isDisabled = isBusy || (form !== null && !isFormReady);
  /** The form stays open, so people go on filling it in while its entries are sent. */
  const saveForLater = () =>
    busy.during(savingKey, () =>
      whileSaving(async () => {
        setProblem("");
        hasLaterEntries.current = false;
        const entries = await refuseEntries(data.current, () => readEntries({ isUnfinished: true }));
        if (!entries) return;
        const saved = entries.ok ? await save(entries.data, true) : entries;
        if (!saved.ok) return setProblem(saved.reason);
        if (!hasLaterEntries.current) onEntries(false);
        notify("success", `Saved ${task.name || task.id}.`);
      }),
    );
  const end = ({ id, send }: (typeof endings)[number]) =>
    busy.during(id, () =>
      refuseEntries(data.current, async () => {
        const warning = warningOf(capture.current);
        if (warning && warning !== problem) return setProblem(warning);
        if (definition.problem && id !== "resolve" && !(await askToConfirm(unknownOutcomes(task)))) return;
        setProblem("");
        // Later steps fail where a variable that they name is missing. A payload always exists.
        const entries = await readEntries({ withBlanks: payload === "" });
        if (!entries.ok) return setProblem(entries.reason);
        const isDone = await whileClaimed(family, task, async (refusal) => {
          // The task is offered to others, so it would be refused only after its data was written.
          if (refusal && !mayEndForOthers && !isAdministrator()) {
            notifyFailure(refusal);
            return false;
          }
          const saved = await save(entries.data);
          if (!saved.ok) {
            setProblem(saved.reason);
            return false;
          }
          onEntries(false);
          wasSent.current = true;
          return send();
        });
        if (isDone) props.onDone();
      }),
    );

  const fieldsProps = {
    ...initialFormData(variables, payload, load.data?.shared),
    ref: fields,
    onChange: () => {
      setProblem("");
      hasLaterEntries.current = true;
      onEntries(true);
    },
  };
  const message = problem || definition.problem;
  return (
    <Frame>
      <div className="outcomes">
        {isKnown &&
          endings.map((ending, position) => (
            <BusyButton
              key={ending.id}
              {...(position === 0 && { variant: "contained", color: "primary" })}
              busy={busy.has(ending.id)}
              disabled={isDisabled}
              onClick={(event) => isSecondClick(event) || end(ending)}
            >
              {ending.label}
            </BusyButton>
          ))}
        {/* What was captured goes with the completion. */}
        {isKnown && endings.length > 0 && !isCaptureTask(variables) && (
          <BusyButton busy={busy.has(savingKey)} disabled={isDisabled} onClick={saveForLater}>
            Save
          </BusyButton>
        )}
        {isKnown && isWithheld && <Typography sx={{ color: "soft" }}>{assignedTo(task)}</Typography>}
        {isKnown && form && isCaptureTask(variables) && (
          <Typography sx={{ color: "soft" }}>
            The task's form is below the document. Correct its values there, too.
          </Typography>
        )}
        {message && (
          <Typography role="alert" sx={{ color: "failed" }}>
            {message}
          </Typography>
        )}
      </div>
      <div className="fields">
        {task.description && (
          <Typography sx={{ mb: 3, textAlign: "left", unicodeBidi: "plaintext", whiteSpace: "pre-wrap" }}>
            {task.description}
          </Typography>
        )}
        <LoadStatus load={load} name="outcomes" skeleton />
        {isCaptureTask(variables) && (
          <div className="capture" inert={isBusy}>
            <EmbeddedPanel
              id="captureValidation"
              props={{
                variables,
                onChange(result, hasChanges) {
                  if (warningOf(result) !== warningOf(capture.current)) setProblem("");
                  capture.current = result;
                  if (hasChanges) onEntries(true);
                },
              }}
            />
          </div>
        )}
        <fieldset key={payload} className={form ? "" : "variables"} aria-label="Task data" ref={data}>
          {isKnown &&
            (form ? (
              <RenderedForm form={form} onReady={setFormReady} {...fieldsProps} />
            ) : (
              <VariableFields {...fieldsProps} />
            ))}
        </fieldset>
        {config.communication && (
          <div className="editor">
            <EditorFrame url={documentEditorUrl(config.communication)} />
          </div>
        )}
      </div>
    </Frame>
  );
}
