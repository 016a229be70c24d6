import { styled } from "@mui/material";
import { useState } from "react";
import { isIsoDate } from "#base/date";
import { numberOf } from "#base/number";
import type { WorkflowVariable } from "#content/variables";
import {
  activityName,
  type Breakpoint,
  BreakpointOperators,
  granularities,
  isDateType,
  type ModelShape,
} from "#perspectives/process/debugger/run";
import { Choice, DateField, DialogFrame, NumberInput, StackedField, TextInput } from "#shell/widgets";

const Fields = styled("div")({ display: "grid", gap: 8 });

const choicesOf = (values: readonly string[]) => values.map((val) => ({ val, label: val }));

const kinds = [
  { val: "variable", label: "When a variable meets a condition" },
  { val: "activity", label: "Before an element" },
];

/** A variable that a later step will set can be named too; then its type has to be chosen. */
const types = ["string", "number", "boolean", "date"];

function comparedType(type: string): string {
  if (isDateType(type)) return "date";
  return ["integer", "long", "double"].includes(type) ? "number" : type;
}

interface BreakpointDialogProps {
  variables: readonly WorkflowVariable[];
  elements: readonly ModelShape[];
  onAdd(breakpoint: Breakpoint): void;
  onClose(): void;
}

export function BreakpointDialog({ variables, elements, onAdd, onClose }: BreakpointDialogProps) {
  const [entries, setEntries] = useState({
    kind: "variable",
    actId: "",
    varName: "",
    type: "string",
    operator: "eq",
    text: "",
    granularity: "second",
  });
  const { kind, actId, varName, granularity, text } = entries;
  const known = variables.find(({ name }) => name === varName.trim());
  const type = known ? comparedType(known.type) : entries.type;
  const operators = BreakpointOperators.filter(({ appliesTo }) => appliesTo.includes(type));
  const operator = operators.find(({ name }) => name === entries.operator)?.name ?? "";
  const value = parseValue(type, text);
  const condition = { varName: varName.trim(), operator, value, ...(type === "date" && { granularity }) };
  const isComplete =
    kind === "activity" ? actId !== "" : condition.varName && operator && value !== undefined;
  const add = () => {
    onAdd(kind === "activity" ? { type: "activity", actId } : { type: "variable", ...condition });
    onClose();
  };

  const bind = (name: keyof typeof entries) => ({
    value: entries[name],
    onChange: (entry: string | null) => setEntries({ ...entries, [name]: entry ?? "" }),
  });
  const choice = (label: string, name: keyof typeof entries, choices: { val: string; label: string }[]) => (
    <StackedField label={label}>
      {(field) => {
        const shown = choices.some(({ val }) => val === entries[name]) ? entries[name] : "";
        return <Choice {...field} {...bind(name)} value={shown} choices={choices} />;
      }}
    </StackedField>
  );
  const comparable = variables.filter((variable) => types.includes(comparedType(variable.type)));
  return (
    <DialogFrame
      open
      width="small"
      title="Add breakpoint"
      onClose={onClose}
      main={{ label: "Add", run: add, disabled: !isComplete }}
    >
      <Fields>
        {choice("Halt", "kind", kinds)}
        {kind === "activity" ? (
          choice(
            "Element",
            "actId",
            elements.map((shape) => ({ val: shape.resourceId, label: activityName(shape) })),
          )
        ) : (
          <>
            <StackedField
              label="Variable"
              hint={comparable.map(({ name }) => name).join(", ") || undefined}
              error={operators.length === 0 ? `A variable of the type ${type} can't be compared.` : undefined}
            >
              {(field) => <TextInput {...field} {...bind("varName")} code />}
            </StackedField>
            {!known && choice("Type", "type", choicesOf(types))}
            {choice(
              "Operator",
              "operator",
              operators.map(({ name, display }) => ({ val: name, label: display })),
            )}
            {type === "boolean" ? (
              choice("Value", "text", choicesOf(["true", "false"]))
            ) : (
              <StackedField label="Value">
                {(field) =>
                  type === "date" ? (
                    <DateField {...field} {...bind("text")} withTime />
                  ) : type === "number" ? (
                    <NumberInput {...field} {...bind("text")} />
                  ) : (
                    <TextInput {...field} {...bind("text")} />
                  )
                }
              </StackedField>
            )}
            {type === "date" && choice("Compare to the", "granularity", choicesOf(granularities))}
          </>
        )}
      </Fields>
    </DialogFrame>
  );
}

/** The value in the form that a variable of the type has; undefined if the text is no such value. */
function parseValue(type: string, text: string): unknown {
  if (type === "boolean") return { true: true, false: false }[text];
  if (type === "number") return numberOf(text);
  return type === "date" && !isIsoDate(text) ? undefined : text;
}
