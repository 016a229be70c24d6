import { isSameJson, readRecord, storedValue } from "#base/json";
import { type FormProps, type PropertyPopup, popupEditor } from "#modelers/frame";
import { TextInput } from "#modelers/kit";
import { ConditionExample } from "../forms/condition-example.tsx";
import { formConditions } from "../forms/form-data.ts";
import { type Condition, readCondition } from "./flow-values.ts";

const ConditionForm = ({ draft, entry, onChange }: FormProps<Condition>) => {
  // Two versions of a form read alike.
  const conditions = formConditions(entry.editor.diagram.canvas, entry.shape);
  const examples = [...new Map(conditions.map((each) => [each.expression, each])).values()];
  return (
    <>
      <TextInput
        label="The flow is taken when this is true"
        lines={3}
        isCode
        value={draft.staticValue ?? ""}
        placeholder={examples.length > 0 ? "" : `\${amount > 100}`}
        onChange={(staticValue) => onChange({ ...draft, type: "static", staticValue })}
      />
      {examples.map((condition) => (
        <ConditionExample key={condition.formId} condition={condition} gateway="The gateway" />
      ))}
      {draft.type === "variables" && (
        <p className="field-note">
          This condition is built from variables and can't be shown. Typing replaces it.
        </p>
      )}
    </>
  );
};

/** The condition of a sequence flow. */
export const conditionExpression: PropertyPopup = {
  type: "condition-expression",
  ...popupEditor<Condition>({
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
