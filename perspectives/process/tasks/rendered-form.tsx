import type { FormId, FormReference } from "./task-config.ts";
import { type FieldsProps, VariableFields } from "./variable-fields.tsx";

interface RenderedFormProps extends FieldsProps {
  form: FormReference | FormId;
}

/**
 * The place of a task's form: the form and its data go in, and `getFormData` brings the validated data out.
 * The app has no forms client yet, so the data shows as typed variables.
 */
export const RenderedForm = ({ form: _, ...fields }: RenderedFormProps) => <VariableFields {...fields} />;
