import { type FormProps, inPopup, type PropertyEditor, TextInput } from "#modelers/frame";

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
