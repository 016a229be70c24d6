import { useState } from "react";
import { classNames } from "#base/class-names";
import { Dialog, FieldError, FormField, IconButton, Select, TextInput } from "#modelers/kit";
import type { ColumnData } from "../model/columns.ts";
import { readTypedValue } from "../model/value-rules.ts";
import {
  type ColumnDialogData,
  type ColumnForm,
  findErrors,
  formResult,
  hasAllowedValues,
  initialForm,
  rejectedValues,
  variableTypes,
} from "./column-form.ts";

/** Adds or edits an input or an output. It changes nothing itself: `onClose` gets the result of "Submit". */
export function EditHeaderComponent({
  onClose,
  ...data
}: ColumnDialogData & { onClose(result?: ColumnData): void }) {
  const [form, setForm] = useState(() => initialForm(data));
  // The only field that can be wrong before anything is typed.
  const [isNameTouched, setNameTouched] = useState(Boolean(data.column?.variableId));
  const errors = findErrors(form, data);
  const nameErrors = isNameTouched ? errors.variableName : [];
  const edit = (fields: Partial<ColumnForm>) => setForm({ ...form, ...fields });
  return (
    <Dialog
      title={`${data.column ? "Edit" : "New"} ${data.columnType} column`}
      size="small"
      className="edit-header"
      action="Submit"
      closeLabel="Close"
      isActionDisabled={Object.values(errors).some((messages) => messages.length > 0)}
      onAction={() => onClose(formResult(form))}
      onClose={() => onClose()}
    >
      <TextInput
        id="columnLabel"
        label="Column label"
        placeholder="Enter column label"
        value={form.columnLabel}
        isInvalid={errors.columnLabel.length > 0}
        onChange={(columnLabel) => edit({ columnLabel })}
      />
      <Messages texts={errors.columnLabel} />
      <TextInput
        id="variableName"
        label="Variable name"
        placeholder="Enter variable name"
        isRequired
        value={form.variableName}
        isInvalid={nameErrors.length > 0}
        onChange={(variableName) => {
          setNameTouched(true);
          edit({ variableName });
        }}
        onBlur={() => setNameTouched(true)}
      />
      <Messages texts={nameErrors} />
      <FormField id="variableType" label="Variable type" isRequired>
        {(id) => (
          <Select
            id={id}
            value={form.variableType}
            options={variableTypes(data.columnType).map((type) => ({ value: type, label: type }))}
            onChange={(variableType) => edit({ variableType })}
          />
        )}
      </FormField>
      <Messages texts={[]} />
      {hasAllowedValues(form.variableType) && (
        <>
          <FormField id="allowedValues" label="Allowed values (optional)">
            {(id) => (
              <MultiSelectComponent
                id={id}
                values={[...form.allowedValues]}
                rejected={rejectedValues(form)}
                read={(text) => readTypedValue(form.variableType, text)}
                onChange={(allowedValues) => edit({ allowedValues })}
              />
            )}
          </FormField>
          <Messages texts={errors.allowedValues} />
        </>
      )}
    </Dialog>
  );
}

/** Keeps the room of one message, so that the buttons don't move when a field is left. */
const Messages = ({ texts }: { readonly texts: readonly string[] }) => (
  <div className="field-messages">
    {texts.map((text) => (
      <FieldError key={text}>{text}</FieldError>
    ))}
  </div>
);

interface MultiSelectProps {
  readonly id: string;
  readonly values: readonly string[];
  readonly rejected: readonly string[];
  /** The value that a typed text stands for. */
  read(text: string): string;
  onChange(values: string[]): void;
}

/** A field that adds its text to a list of chips. */
function MultiSelectComponent({ id, values, rejected, read, onChange }: MultiSelectProps) {
  const [text, setText] = useState("");
  const add = () => {
    if (text.trim() === "") return;
    const value = read(text);
    if (!values.includes(value)) onChange([...values, value]);
    setText("");
  };
  return (
    <div className="qv-multi-select">
      <input
        id={id}
        className="form-control"
        placeholder="Enter allowed values"
        autoComplete="off"
        aria-invalid={rejected.length > 0}
        value={text}
        onChange={({ target }) => setText(target.value)}
        onKeyDown={({ key }) => key === "Enter" && add()}
      />
      <IconButton label="Add allowed values" icon="add" onClick={add} />
      <ul>
        {[...new Set(values)].map((value) => (
          <li key={value} className={classNames("chip", rejected.includes(value) && "invalid")}>
            <span title={value}>{value}</span>
            <IconButton
              label="Clear"
              icon="close"
              onClick={() => onChange(values.filter((other) => other !== value))}
            />
          </li>
        ))}
      </ul>
    </div>
  );
}
