/**
 * What the form says about its properties, rather than about their controls. Each bound path has one property model
 * in the item manager; `synchronize` makes them follow the controls.
 */
import {
  type DesignControl,
  deepCopy,
  type FormContent,
  getReferencedSchemaId,
  isValidPropertyName,
  type JsonSchema,
} from "#forms/definition";
import { parentPath } from "#forms/protocol";
import {
  createPropertyModel,
  FormSchemaDocument,
  findModelProperty,
  followControlType,
  hasProperty,
  type ModelProperty,
  mergeProperty,
  type PropertyContext,
  type PropertyModel,
  type PropertyPlace,
  type PropertySettings,
  type PropertySnapshot,
  type PropertyState,
  readSettings,
  readStoredProperty,
  type SchemaPropertyDetails,
} from "../schema/index.ts";
import { getCanvasModels } from "./controls.ts";
import type { FormDocument } from "./form-document.ts";
import { addModelToItemState, deleteModel, getModel } from "./models.ts";
import { findModelSchemaProperty, getCurrentFormLocale, getDefaultLocale, getSchema } from "./record.ts";

/** What the form schema and the model schema say of one property. */
export interface PropertySchemas {
  formSchemaId?: string;
  formSchemaProperty?: JsonSchema;
  modelSchemaId?: string;
  modelSchemaProperty?: JsonSchema;
  modelSchema?: JsonSchema;
}

/** Call it after the form has become the active one and its controls are in the item manager. */
export function loadProperties(form: FormDocument, content: Partial<FormContent>): void {
  form.unclaimed = new FormSchemaDocument(content);
  for (const id of new Set(form.modelIdsOfControls.values())) deleteModel(form, id);
  form.modelIdsOfControls.clear();
  form.lostConstraints.clear();
  synchronize(form);
}

/** The controls on the canvas that have a property, tables before their columns. */
export function getBoundControls(form: FormDocument): DesignControl[] {
  const depth = ({ runtime }: DesignControl) => runtime.propertyPath.split(".").length;
  return getCanvasModels(form)
    .map(({ data }) => data)
    .filter(hasProperty)
    .sort((a, b) => depth(a) - depth(b));
}

/** Gives each bound path its property model, and drops those whose last control is gone. */
export function synchronize(form: FormDocument): DesignControl[] {
  const controls = getBoundControls(form);
  form.propertyModelIds.clear();
  // First the controls that bring a model, so that a new control of the same path shares it.
  for (const config of controls)
    if (form.modelIdsOfControls.has(modelKey(config))) addPropertyToPropertyModel(form, config);
  for (const config of controls) addPropertyToPropertyModel(form, config);
  return controls;
}

/** Creates the model of the control's property unless there is one. */
export function addPropertyToPropertyModel(form: FormDocument, config: DesignControl): void {
  if (!hasProperty(config)) return;
  const path = config.runtime.propertyPath;
  const id = form.propertyModelIds.get(path) ?? form.modelIdsOfControls.get(modelKey(config));
  if (id) bindModel(form, config, id);
  else {
    const stored = form.unclaimed.take(placeOf(form, path));
    addState(form, config, readStoredProperty(config, getModelSchemaProperty(form, path), stored));
  }
}

export function addState(form: FormDocument, config: DesignControl, state: PropertyState): void {
  const model = createPropertyModel(state);
  addModelToItemState(form, model);
  bindModel(form, config, model.id);
}

export function bindModel(form: FormDocument, config: DesignControl, id: string): void {
  form.propertyModelIds.set(config.runtime.propertyPath, id);
  form.modelIdsOfControls.set(modelKey(config), id);
}

const modelKey = ({ id, runtime }: DesignControl) => `${id} ${runtime.propertyPath}`;

// Reading

export function getPropertyModel(form: FormDocument, path: string): PropertyModel | undefined {
  return findPropertyModel(form, form.propertyModelIds.get(path));
}

function findPropertyModel(form: FormDocument, id: string | undefined): PropertyModel | undefined {
  return id ? (getModel(form, id) as PropertyModel | undefined) : undefined;
}

/** What the model schema says about the property, and whether it requires it. Nothing if it doesn't declare it. */
export function getModelSchemaProperty({ record }: FormDocument, path: string): ModelProperty | undefined {
  return findModelProperty(record?.content, path);
}

export function getState(form: FormDocument, config: DesignControl): PropertyState | undefined {
  const model =
    findPropertyModel(form, form.modelIdsOfControls.get(modelKey(config))) ??
    getPropertyModel(form, config.runtime.propertyPath);
  return model && followControlType(model.data.state, config);
}

