/** Applies a changed schema to a form, so that its design and translations keep what the user has made of them. */
import { isRecord, readList, readRecord } from "#base/json";
import {
  type ControlModel,
  deepCopy,
  type FormContent,
  type FormDefinition,
  FormsCommon,
  findDeclaringSchema,
  findSchemaOfProperty,
  findSchemaWithId,
  getReferencedSchemaId,
  getSchemaProperties,
  getSchemaProperty,
  getValueType,
  isComboBox,
  isDataGrid,
  isEqualObjects,
  isPropertyTypeSupported,
  isRequired,
  isValidArrayOf,
  isValidObject,
  type JsonSchema,
  type LocaleOverlay,
  type LocalizationObject,
  retypeDefault,
} from "#forms/definition";
import { joinPath, lastSegment } from "#forms/protocol";
import type { SchemaDefinition } from "../parameters.ts";
import { createControl, extractChildControls, updateControl } from "./design-builder.ts";
import { applyRenames } from "./property-renames.ts";

/** The form's content, which still has its old schemas, and the new additional schemas. */
interface Change {
  content: FormContent;
  additionalSchemas: JsonSchema[] | undefined;
  excludeEncryptedFields: boolean | undefined;
  defaultLocale: string;
}

/** What a form schema says about the values of one data type, and what it adds for a required value or list. */
const valueKeywords = ["qvOptions", "qvEnum", "qvMaxLength", "qvMinimum", "qvMaximum"];
const valueFormatKeywords = ["precision", "scale", "currencyCode"];
const requiredKeywords = ["const", "qvMinLength", "qvMinItems"];

/** Changes the form in place. New properties get no controls: the user places them in the designer. */
export function modifyFormDefinition(
  { content, defaultLocale = "en" }: FormDefinition,
  definition: SchemaDefinition,
  excludeEncryptedFields?: boolean,
): void {
  const { schema } = definition;
  if (!isValidObject(schema)) throw new Error("Invalid form schema");
  applyRenames(content, definition, (path) => removeProperty(content, path));
  const additionalSchemas = getModelSchemas(definition).additionalSchemas ?? content.additionalSchemas;
  const isSame =
    isEqualObjects(content.schema, schema, { excludeKeys: ["$id"] }) &&
    isEqualObjects(content.additionalSchemas ?? [], additionalSchemas ?? []);
  for (const [locale, overlay] of Object.entries(definition.localizations ?? {})) {
    updateOverlay(content, locale, getModelSchemas(overlay));
  }
  if (isSame) return;
  const grids = propertiesOf(content).filter(isDataGrid);
  const change = { content, additionalSchemas, excludeEncryptedFields, defaultLocale };
  applySchema(change, "", content.schema, schema);
  Object.assign(content, { schema }, additionalSchemas && { additionalSchemas });
  for (const grid of grids) removeRowSettings(content, getReferencedSchemaId(grid));
}

/** The schemas of a definition, or of one of its locales, that have the right kind. */
export function getModelSchemas(source: SchemaDefinition | null): LocaleOverlay {
  const { schema, additionalSchemas } = source ?? {};
  return {
    ...(isValidObject(schema) && { schema }),
    ...(isValidArrayOf(additionalSchemas, "object") && { additionalSchemas }),
  };
}

/** Each of a control's texts that still equals its source in the old property follows the new property. */
export function updateUIDesignPropertyLocalizations(
  texts: Record<string, LocalizationObject> | undefined,
  controlId: string,
  oldProperty: JsonSchema | undefined,
  newProperty: JsonSchema | undefined,
): void {
  const entry = texts?.[controlId];
  if (!entry || !isValidObject(newProperty)) return;
  const follow = <Key extends string>(
    holder: Partial<Record<NoInfer<Key>, unknown>> | undefined,
    key: Key,
    sourceOf: (property?: JsonSchema) => string | undefined,
  ) => {
    if (holder?.[key] !== undefined && holder[key] === sourceOf(oldProperty))
      holder[key] = sourceOf(newProperty);
  };
  for (const text of [entry.label, entry.title]) follow(text, "text", (property) => property?.title);
  follow(entry, "displayName", (property) => property?.title);
  follow(entry, "placeholder", (property) => property?.qvFormat?.placeholder);
  follow(entry, "tooltip", (property) => property?.qvFormat?.tooltip);
}

