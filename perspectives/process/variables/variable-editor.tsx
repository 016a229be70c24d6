/*
 * Lets the user change the type and value of one variable in a dialog. `editVariable` makes the
 * editable copy, each input replaces it through `changeType` or `changeValue`, and
 * `finishVariable` turns it back into a plain variable when it is saved. The copy's `valid` and
 * `changed` flags decide whether Save is enabled and whether the note shows an error.
 */
import { FormHelperText, styled } from "@mui/material";
import { useId, useState } from "react";
import { dayOf, isoTime, isWholeDay } from "#base/date";
import { textOrJson } from "#base/json";
import { numberProblem } from "#base/number";
import type { WorkflowVariable } from "#content/variables";
import {
  Choice,
  DateField,
  DialogFrame,
  dataTypeOf,
  type Ending,
  NumberInput,
  type RunningDialog,
  SwitchInput,
  TextInput,
  typesOfService,
} from "#shell/widgets";
import {
  changeType,
  changeValue,
  type EditedVariable,
  editVariable,
  finishVariable,
} from "./edited-variable.ts";

/**
 * The children fill the two columns row by row: first both labels, then both inputs. Their order
 * in the markup therefore matters, and only the note names its column.
 */
const Fields = styled("div")(({ theme }) => ({
  display: "grid",
  gridTemplateColumns: "110px minmax(0, 1fr)",
  gap: "2px 8px",
  alignItems: "start",
  "& label, & .label": { ...theme.typography.caption, color: theme.vars.palette.soft },
  "& .note": { gridColumn: 2 },
}));

const types = typesOfService("workflow").map((type) => ({ val: type, label: type }));

interface VariableEditorProps {
  variable: WorkflowVariable;
  onSave(variable: WorkflowVariable, dialog: RunningDialog): Promise<Ending>;
  onClose(): void;
}

/** Changes type and value of one variable. */
export function VariableEditor({ variable, onSave, onClose }: VariableEditorProps) {
  // Kept for the life of the dialog, so a later `variable` prop doesn't overwrite what was typed.
  // `edited` is this same object until the first change, which the `autoFocus` comparison below
  // relies on.
  const [opened] = useState(() => editVariable(variable));
  const [edited, setEdited] = useState(opened);
  const id = useId();
  const { name, type, encryption, valid, changed } = edited;
  return (
    <DialogFrame
      open
      title={`Change ${name}`}
      onClose={onClose}
      main={{
        label: "Save",
        run: (dialog) => onSave(finishVariable(edited), dialog),
        disabled: !valid || !changed,
      }}
    >
      <Fields>
        <span className="label">Type</span>
        <label htmlFor={id}>Value</label>
        <Choice
          aria-label="Type"
          value={type}
          choices={types}
          onChange={(next) => setEdited(changeType(edited, next))}
        />
        <ValueField
          key={type}
          id={id}
          // After a change of type, the focus stays on the type.
          autoFocus={edited === opened}
          edited={edited}
          onChange={(value) => setEdited(changeValue(edited, value))}
        />
        <FormHelperText className="note" error={!valid} role={valid ? undefined : "alert"}>
          {valid ? encryption && "The service stores it encrypted." : wrongValue(edited)}
        </FormHelperText>
      </Fields>
    </DialogFrame>
  );
}

/**
 * Called only for an invalid value. `isValid` rejects nothing but JSON and number types, so the
 * second branch always deals with a number.
 */
const wrongValue = ({ type, value }: EditedVariable): string | undefined =>
  type === "json" ? "Not a valid JSON" : numberProblem(textOrJson(value), dataTypeOf(type));

interface ValueFieldProps {
  id: string;
  autoFocus: boolean;
  edited: EditedVariable;
  onChange(value: unknown): void;
}

/**
 * Picks the input that suits the type. The parent keys it by type, so a change of type mounts it
 * anew and `isDay` is worked out again.
 */
function ValueField({ edited: { type, value, valid }, onChange, ...field }: ValueFieldProps) {
  const text = textOrJson(value);
  // While a day is typed, there is none.
  const [isDay] = useState(() => type === "date" && isWholeDay(text));
  if (type === "boolean") return <SwitchInput id={field.id} value={value === true} onChange={onChange} />;
  // `isDay` is fixed on mounting. If it were computed on each render, an emptied or half-typed day
  // would swap this field for the one with a time.
  if (isDay) return <DateField {...field} value={dayOf(text)} onChange={(day) => onChange(isoTime(day))} />;
  if (type === "date" || type === "datetime")
    return <DateField {...field} withTime value={text} onChange={onChange} />;
  if (dataTypeOf(type).control === "number")
    return <NumberInput {...field} value={text} error={!valid} onChange={onChange} />;
  // An object is shown indented. After the first keystroke the value is the typed text itself, so
  // the user's own layout stays as it is.
  const lines = value && typeof value === "object" ? JSON.stringify(value, null, 2) : text;
  return (
    <TextInput
      {...field}
      keepsLines
      code={type === "json"}
      value={lines}
      error={!valid}
      onChange={onChange}
    />
  );
}
