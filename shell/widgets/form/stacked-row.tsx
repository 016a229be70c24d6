import type { ReactNode } from "react";
import type { FieldProps } from "./field-props.ts";
import type { NameOf } from "./form-state.ts";
import { StackedField } from "./stacked-field.tsx";
import type { Form } from "./use-form.ts";

interface StackedRowProps<Values extends object, Name extends NameOf<Values>> {
  form: Form<Values>;
  name: Name;
  help?: string;
  /** Renders the field, which must receive the given props. */
  children(field: FieldProps<Values[Name]>): ReactNode;
}

/** A field of a form with its label on top: the `FormRow` of dialogs. */
export function StackedRow<Values extends object, Name extends NameOf<Values>>({
  form,
  name,
  help,
  children,
}: StackedRowProps<Values, Name>) {
  return (
    <StackedField
      id={form.idOf(name)}
      label={form.fields[name]?.label ?? name}
      required={form.fields[name]?.required}
      error={form.errors.get(name)}
      hint={help}
    >
      {(field) =>
        children({
          ...field,
          value: form.values[name],
          onChange: (value) => form.set(name, value),
          onBlur: () => form.leave(name),
        })
      }
    </StackedField>
  );
}
