/*
 * Builds the form schema to store from the bound controls and their property models. `synchronize`
 * first makes the models follow the controls, then each path that has a place is written once into
 * a copy of the unclaimed schema, and the result is merged into the given content. Because it is a
 * copy, `form.unclaimed` doesn't collect the written properties.
 */
import { type DesignControl, type FormContent, getReferencedSchemaId } from "#forms/definition";
import { type FormSchemaDocument, toStoredProperty } from "../schema/index.ts";
import type { FormDocument } from "./form-document.ts";
import { getDefinition, getModelSchemaProperty, getSettings, placeOf, synchronize } from "./properties.ts";

/** `content` with the form schema, its additional schemas and their translations as the designer now has them. */
export function rebuildFormSchema(form: FormDocument, content: FormContent): FormContent {
  const controls = synchronize(form);
  const required = new Set(
    controls.flatMap(({ runtime }) => (runtime.required ? [runtime.propertyPath] : [])),
  );
  const schema = form.unclaimed.copy();
  // The last control of a path supplies the config, but the path keeps its first position, so
  // tables still come before their columns.
  for (const [path, config] of new Map(controls.map((config) => [config.runtime.propertyPath, config])))
    addProperty(form, schema, config, required.has(path));
  return schema.mergeInto(content);
}

function addProperty(
  form: FormDocument,
  schema: FormSchemaDocument,
  config: DesignControl,
  isRequired: boolean,
): void {
  const place = placeOf(form, config.runtime.propertyPath);
  // An empty id means that no parent refers to a schema; a top-level path has undefined here and
  // goes on.
  if (place.holderId === "") return;
  const state = getDefinition(form, config);
  const model = getModelSchemaProperty(form, place.path);
  // What the model schema already requires isn't repeated in the form's layer.
  const isRequiredByForm = isRequired && !model?.isRequired;
  const definition = toStoredProperty(config, state, model, isRequiredByForm);
  const { dataSource } = getSettings(form, config);
  if (dataSource && !model?.reference) definition.reference ??= { target: { dataSource } };
  schema.put(place, definition, isRequiredByForm);
  const rowSchemaId = state.controlKind && getReferencedSchemaId(state.keywords);
  if (rowSchemaId) schema.addRowSchema(rowSchemaId);
}
