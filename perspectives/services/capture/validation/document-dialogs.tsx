/** The dialogs of the validation's toolbar. */
import { Alert } from "@mui/material";
import { useState } from "react";
import { readList, readRecord, readText } from "#base/json";
import { failure, mapResult, type Result, success } from "#base/result";
import {
  captureErrorText,
  listDocTypes,
  resendExtraction,
  saveDocumentTypes,
} from "#perspectives/services/clients/capture";
import { appContext, notify, updateAppContext } from "#shell/context";
import {
  CheckInput,
  ConfirmationDialog,
  DialogFrame,
  type Ending,
  FieldGrid,
  FormDialog,
  LoadedChoice,
  LoadStatus,
  type RunningDialog,
  StackedField,
  StackedRow,
  TextInput,
  useForm,
  useLoad,
} from "#shell/widgets";
import { UploadDialog } from "../upload/capture-upload-form.tsx";
import {
  documentTypeOf,
  findProblems,
  learningRequest,
  readDocument,
  type ValidationRecord,
} from "./extraction.ts";
import type { ValidationSession } from "./validation-session.ts";

/**
 * Shared by the dialogs below. The session holds the open document, which a dialog reads from its
 * state and replaces or marks through its methods.
 */
interface DialogProps {
  session: ValidationSession;
  onClose(): void;
}

/** With the columns of tables. */
const fieldNames = (fields: unknown): string[] =>
  readList(fields)
    .map(readRecord)
    .flatMap((field) => [readText(field.name), ...fieldNames(field.fields)]);

/**
 * Loads the document types as choices whose value and label are both the name. `fields` lists the
 * names of a type's fields and columns in one flat list; the upload dialog doesn't need it, but
 * SaveTypeDialog compares it with the open document's fields.
 */
const useTypeNames = () =>
  useLoad("docTypes", async (signal) =>
    mapResult(await listDocTypes({ signal }), (types) =>
      types.map(({ name, fields }) => ({
        val: readText(name),
        label: readText(name),
        fields: fieldNames(fields),
      })),
    ),
  );

interface NewFileDialogProps extends DialogProps {
  /**
   * When set, the dialog offers no type, and readDocument drops the values it gets and starts with
   * a single default text field.
   */
  isNewDocument: boolean;
  /** Takes JPEG images only. */
  isJpegOnly?: boolean;
}

export function NewFileDialog({ session, isNewDocument, isJpegOnly, onClose }: NewFileDialogProps) {
  const [documentType, setDocumentType] = useState("");
  const types = useTypeNames();
  return (
    <UploadDialog
      title="Upload a document"
      isJpegOnly={isJpegOnly}
      onClose={onClose}
      onUploaded={async (files, context) => {
        // The session only gets a record that was read successfully. A failed conversion or
        // extraction goes back to the upload dialog as it is, and the open document stays. The
        // type list is an exception: without it the read still succeeds, with all fields as text.
        const record = await readDocument(files, { isNewDocument, documentType }, context);
        return record.ok ? session.open(record.data) : record;
      }}
    >
      {session.state.hasChanges && (
        <Alert severity="warning">It replaces the open document, whose changes haven't been sent.</Alert>
      )}
      {!isNewDocument && (
        <StackedField label="Document type">
          {(field) => (
            <LoadedChoice
              {...field}
              load={types}
              placeholder="Classify automatically"
              value={documentType}
              onChange={setDocumentType}
            />
          )}
        </StackedField>
      )}
    </UploadDialog>
  );
}

export function EventsDialog({ onClose }: Pick<DialogProps, "onClose">) {
  // A draft of the setting, taken when the dialog opens. The boxes change only this copy, so
  // closing without Apply leaves the events as they were.
  const [events, setEvents] = useState(appContext().config.capture.widget_events);
  function run(): void {
    // Reads the context again rather than when the dialog opened, so that settings changed in the
    // meantime survive. The spreads keep everything in `config` and `capture` beside
    // `widget_events`.
    const { config } = appContext();
    updateAppContext({ config: { ...config, capture: { ...config.capture, widget_events: events } } });
    onClose();
  }
  return (
    <DialogFrame open draggable title="Choose widget events" onClose={onClose} main={{ label: "Apply", run }}>
      <p>
        An event that is off isn't recorded in the API Drawer, and the values beside the page don't follow it.
      </p>
      <FieldGrid columns={2} sx={{ gap: 0 }}>
        {events.map(({ name, enabled }, index) => (
          <CheckInput
            key={name}
            label={name}
            value={enabled}
            onChange={(isOn) => setEvents(events.with(index, { name, enabled: isOn }))}
          />
        ))}
      </FieldGrid>
    </DialogFrame>
  );
}

/** Hands the corrected values to the service, which learns from them. */
export async function sendCorrections(
  session: ValidationSession,
  record: ValidationRecord | undefined,
): Promise<Result<unknown>> {
  // There is no request without an open document or without an extraction id, and both end in the
  // same failure before anything is sent.
  const request = record && learningRequest(record);
  if (!request) return failure("The document has no extraction id, so its values can't be sent.");
  const result = await resendExtraction(request, { isAction: true });
  if (!result.ok) return failure(captureErrorText(result));
  // Runs only after the service has accepted the request, and names the record that was sent,
  // since the session may hold a newer one after the wait.
  session.markSent(record);
  notify("success", `Sent the values to the document type ${record.documentTypeName}.`);
  return result;
}

