import { isRecord, isSameJson, readRecord, readText, storedValue } from "#base/json";
import { type FormProps, type PropertyEditor, popupEditor } from "#modelers/frame";
import { TextInput } from "#modelers/kit";
import { displayValue } from "#modelers/values";

/** Other members of a stored condition are preserved. */
interface Condition {
  readonly type?: string;
  readonly staticValue?: string;
}

const summaryLength = 20;

/** Older models store only the expression text. `undefined` for an unreadable value. */
function readCondition(value: unknown): Condition | undefined {
  const stored = storedValue(value);
  if (!stored || typeof stored === "string") return { type: "static", staticValue: readText(stored) };
  if (!isRecord(stored)) return undefined;
  const expression = stored.expression ?? {};
  return isRecord(expression) ? expression : undefined;
}

const ConditionForm = ({ draft, onChange }: FormProps<Condition>) => (
  <>
    <TextInput
      label="The flow is taken when this is true"
      lines={3}
      isCode
      value={draft.staticValue ?? ""}
      placeholder="${amount > 100}"
      onChange={(staticValue) => onChange({ ...draft, type: "static", staticValue })}
    />
    {draft.type === "variables" && (
      <p className="field-note">
        This condition is built from variables and can't be shown. Typing replaces it.
      </p>
    )}
  </>
);

/** The condition of a sequence flow. */
export const conditionExpression: PropertyEditor = {
  type: "condition-expression",
  display(value) {
    const condition = readCondition(value);
    if (!condition || condition.type === "variables") return displayValue(value);
    return readText(condition.staticValue).slice(0, summaryLength) || undefined;
  },
  edit: popupEditor<Condition>({
    size: "small",
    className: "SequenceFlowCondition",
    read: readCondition,
    write(expression, { shape, value }) {
      if (isSameJson(expression, readCondition(value))) return { value };
      return {
        value: { ...readRecord(storedValue(value)), expression },
        // Tells the diagram to mark the flow.
        relatedEdits: (edit) =>
          edit.setProperty(shape, "diagram-conditiontype", expression.staticValue ? "Expression" : ""),
      };
    },
    Form: ConditionForm,
  }),
};
