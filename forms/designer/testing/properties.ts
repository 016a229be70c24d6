/** What tests of properties and constraints ask of a designer's services. */
import {
  createFormsValidator,
  type DesignControl,
  deepCopy,
  type FormDefinition,
  FormsCommon,
} from "#forms/definition";
import type { DesignerContext } from "../services/index.ts";
import type { ControlSpec } from "./forms.ts";

/** A control whose id is the name of its property. */
export function boundControl(id: string, type?: string, runtime: Record<string, unknown> = {}): ControlSpec {
  return { id, type, runtime: { propertyPath: id, ...(!type && { dataType: "string" }), ...runtime } };
}

export const configOf = (context: DesignerContext, id: string) =>
  context.itemManagerHelper.getConfig(id) as DesignControl;

/** The record that the host would store now. */
export const storedForm = (context: DesignerContext) =>
  deepCopy(context.formClientAPIService.setActiveForm() as FormDefinition);

/** What a rendered form says of `data`, as "pointer message". */
export function findProblems(form: FormDefinition, data: unknown, locale?: string): string[] {
  const { schema = {}, additionalSchemas } = FormsCommon.generateLocalizedSchemaDefinition(form, locale);
  const problems = createFormsValidator(schema, additionalSchemas).validate(data);
  return problems.map(({ propertyPath, message }) => `${propertyPath} ${message}`);
}