/** The form's own layer of the control's property, also for a control that isn't on the canvas yet. */
export function getDefinition(form: FormDocument, config: DesignControl): PropertyState {
  const nothing = { definition: { keywords: {}, localizations: {} }, isRequired: false };
  const model = getModelSchemaProperty(form, config.runtime.propertyPath);
  return getState(form, config) ?? readStoredProperty(config, model, nothing);
}

export function getPropertyContext(
  form: FormDocument,
  { runtime }: DesignControl,
  locale = getCurrentFormLocale(form),
): PropertyContext {
  return {
    model: getModelSchemaProperty(form, runtime.propertyPath) ?? { keywords: {}, localizations: {} },
    locale,
    defaultLocale: getDefaultLocale(form),
  };
}

/** A copy of the property's schema with all its layers merged, in the current form locale. */
export function getMergedProperty(form: FormDocument, config: DesignControl): JsonSchema {
  return mergeProperty(getDefinition(form, config), getPropertyContext(form, config));
}

/** Also answers for a control that isn't on the canvas yet. */
export function getSettings(form: FormDocument, config: DesignControl, locale?: string): PropertySettings {
  return readSettings(getDefinition(form, config), getPropertyContext(form, config, locale));
}

/** The default locale, and those in which the property differs. */
export function getLocalesOfProperty(form: FormDocument, config: DesignControl): string[] {
  const { model, defaultLocale } = getPropertyContext(form, config);
  const { localizations } = getDefinition(form, config);
  return [defaultLocale, ...Object.keys({ ...model.localizations, ...localizations })];
}

export function isMaskedProperty(form: FormDocument, config: DesignControl): boolean {
  return getSettings(form, config).masked === true;
}

/** The form's own translation of a property. */
export function getLocalizedFormSchemaProperty(
  form: FormDocument,
  locale: string,
  path: string,
): JsonSchema | undefined {
  return getPropertyModel(form, path)?.data.state.localizations[locale];
}

/** The form's own layer of the property at `path`, as `config` shows it. */
export function findFormSchemaProperty(
  form: FormDocument,
  propertyPath: string,
  config: DesignControl,
): SchemaPropertyDetails {
  const { keywords } = getDefinition(form, { ...config, runtime: { ...config.runtime, propertyPath } });
  const { holderId = getSchema(form)?.$id } = placeOf(form, propertyPath);
  return { schemaProperty: keywords, schemaId: holderId };
}

export function getSchemasForPropertyFromAnyWhere(
  form: FormDocument,
  propertyPath: string,
  config: DesignControl,
): PropertySchemas {
  const ofForm = findFormSchemaProperty(form, propertyPath, config);
  const ofModel = config.runtime.schemaId === "" ? {} : findModelSchemaProperty(form, propertyPath);
  return {
    formSchemaId: ofForm.schemaId,
    formSchemaProperty: ofForm.schemaProperty,
    modelSchemaId: ofModel.schemaId,
    modelSchemaProperty: ofModel.schemaProperty,
    modelSchema: ofModel.schema,
  };
}

/** In the form or in the model schema. A name that no object can safely have counts as in use. */
export function isPropertyNameInUse(form: FormDocument, path: string): boolean {
  if (!path.split(".").every(isValidPropertyName)) return true;
  synchronize(form);
  return (
    form.propertyModelIds.has(path) ||
    getModelSchemaProperty(form, path) !== undefined ||
    isUnclaimed(form, path)
  );
}

/** Whether the loaded form schema has the property, though no control has ever had it. */
export function isUnclaimed(form: FormDocument, path: string): boolean {
  return form.unclaimed.getProperty(placeOf(form, path)) !== undefined;
}

/** A nested property lies in the schema that its parent refers to. One without such a parent lies nowhere. */
export function placeOf(form: FormDocument, path: string): PropertyPlace {
  const parent = parentPath(path);
  if (!parent) return { path };
  const ofForm =
    getPropertyModel(form, parent)?.data.state.keywords ?? form.unclaimed.getProperty(placeOf(form, parent));
  const ofModel = getModelSchemaProperty(form, parent)?.keywords;
  return { path, holderId: getReferencedSchemaId(ofForm) ?? getReferencedSchemaId(ofModel) ?? "" };
}

export function getSnapshot(form: FormDocument, config: DesignControl): PropertySnapshot {
  return deepCopy({
    state: getDefinition(form, config),
    model: getModelSchemaProperty(form, config.runtime.propertyPath),
  });
}
