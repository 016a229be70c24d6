/** The dialogs that shape a document type. */
import { Button } from "@mui/material";
import { TrashIcon } from "@phosphor-icons/react";
import { type JsonRecord, readText } from "#base/json";
import { type Result, success } from "#base/result";
import { loadFieldTypes } from "#perspectives/services/clients/capture";
import { appContext } from "#shell/context";
import {
  Choice,
  type Ending,
  FormDialog,
  LoadStatus,
  type RunningDialog,
  StackedRow,
  TextInput,
  useForm,
  useLoad,
} from "#shell/widgets";
import {
  changeDefinition,
  type DefinedValues,
  type Definitions,
  defaultColumn,
  defaultField,
  defaultTableName,
  freeName,
  nameTable,
  removeTable,
  tableNameOf,
  takenNames,
  valueTypeOf,
} from "./definitions.ts";
import type { ValidationSession } from "./validation-session.ts";

const fieldTypesByTenant = new Map<string, JsonRecord[]>();

/** Read once, since each type takes a request. */
export async function knownFieldTypes(): Promise<Result<JsonRecord[]>> {
  const { tenantId } = appContext();
  const known = fieldTypesByTenant.get(tenantId);
  const types = known ? success(known) : await loadFieldTypes();
  if (types.ok) fieldTypesByTenant.set(tenantId, types.data);
  return types;
}

interface TableDialogProps {
  session: ValidationSession;
  record: DefinedValues;
  onClose(): void;
}

interface DefinitionDialogProps extends TableDialogProps {
  list: keyof Definitions;
  /** Negative for a new one. */
  index: number;
}

export function DefinitionDialog({ session, record, list, index, onClose }: DefinitionDialogProps) {
  const isColumn = list === "arrayFields";
  const noun = isColumn ? "column" : "field";
  const existing = record[list][index];
  const newName = freeName(`new_${noun}`, record);
  const { name, labelText, indexFieldId } = existing ?? {
    ...(isColumn ? defaultColumn("", newName) : defaultField(newName)),
    labelText: "",
  };
  const form = useForm(
    { name, labelText: labelText === name ? "" : labelText, indexFieldId },
    {
      name: nameField(record, existing?.name),
      labelText: { label: "Label" },
      indexFieldId: { label: "Type" },
    },
  );
  const types = useLoad("fieldTypes", knownFieldTypes);
  const choices = (types.data ?? [])
    .map(({ id, name }) => ({ val: readText(id), label: readText(name) }))
    .filter(({ val }) => !val.startsWith("Table_") && /Column_/.test(val) === isColumn);
  if (!choices.some(({ val }) => val === indexFieldId))
    choices.unshift({ val: indexFieldId, label: indexFieldId });

  async function save(values: typeof form.values, dialog: RunningDialog): Promise<Ending> {
    const name = values.name.trim();
    const labelText = values.labelText.trim() || name;
    const changes = { ...values, name, labelText, indexFieldType: valueTypeOf(values.indexFieldId) };
    await session.define((before) => changeDefinition(before, list, index, changes));
    return dialog.close();
  }
  return (
    <FormDialog
      draggable
      width="small"
      form={form}
      {...titles(noun, existing !== undefined)}
      onSave={save}
      onClose={onClose}
    >
      <StackedRow form={form} name="name">
        {(field) => <TextInput {...field} code autoFocus />}
      </StackedRow>
      <StackedRow form={form} name="labelText" help="The name, if left empty.">
        {(field) => <TextInput {...field} />}
      </StackedRow>
      <StackedRow form={form} name="indexFieldId">
        {(field) => <Choice {...field} choices={choices} />}
      </StackedRow>
      <LoadStatus load={types} name="field types" />
      {existing && (
        <RemoveButton
          noun={noun}
          onClick={() => session.define((before) => changeDefinition(before, list, index)).then(onClose)}
        />
      )}
    </FormDialog>
  );
}

export function TableDialog({ session, record, onClose }: TableDialogProps) {
  const existing = tableNameOf(record);
  const form = useForm({ name: existing || defaultTableName }, { name: nameField(record, existing) });
  const save = async ({ name }: typeof form.values, dialog: RunningDialog) => {
    await session.define((before) => nameTable(before, name.trim()));
    return dialog.close();
  };
  return (
    <FormDialog
      draggable
      width="small"
      form={form}
      {...titles("table", existing !== "")}
      onSave={save}
      onClose={onClose}
    >
      <StackedRow form={form} name="name">
        {(field) => <TextInput {...field} code autoFocus />}
      </StackedRow>
      {existing && <RemoveButton noun="table" onClick={() => session.define(removeTable).then(onClose)} />}
    </FormDialog>
  );
}

const titles = (noun: string, exists: boolean) =>
  exists ? { title: `Edit ${noun}`, verb: "Apply" } : { title: `Add ${noun}`, verb: "Add" };

/** Values are found by name, so fields, columns and the table can't share one. */
function nameField(record: DefinedValues, ownName?: string) {
  const taken = takenNames(record);
  function check(text: string): string | undefined {
    const name = text.trim();
    if (name === "") return "Enter a name.";
    return name !== ownName && taken.includes(name) ? "This name is in use." : undefined;
  }
  return { label: "Name", required: true, check };
}

const RemoveButton = ({ noun, onClick }: { noun: string; onClick(): void }) => (
  <Button color="error" startIcon={<TrashIcon size={16} />} sx={{ justifySelf: "start" }} onClick={onClick}>
    Remove the {noun} and its values
  </Button>
);
