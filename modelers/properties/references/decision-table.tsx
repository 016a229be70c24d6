import { useEffect, useRef, useState } from "react";
import { type JsonRecord, readRecord, readText } from "#base/json";
import { messageOf } from "#base/result";
import { type DecisionTableAccess, type PropertyEntry, useModeler } from "#modelers/frame";
import { Dialog, ErrorBanner, FieldColumns, TextInput } from "#modelers/kit";

interface Props {
  readonly access: DecisionTableAccess;
  readonly entry: PropertyEntry;
}

export const toTableReference = ({ id, name, key }: JsonRecord): JsonRecord => ({ id, name, key });

/** The picker's buttons that lead to the decision table editor. */
export function DecisionTableActions({
  selection,
  ...props
}: Props & { readonly selection: JsonRecord | null }) {
  const modeler = useModeler();
  const openTable = useOpenTable(props);
  const openSelection = () => {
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
  const [table, setTable] = useState({ name: "", key: "", description: "" });
  const [isLoading, setLoading] = useState(false);
  const [errorMessage, setErrorMessage] = useState<string>();
  const isOpen = useRef(true);
  useEffect(() => {
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);

  const create = async () => {
    setLoading(true);
    setErrorMessage(undefined);
    try {
      const created = readRecord(await props.access.create(table));
      if (isOpen.current) await openTable(toTableReference(created));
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
    </Dialog>
  );
}

/** Writes the reference, saves the model and then leaves for the table. The reference stays if saving fails. */
function useOpenTable({ access, entry }: Props): (reference: JsonRecord) => Promise<void> {
  const modeler = useModeler();
  const { editor, shape } = entry;
  return async (reference) => {
    if (editor.signal.aborted) return;
    entry.write(reference);
    const { revision } = editor.diagram;
    try {
      await access.saveModel(editor.toJson());
    } catch (error) {
      modeler.showProblem(`The model couldn't be saved. ${messageOf(error)}`);
      return;
    }
    modeler.pendingEdits.commit();
    // Edits made in the meantime aren't saved, and leaving would lose them.
    if (editor.signal.aborted || editor.diagram.revision !== revision) return;
    editor.events.raise("editorSaved", {});
    access.open(readText(reference.id), shape.resourceId);
  };
}
