import { readText } from "#base/json";
import { type FormProps, type PropertyPopup, popupEditor } from "#modelers/frame";
import { FieldColumns, FormField, type Option, RadioGroup, Select, TextInput } from "#modelers/kit";
import type { RowProps } from "../lists/row-fields.tsx";
import {
  type DueDateDraft,
  dueDateOptionChanged,
  readDueDate,
  units,
  writeDueDate,
} from "./due-date-value.ts";
import { earlierFields } from "./earlier-fields.ts";

const taskDueDateOptions = [
  { value: "none", label: "No due date" },
  { value: "expression", label: "Expression" },
  { value: "static", label: "Fixed time after the start" },
  { value: "field", label: "Based on a field" },
] as const;

const calculationTypes = [
  { value: "add", label: "Add" },
  { value: "subtract", label: "Subtract" },
];

/** When a user task or a process is due. */
export const dueDatePopup: PropertyPopup = {
  type: "duedate",
  ...popupEditor<DueDateDraft>({
    className: "due-date-popup",
    read: readDueDate,
    write: (draft, { value }) => ({ value: writeDueDate(draft, value) }),
    Form: DueDateForm,
  }),
};

function DueDateForm({ draft, entry, onChange }: FormProps<DueDateDraft>) {
  const { selectedDueDateOption: option, members } = draft;
  const row: RowProps = { row: members, onChange: (next) => onChange({ ...draft, members: next }) };
  return (
    <>
      <RadioGroup
        label="Kind"
        value={option}
        options={taskDueDateOptions}
        onChange={(next) => onChange(dueDateOptionChanged(next))}
      />
      {option === "expression" && (
        <>
          <TextInput
            label="Due date expression"
            isCode
            value={draft.duedateExpression}
            onChange={(duedateExpression) => onChange({ ...draft, duedateExpression })}
          />
          <p className="field-note">
            A date such as 2030-12-31T17:00:00Z, a duration such as P2D or PT4H, or an expression that gives
            either, such as {"$"}
            {"{deadline}"}.
          </p>
        </>
      )}
      {option === "field" && <FieldReference {...row} fields={earlierFields(entry.shape)} />}
      {(option === "static" || option === "field") && <TimeSpan {...row} />}
    </>
  );
}

function FieldReference({ row, fields, onChange }: RowProps & { readonly fields: readonly Option[] }) {
  const name = readText(row.taskDueDateField);
  const calculationType = readText(row.taskDueDateCalculationType);
  const setField = (taskDueDateField: string) =>
    onChange({ ...row, taskDueDateField, taskDueDateCalculationType: calculationType || "add" });
  return (
    <>
      <FieldColumns>
        <FormField label="Field of an earlier step">
          {(id) => (
            <Select
              id={id}
              value={fields.some(({ value }) => value === name) ? name : ""}
              options={fields}
              isDisabled={fields.length === 0}
              onChange={setField}
            />
          )}
        </FormField>
        <TextInput label="Variable with the date" isCode value={name} onChange={setField} />
      </FieldColumns>
      <RadioGroup
        label="Calculation"
        value={calculationType}
        options={calculationTypes}
        onChange={(taskDueDateCalculationType) => onChange({ ...row, taskDueDateCalculationType })}
      />
    </>
  );
}

/** One whole number for each unit. An empty field removes its member. */
const TimeSpan = ({ row, onChange }: RowProps) => (
  <FieldColumns count={units.length}>
    {units.map((unit) => (
      <TextInput
        key={unit}
        label={unit.charAt(0).toUpperCase() + unit.slice(1)}
        placeholder="0"
        value={readText(row[unit])}
        onChange={(text) => {
          const { [unit]: _, ...others } = row;
          if (text === "") onChange(others);
          else if (/^\d{1,5}$/.test(text)) onChange({ ...row, [unit]: Number(text) });
        }}
      />
    ))}
  </FieldColumns>
);