function updateOverlay(content: FormContent, locale: string, schemas: LocaleOverlay): void {
  if (Object.keys(schemas).length === 0) return;
  const before = content.localizations?.[locale];
  const after = { ...before, ...schemas };
  for (const { data } of controlsOf(content)) {
    const [oldProperty, newProperty] = [before, after].map((overlay) =>
      FormsCommon.findSchemaLocalization(
        data.runtime.propertyPath,
        content.schema,
        content.additionalSchemas,
        overlay,
      ),
    );
    updateUIDesignPropertyLocalizations(after.design, data.id, oldProperty, newProperty);
  }
  content.localizations = { ...content.localizations, [locale]: after };
}

/** For the form's own schema, whose path is empty, or for the rows of the grid at that path. */
function applySchema(change: Change, parentPath: string, oldSchema: JsonSchema, newSchema: JsonSchema): void {
  const { content, additionalSchemas } = change;
  const [formSchema] = findSchemas(content, parentPath && oldSchema.$id, [
    "formSchema",
    "additionalFormSchemas",
  ]);
  for (const [name, oldProperty] of getSchemaProperties(oldSchema)) {
    const path = joinPath(parentPath, name);
    const property = getSchemaProperty(newSchema, name);
    if (!property) {
      removeProperty(content, path);
      continue;
    }
    const hasChanged = !isEqualObjects(oldProperty, property);
    if (hasChanged) {
      updateControls(change, path, oldProperty, property, newSchema);
      const isOwn = atPath(content, path).some((model) => isDrawn(content, model));
      const rowSchemaId = parentPath && oldSchema.$id;
      const settings = isOwn ? [] : findFormSchemas(content, rowSchemaId);
      for (const layer of settings) retypeFormProperty(layer, name, oldProperty, property);
      for (const layer of [...settings, ...findTranslations(content, rowSchemaId)])
        followAllowedValues(getSchemaProperty(layer, name), oldProperty, property);
    }
    if (hasChanged || isRequired(oldSchema, name) !== isRequired(newSchema, name))
      updateControlsRequired(content, path, isRequired(newSchema, name) || isRequired(formSchema, name));
    for (const { data } of boundTo(content, path)) {
      if (data.runtime.schemaId === (oldSchema.$id ?? "")) data.runtime.schemaId = newSchema.$id ?? "";
    }
    const oldRow = findSchemaOfProperty(oldProperty, content.additionalSchemas);
    const newRow = findSchemaOfProperty(property, additionalSchemas);
    // Only as deep as the design has tables, since a row schema may contain itself.
    if (oldRow && newRow && isDataGrid(property) && boundTo(content, path).length > 0)
      applySchema(change, path, oldRow, newRow);
  }
}

function updateControls(
  { content, additionalSchemas, excludeEncryptedFields, defaultLocale }: Change,
  path: string,
  oldProperty: JsonSchema,
  property: JsonSchema,
  schema: JsonSchema,
): void {
  // The designer records each control's texts for the default locale, too, and these show.
  const texts = content.localizations?.[defaultLocale]?.design;
  const [oldTexts, newTexts] = [oldProperty, property].map((source) => ({
    title: lastSegment(path),
    ...source,
  }));
  for (const model of boundTo(content, path)) {
    updateUIDesignPropertyLocalizations(texts, model.data.id, oldTexts, newTexts);
    const generated =
      isPropertyTypeSupported(property, additionalSchemas) &&
      createControl(path, property, schema, additionalSchemas, excludeEncryptedFields);
    if (!generated) {
      removeControls(content, [model]);
      continue;
    }
    if (model.data.runtime.type === "table" && !isDataGrid(property))
      removeControls(content, withDescendants(content, model).slice(1));
    // A control that has become a table brings its columns.
    extractChildControls(controlsOf(content), updateControl(model, generated, oldProperty), {}, []);
  }
}

