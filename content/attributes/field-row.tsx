/*
 * Draws one field of an object form with its label, hint and error, either stacked or as a row.
 * The form owns the values, the errors and the ids; this component looks up the field by its key
 * and passes changes back to the form. Both layouts end in the same AttributeInput.
 */
import { FormRow, StackedField } from "#shell/widgets";
import { AttributeInput } from "./attribute-input.tsx";
import { type FieldValue, fieldText } from "./field-value.ts";
import type { ModelField } from "./object-model.ts";
import type { ObjectForm } from "./use-object-form.ts";
import { utcHint } from "./utc-hint.ts";

function hintOf({ attribute: { dataType }, isNew }: ModelField, value: FieldValue): string | undefined {
  // Tells a boolean that was never set from one that is false. On a new object that goes without
  // saying.
  if (dataType.control === "boolean" && value === null && !isNew) return "Not set yet.";
  // Lists and null get no hint, only a single text of a type with a time.
  return dataType.withTime && typeof value === "string" ? utcHint(value) : undefined;
}

interface FieldRowProps {
  form: ObjectForm;
  /** Key of the field in the form's model. */
  name: string;
  /** The label stands on top, as in dialogs, not at the left. */
  stacked: boolean;
}

/** A field of an object with its label. */
export function FieldRow({ form, name, stacked }: FieldRowProps) {
  const field = form.model.get(name);
  const value = form.values[name];
  // A key that the model or the values lack draws nothing. The check is for undefined because null
  // is a proper value, that of an empty boolean for example.
  if (!field || value === undefined) return null;
  const { attribute, readOnly } = field;
  if (stacked) {
    return (
      <StackedField
        id={form.idOf(name)}
        label={attribute.displayName}
        required={attribute.required}
        error={form.errors.get(name)}
        hint={hintOf(field, value)}
      >
        {(props) => (
          <AttributeInput
            attribute={attribute}
            readOnly={readOnly}
            field={{
              ...props,
              value,
              // StackedField knows nothing of the form, so value and handlers are connected here;
              // FormRow below gets the form and does it itself.
              onChange: (changed) => form.set(name, changed),
              onBlur: () => form.leave(name),
            }}
          />
        )}
      </StackedField>
    );
  }
  return (
    <FormRow
      form={form}
      name={name}
      systemName={attribute.name}
      help={hintOf(field, value)}
      format={(former) => fieldText(attribute, former) || "empty"}
    >
      {(props) => <AttributeInput attribute={attribute} field={props} readOnly={readOnly} />}
    </FormRow>
  );
}