interface InvalidValuesDialogProps extends Pick<DialogProps, "onClose"> {
  /**
   * Sentences such as "Total, row 2: ...", as problemsOf builds them. Each is also the key of its
   * list item.
   */
  problems: readonly string[];
  /** Answers whether it has succeeded. */
  onSend(): Promise<boolean>;
}

/** Asks before the service learns from values that it finds invalid. */
export function InvalidValuesDialog({ problems, onSend, onClose }: InvalidValuesDialogProps) {
  return (
    <ConfirmationDialog
      dialogOpen
      title="Send invalid values"
      buttonCaption="Send"
      callbackFunction={(done) => onSend().then(done)}
      onDialogClose={onClose}
    >
      <p>The service learns from what you send. These values aren't valid:</p>
      <ul>
        {problems.map((problem) => (
          <li key={problem}>{problem}</li>
        ))}
      </ul>
    </ConfirmationDialog>
  );
}

/**
 * Unlike InvalidValuesDialog, it doesn't ask: one problem is enough to send nothing, and the
 * problems become the reason of the failure. A check that couldn't run stops it too. Without a
 * document the empty list of problems passes, and sendCorrections then gives the failure.
 */
async function sendValidValues(session: ValidationSession): Promise<Result<unknown>> {
  const { record } = session.state;
  const problems = record ? await findProblems(record) : success([]);
  if (!problems.ok) return problems;
  return problems.data.length > 0 ? failure(problems.data.join(" ")) : sendCorrections(session, record);
}

/** Text fields that only stand in for a type's own must not replace them. */
function checkTypeName(name: string, { isTypeUnread, documentTypeName }: ValidationRecord) {
  if (name === "") return "Enter a name.";
  // If the type "Receipt" couldn't be read, "Receipt" is refused but "Receipt 2" is accepted. The
  // name must come in trimmed, or "Receipt " would slip past the comparison.
  return isTypeUnread && name === documentTypeName
    ? `The fields of ${name} couldn't be read, and saving would make them all text. Upload the document again, or enter another name.`
    : undefined;
}

/** Stores the document type, with the open document as its example. */
export function SaveTypeDialog({ session, record, onClose }: DialogProps & { record: ValidationRecord }) {
  const form = useForm(
    { name: record.documentTypeName },
    { name: { label: "Name", required: true, check: (text) => checkTypeName(text.trim(), record) } },
  );
  const [problem, setProblem] = useState("");
  const name = form.values.name.trim();
  const types = useTypeNames();
  // Stays undefined until the list has loaded, so the warning about replacing a type can appear
  // later than the form.
  const replaced = types.data?.find(({ val }) => val === name);
  // Includes the tables that aren't shown, since documentTypeOf adds them back. If the stored type
  // has total, date and tax, and the document defines total and date, `lost` is tax. A renamed
  // field counts as lost under its old name.
  const kept = new Set(fieldNames(documentTypeOf(record, name).fields));
  // Others may have added some since the document was read.
  const lost = replaced?.fields.filter((field) => !kept.has(field)) ?? [];
  // Stores the type first, then sends the values, which are learned under that type's name. The
  // form's own values are ignored because `name` is already trimmed.
  async function save(_: typeof form.values, dialog: RunningDialog): Promise<Ending> {
    const definition = documentTypeOf(record, name);
    const saved = await saveDocumentTypes(definition, { isAction: true });
    // When markTypeStored answers false, the dialog closes without sending values. Otherwise
    // sendValidValues takes its record from the session's state, so this call has to come before
    // it.
    if (saved.ok && !session.markTypeStored(name, record)) return dialog.close();
    const result = saved.ok ? await sendValidValues(session) : saved;
    if (result.ok) return dialog.close();
    // Tells a half success from a failure: the first sentence appears only if the type was stored
    // and the values weren't sent. The dialog stays open then, and another Save stores the type
    // again before it tries the values.
    const told = `${saved.ok ? "The type is saved, but not the values. " : ""}${result.reason}`;
    return dialog.stay(() => setProblem(told));
  }
  return (
    <FormDialog
      draggable
      width="small"
      form={form}
      title="Save document type"
      verb="Save"
      onSave={save}
      onClose={onClose}
    >
      <StackedRow form={form} name="name" help="The service also learns where this document's values are.">
        {(field) => <TextInput {...field} autoFocus />}
      </StackedRow>
      <LoadStatus load={types} name="document types" />
      {replaced && !checkTypeName(name, record) && (
        <Alert severity="warning">
          This replaces the type {name}. All its fields become optional.
          {lost.length > 0 && ` It loses ${lost.join(", ")}.`}
        </Alert>
      )}
      {problem && <Alert severity="error">{problem}</Alert>}
    </FormDialog>
  );
}
