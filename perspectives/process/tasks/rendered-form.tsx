import { useImperativeHandle, useRef } from "react";
import { RuntimeForm, type RuntimeFormHandle, readFieldLooks } from "#content/forms";
import { type FormId, type FormReference, toFormChoice } from "./task-config.ts";
import { type FieldsProps, type FormHandle, VariableFields } from "./variable-fields.tsx";

interface RenderedFormProps extends FieldsProps {
  form: FormReference | FormId;
  /** See `RuntimeForm`. */
  onReady(isReady: boolean): void;
}

/** A task's form. When it can't be loaded, the data shows as typed variables, so that the task can still be done. */
export function RenderedForm({ form, onReady, ref, ...fields }: RenderedFormProps) {
  const runtime = useRef<RuntimeFormHandle>(null);
  const variables = useRef<FormHandle>(null);
  useImperativeHandle(ref, () => ({
    async getFormData(options) {
      if (variables.current) return variables.current.getFormData();
      const result = await runtime.current?.getFormData(options);
      const dates = (await runtime.current?.getDateFields()) ?? [];
      // The data of a date is a text.
      const types = Object.fromEntries(dates.map((name) => [name, "date"]));
      return { ...result, types, readLooks: () => readFieldLooks(toFormChoice(form)) };
    },
  }));
  return (
    <RuntimeForm
      id="task-form"
      ref={runtime}
      form={toFormChoice(form)}
      formData={fields.data}
      onChange={fields.onChange}
      onReady={onReady}
      fallback={<VariableFields {...fields} ref={variables} />}
    />
  );
}
