/*
 * Renders the dialog for a new or edited column and keeps its unsaved content in React state. Each
 * change replaces the form, and the next render derives the messages and the state of "Submit"
 * from it through the functions of `column-form.ts`. The chips field holds no state: its text and
 * list live in the dialog, so that submitting can still take in text that was typed but not added.
 * The caller learns the outcome through `onClose`, which gets no argument when the dialog is
 * dismissed.
 */
import { useState } from "react";
import { classNames } from "#base/class-names";
import { Dialog, FieldError, FormField, IconButton, Select, TextInput } from "#modelers/kit";
import type { ColumnData } from "../model/columns.ts";
import {
  addAllowedValue,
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
  // The initial form is built on the first render only. Other `data` passed to a mounted dialog
  // changes the checks but not the fields.
  const [form, setForm] = useState(() => initialForm(data));
  // The only field that can be wrong before anything is typed.
  const [isNameTouched, setNameTouched] = useState(Boolean(data.column?.variableId));
  /** An allowed value that isn't in the list yet. */
  const [typedValue, setTypedValue] = useState("");
  // Found anew in each render. "Submit" depends on these, not on `nameErrors`, so a new column
  // can't be submitted with an empty name although no message shows yet.
  const errors = findErrors(form, data);
  const nameErrors = isNameTouched ? errors.variableName : [];
  // Builds on the form of the current render, so a second call within the same event would drop
  // the fields of the first.
  const edit = (fields: Partial<ColumnForm>) => setForm({ ...form, ...fields });
  // Returns the new form because `form` keeps its old value until the next render. Blank or
  // duplicate text leaves the list as it is, but the input is emptied all the same.
  const addTypedValue = () => {
    const completed = addAllowedValue(form, typedValue);
    setForm(completed);
    setTypedValue("");
    return completed;
  };
  const submit = () => {
    // Text left in the input counts as well: with one value in the list and a new one typed, the
    // result has two.
    const completed = addTypedValue();
    // "Submit" was enabled by the listed values alone, so the one just added needs its own check.
    // If it is rejected, the dialog stays open and shows it as an invalid chip.
    if (rejectedValues(completed).length === 0) onClose(formResult(completed));
  };
  return (
    <Dialog
      title={`${data.column ? "Edit" : "New"} ${data.columnType} column`}
      size="small"
      className="edit-header"
      action="Submit"
      closeLabel="Close"
      isActionDisabled={Object.values(errors).some((messages) => messages.length > 0)}
      onAction={submit}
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
          // Messages appear from the first keystroke, or when the field is left without typing.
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
                typed={typedValue}
                onType={setTypedValue}
                onAdd={addTypedValue}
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
  /**
   * May hold duplicates, because the entries of an edited column are taken over as they are.
   */
  readonly values: readonly string[];
  /**
   * The part of `values` that doesn't fit the chosen type; their chips are marked.
   */
  readonly rejected: readonly string[];
  readonly typed: string;
  onType(text: string): void;
  /**
   * Carries no text, since the parent already has it from `onType`.
   */
  onAdd(): void;
  onChange(values: string[]): void;
}

/** A field that adds its text to a list of chips. */
function MultiSelectComponent({ id, values, rejected, typed, onType, onAdd, onChange }: MultiSelectProps) {
  // Equal values share one chip, which also keeps the React keys unique. Clearing it removes each
  // copy: ["a", "b", "a"] shows two chips, and clearing "a" leaves ["b"].
  return (
    <div className="qv-multi-select">
      <input
        id={id}
        className="form-control"
        placeholder="Enter allowed values"
        autoComplete="off"
        aria-invalid={rejected.length > 0}
        value={typed}
        onChange={({ target }) => onType(target.value)}
        onKeyDown={({ key }) => key === "Enter" && onAdd()}
      />
      <IconButton label="Add allowed values" icon="add" onClick={onAdd} />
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