/** Takes out of a form schema what held only for the property's old type. Constraints stay for the user to mend. */
function retypeFormProperty(formSchema: JsonSchema, name: string, from: JsonSchema, to: JsonSchema): void {
  const own = getSchemaProperty(formSchema, name);
  const [oldType, newType] = [from, to].map(getValueType);
  // Every integer is a number.
  const keepsValues = oldType === newType || (oldType === "integer" && newType === "number");
  if (!own || (keepsValues && (from.type === "array") === (to.type === "array"))) return;
  const retyped = retypeDefault(own, keepsValues ? to : from, to);
  for (const keyword of requiredKeywords) delete retyped[keyword];
  if (!keepsValues) {
    for (const keyword of valueKeywords) delete retyped[keyword];
    for (const keyword of valueFormatKeywords) delete retyped.qvFormat?.[keyword];
  }
  formSchema.properties = { ...formSchema.properties, [name]: retyped };
}

/**
 * What a form or a translation lists replaces the list of the schema, so it follows what that adds, renames and removes.
 * Otherwise users could still choose a removed value, or would start with it.
 */
function followAllowedValues(own: JsonSchema | undefined, from: JsonSchema, to: JsonSchema): void {
  const [before = [], after = []] = [from, to].map(getAllowedEntries);
  if (!own || isEqualObjects(before, after)) return;
  const find = (entries: unknown[], value: unknown) =>
    entries.findIndex((entry) => valueOfEntry(entry) === value);
  const follow = (value: unknown): unknown[] => {
    const place = find(before, value);
    const next = after[place];
    if (find(after, value) >= 0 || (place < 0 && isComboBox(to))) return [value];
    const isRenamed =
      next !== undefined &&
      before.length === after.length &&
      find(before, valueOfEntry(next)) < 0 &&
      readRecord(next).text === readRecord(before[place]).text;
    return isRenamed ? [valueOfEntry(next)] : [];
  };

  // One that the form leaves out stays so, also under another value.
  const known = before.flatMap((entry) => follow(valueOfEntry(entry)));
  const added = after.filter((entry) => !known.includes(valueOfEntry(entry)));
  for (const keyword of ["qvOptions", "qvEnum"] as const) {
    const listed = own[keyword];
    if (!Array.isArray(listed)) continue;
    const kept = listed.flatMap((entry: unknown) =>
      follow(valueOfEntry(entry)).map((value) => {
        if (!isRecord(entry)) return value;
        const [old, now] = [before[find(before, valueOfEntry(entry))], after[find(after, value)]].map(
          readRecord,
        );
        return { ...entry, value, text: now && entry.text === old?.text ? now.text : entry.text };
      }),
    );
    if (to[keyword]) Object.assign(own, { [keyword]: [...kept, ...deepCopy(added)] });
    else delete own[keyword];
  }
  // Without a list, any text will do, unless a dictionary has the values.
  if (isComboBox(to) || (after.length === 0 && !to.qvFormat?.presentationType)) return;
  if (Array.isArray(own.default)) own.default = own.default.flatMap(follow);
  else if ((own.default ?? "") !== "") [own.default] = follow(own.default);
  if (own.default === undefined) delete own.default;
}

const getAllowedEntries = ({ qvOptions, qvEnum }: JsonSchema): unknown[] => [
  ...readList(qvOptions),
  ...readList(qvEnum),
];

const valueOfEntry = (entry: unknown): unknown => (isValidObject(entry) ? readRecord(entry).value : entry);

function updateControlsRequired(content: FormContent, path: string, required: boolean): void {
  for (const { data } of boundTo(content, path)) data.runtime.required = required;
}

/**
 * With its controls, also those of other grids with the same rows. What the form schema and the translations say of it
 * would otherwise bring it back, or pass to a later property of the same name. They stay for a drawn field.
 */
