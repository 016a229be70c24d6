import { readRecord, readText } from "#base/json";
import { type FormProps, inPopup, type PropertyEditor } from "#modelers/frame";
import { TextInput } from "#modelers/kit";
import { displayValue, storedValue } from "#modelers/values";

/** Records may hold more than the text; it stays as it is. */
interface Condition {
  readonly type?: string;
  readonly staticValue?: string;
}

const shownLength = 20;

/** Older models hold the mere text. Nothing for a value of another form. */
function readCondition(value: unknown): Condition | undefined {
  const stored = storedValue(value);
  if (!stored || typeof stored === "string") return { type: "static", staticValue: readText(stored) };
  const { expression } = readRecord(stored);
  return expression ? readRecord(expression) : undefined;
}

const ConditionForm = ({ draft, onChange }: FormProps<Condition>) => (
  <TextInput
    label="The flow is taken when this is true"
    lines={3}
    isCode
    value={draft.staticValue ?? ""}
    placeholder="${amount > 100}"
    onChange={(staticValue) => onChange({ ...draft, type: "static", staticValue })}
  />
);

/** Under which condition a flow is taken. */
export const conditionExpression: PropertyEditor = {
  type: "condition-expression",
  display(value) {
    const condition = readCondition(value);
    return condition ? condition.staticValue?.slice(0, shownLength) || undefined : displayValue(value);
  },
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
