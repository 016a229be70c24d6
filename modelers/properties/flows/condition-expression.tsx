import { useId } from "react";
import { type FormProps, inPopup, type PropertyEditor, TextField } from "#modelers/frame";

/** Records may hold more than the text; it stays as it is. */
interface Condition {
  readonly type?: string;
  readonly staticValue?: string;
}

const shownLength = 20;

/** Older models hold the mere text. */
export function readCondition(value: unknown): Condition {
  if (typeof value === "string") return { type: "static", staticValue: value };
  const expression = (value as { expression?: Condition } | null | undefined)?.expression;
  return expression ?? { type: "static", staticValue: "" };
}

function ConditionForm({ draft, onChange }: FormProps<Condition>) {
  const id = useId();
  return (
    <div className="form-group">
      <label className="control-label" htmlFor={id}>
        The flow is taken when this is true
      </label>
      <TextField
        id={id}
        hasLines
        isCode
        value={draft.staticValue ?? ""}
        placeholder="${amount > 100}"
        onType={(staticValue) => onChange({ ...draft, type: "static", staticValue: staticValue ?? "" })}
        onKeep={(staticValue) => onChange({ ...draft, type: "static", staticValue })}
      />
    </div>
  );
}

/** Under which condition a flow is taken. */
export const conditionExpression: PropertyEditor = {
  type: "condition-expression",
  display: (value) => readCondition(value).staticValue?.slice(0, shownLength) || undefined,
  edit: inPopup<Condition>({
    size: "small",
    read: readCondition,
    write: (expression, { shape }) => ({
      value: { expression },
      // Tells the diagram to mark the flow.
      also: (edit) =>
        edit.setProperty(shape, "diagram-conditiontype", expression.staticValue ? "Expression" : ""),
    }),
    Form: ConditionForm,
  }),
};
