/*
 * Offers two ways from the picker to the decision table editor: creating a table in a dialog, or
 * opening the selected one. Both end in the same function, which writes the reference into the
 * property, saves the model and only then opens the table. The create dialog first sends its
 * fields to the host and needs an id in the answer before it goes on to that function. Since these
 * steps wait for answers, the dialog's mount flag and the editor's abort signal are checked
 * between them.
 */
import { useEffect, useRef, useState } from "react";
import { type JsonRecord, readRecord, readText } from "#base/json";
import { messageOf } from "#base/result";
import {
  type DecisionTableAccess,
  type NewDecisionTable,
  type PropertyEntry,
  useModeler,
} from "#modelers/frame";
import { Dialog, ErrorBanner, FieldColumns, FormField, Select, TextInput } from "#modelers/kit";

interface Props {
  readonly access: DecisionTableAccess;
  readonly entry: PropertyEntry;
}

/**
 * Applied to a newly created table and to the picker's list entries, so both are stored with the
 * same three members.
 */
export const toTableReference = ({ id, name, key }: JsonRecord): JsonRecord => ({ id, name, key });

/** The picker's buttons that lead to the decision table editor. */
export function DecisionTableActions({
  selection,
  ...props
}: Props & { readonly selection: JsonRecord | null }) {
  const modeler = useModeler();
  const openTable = useOpenTable(props);
  const openSelection = () => {
    // The picker closes before the save starts, so a failed save shows up through `showProblem`
    // and not in this dialog.
    modeler.closeDialog();
    if (selection) void openTable(selection);
  };
  return (
    <FieldColumns>
      <button
        type="button"
        className="btn btn-secondary"
        onClick={() => modeler.openDialog(<NewTableDialog {...props} />)}
      >
        New decision table
      </button>
      <button type="button" className="btn btn-secondary" disabled={!selection} onClick={openSelection}>
        Save and open
      </button>
    </FieldColumns>
  );
}

function NewTableDialog(props: Props) {
  const modeler = useModeler();
  const openTable = useOpenTable(props);
  const [table, setTable] = useState({ name: "", key: "", description: "", stencilSet: "" });
  const { stencilSets = [] } = props.access;
  const [isLoading, setLoading] = useState(false);
  const [errorMessage, setErrorMessage] = useState<string>();
  // A ref, because `create` reads it after its awaits, when a state value would still be the one
  // from the render that started it.
  const isOpen = useRef(true);
  useEffect(() => {
    // Set again on each run, because React's strict mode runs the cleanup and then the effect once
    // more on the same component.
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);

  const create = async () => {
    setLoading(true);
    setErrorMessage(undefined);
    try {
      const { stencilSet, ...texts } = table;
      // Without a chosen set the member is left out of the request. The other texts are sent even
      // if empty, as in `{ name: "Rates", key: "rates", description: "" }`.
      const request = stencilSet ? table : texts;
      const created = readRecord(await props.access.create(request));
      // Thrown before `openTable`, so a reference without an id is never written. The message
      // lands in the same banner as a refused request.
      if (!readText(created.id))
        throw new Error("The answer doesn't name the new table. Look for it in the list.");
      // If the dialog was closed while the request ran, the table exists but the shape doesn't
      // refer to it.
      if (isOpen.current) await openTable(toTableReference(created), request);
      // Checked again after the save, because `closeDialog` doesn't say which dialog it means. A
      // failed save also gets here, since `openTable` reports it and returns normally.
      if (isOpen.current) modeler.closeDialog();
    } catch (error) {
      setErrorMessage(messageOf(error));
      setLoading(false);
    }
  };
  const input = (member: keyof typeof table) => ({
    value: table[member],
    onChange: (text: string) => setTable({ ...table, [member]: text }),
  });
  return (
    <Dialog
      title="Create a decision table"
      size="small"
      action={isLoading ? "Creating…" : "Create"}
      isActionDisabled={isLoading || table.name === "" || table.key === ""}
      isDirty={() => Object.values(table).some(Boolean)}
      onAction={create}
      onClose={() => modeler.closeDialog()}
    >
      {errorMessage && <ErrorBanner text={errorMessage} />}
      <TextInput {...input("name")} label="Name" isRequired />
      <TextInput {...input("key")} label="Key" isRequired />
      <TextInput {...input("description")} label="Description" lines={3} />
      {stencilSets.length > 0 && (
        <FormField label="Stencil set">
          {(id) => (
            <Select
              {...input("stencilSet")}
              id={id}
              options={[
                { value: "", label: "Default" },
                ...stencilSets.map((set) => ({ value: set.id, label: set.name })),
              ]}
            />
          )}
        </FormField>
      )}
      <p className="field-note">This also saves the model as it is now.</p>
    </Dialog>
  );
}

/** Writes the reference, saves the model and then leaves for the table. The reference stays if saving fails. */
function useOpenTable({ access, entry }: Props) {
  const modeler = useModeler();
  const { editor, shape } = entry;
  return async (reference: JsonRecord, created?: NewDecisionTable): Promise<void> => {
    if (editor.signal.aborted) return;
    entry.write(reference);
    // Read after the write, so the reference itself doesn't count as an edit made during the save.
    const { revision } = editor.diagram;
    try {
      await access.saveModel(editor.getJSON(), created);
    } catch (error) {
      modeler.showProblem(`The model couldn't be saved. ${messageOf(error)}`);
      return;
    }
    // Comes before the revision check, so if this commits an edit that changes the revision, the
    // editor stays open.
    modeler.pendingEdits.commit();
    // Edits made in the meantime aren't saved, and leaving would lose them.
    if (editor.signal.aborted || editor.diagram.revision !== revision) return;
    editor.handleEvents({ type: "editorSaved" });
    access.open(readText(reference.id), shape.resourceId);
  };
}