function removeProperty(content: FormContent, path: string): void {
  const [owner, name] = [findDeclaringSchema(content, path), lastSegment(path)];
  const property = getSchemaProperty(owner, name);
  if (!owner || !property) return;
  const isBound = ({ data: { runtime } }: ControlModel) =>
    lastSegment(runtime.propertyPath) === name &&
    findDeclaringSchema(content, runtime.propertyPath) === owner;
  const controls = controlsOf(content).filter(isBound);
  const followers = controls.filter((model) => !isDrawn(content, model));
  removeControls(content, followers);
  const rowSchemaId = owner === content.schema ? "" : owner.$id;
  const settings = followers.length < controls.length ? [] : findFormSchemas(content, rowSchemaId);
  for (const schema of [owner, ...settings, ...findTranslations(content, rowSchemaId)]) {
    delete schema.properties?.[name];
    if (Array.isArray(schema.required)) schema.required = schema.required.filter((other) => other !== name);
  }
  removeRowSettings(content, getReferencedSchemaId(property));
}

const propertiesOf = ({ schema, additionalSchemas = [] }: FormContent): JsonSchema[] =>
  [schema, ...additionalSchemas].flatMap(getSchemaProperties).map(([, property]) => property);

/** Takes a deleted grid's row schema out of the form's settings and translations, unless another grid has the same rows. */
function removeRowSettings(content: FormContent, rowSchemaId: string | undefined): void {
  if (!rowSchemaId || propertiesOf(content).some((other) => getReferencedSchemaId(other) === rowSchemaId))
    return;
  const isOther = ({ $id }: JsonSchema) => $id !== rowSchemaId;
  for (const holder of [content, ...Object.values(content.localizations ?? {})]) {
    holder.additionalFormSchemas &&= holder.additionalFormSchemas.filter(isOther);
    if (holder !== content) holder.additionalSchemas &&= holder.additionalSchemas.filter(isOther);
  }
}

/** With what they contain, and with their translations. */
function removeControls(content: FormContent, models: ControlModel[]): void {
  const ids = new Set(models.flatMap((model) => withDescendants(content, model)).map(({ data }) => data.id));
  content.design = { controls: controlsOf(content).filter(({ data }) => !ids.has(data.id)) };
  for (const overlay of Object.values(content.localizations ?? {})) {
    for (const id of ids) delete overlay.design?.[id];
  }
}

/** The form schema, or its row schema of that id, with its translations. */
function findFormSchemas(content: FormContent, rowSchemaId: string | undefined): JsonSchema[] {
  return [content, ...Object.values(content.localizations ?? {})].flatMap((holder) =>
    findSchemas(holder, rowSchemaId, ["formSchema", "additionalFormSchemas"]),
  );
}

/** What the locales say of the form's own schema, or of its row schema of that id. */
const findTranslations = (
  { localizations = {} }: FormContent,
  rowSchemaId: string | undefined,
): JsonSchema[] =>
  Object.values(localizations).flatMap((holder) =>
    findSchemas(holder, rowSchemaId, ["schema", "additionalSchemas"]),
  );

/** The holder's row schema of that id; for the empty id, its root schema. */
function findSchemas(
  holder: Omit<LocaleOverlay, "design">,
  rowSchemaId: string | undefined,
  [root, rows]: ["schema", "additionalSchemas"] | ["formSchema", "additionalFormSchemas"],
): JsonSchema[] {
  const schema = rowSchemaId === "" ? holder[root] : findSchemaWithId(rowSchemaId, holder[rows]);
  return schema ? [schema] : [];
}

const controlsOf = (content: FormContent): ControlModel[] => content.design?.controls ?? [];

const atPath = (content: FormContent, path: string): ControlModel[] =>
  controlsOf(content).filter(({ data }) => data.runtime.propertyPath === path);

const boundTo = (content: FormContent, path: string): ControlModel[] =>
  atPath(content, path).filter((model) => !isDrawn(content, model));

/**
 * A control without a schema's id was drawn in the designer. It edits a property of the form's own, which doesn't
 * follow the schema's property of the same name.
 */
const isDrawn = ({ schema }: FormContent, { data }: ControlModel): boolean =>
  schema.$id !== undefined && !data.runtime.schemaId;

function withDescendants(content: FormContent, model: ControlModel): ControlModel[] {
  const models = [model];
  FormsCommon.findAllChildrenOfContainer(model, controlsOf(content), models);
  return models;
}
