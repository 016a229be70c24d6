/** Lets a form's design, settings and translations follow the properties that a schema change has renamed or deleted. */
import {
  buildPropertyRef,
  ComponentType,
  type DesignControl,
  type FormContent,
  findDeclaringSchema,
  findSchemaWithId,
  getReferencedSchemaId,
  getSchemaProperties,
  getSchemaProperty,
  isDataGrid,
  type JsonSchema,
  type LocaleOverlay,
} from "#forms/definition";
import { isWithin, lastSegment } from "#forms/protocol";
import type { SchemaDefinition } from "../parameters.ts";

/**
 * In place. Afterwards the old and the new schema have the same names.
 * @param remove Is given the path of a property that was deleted, also before another one got its name.
 */
export function applyRenames(
  content: FormContent,
  { renames = [], ...definition }: SchemaDefinition,
  remove: (path: string) => void,
): void {
  for (const { from, to } of renames) {
    if (to === undefined) remove(from);
    else renameProperty(content, from, to, remove);
  }
  if (renames.length > 0) followRowSchemas(content, definition);
}

function renameProperty(
  content: FormContent,
  from: string,
  to: string,
  remove: (path: string) => void,
): void {
  const holder = findDeclaringSchema(content, from);
  const property = getSchemaProperty(holder, lastSegment(from));
  if (!property) return;
  if (getSchemaProperty(holder, lastSegment(to))) remove(to);
  const getPath = (path = "") => (isWithin(path, from) ? to + path.slice(from.length) : path);
  const isOfForm = holder === content.schema;
  for (const layer of [content, ...Object.values(content.localizations ?? {})] as LocaleOverlay[]) {
    const { schema, formSchema, additionalSchemas, additionalFormSchemas } = layer;
    const holders = isOfForm
      ? [schema, formSchema]
      : [additionalSchemas, additionalFormSchemas].map((schemas) => findSchemaWithId(holder?.$id, schemas));
    for (const schema of holders) renameMember(schema, lastSegment(from), lastSegment(to));
    for (const reference of [schema, formSchema].flatMap((root) => root?.qvExternalReferences ?? []))
      reference.propertyPath = getPath(reference.propertyPath);
    for (const schema of [formSchema, ...(additionalFormSchemas ?? [])]) renameInConstraints(schema, getPath);
  }
  for (const { data } of content.design?.controls ?? []) {
    if (!property.title && data.runtime.propertyPath === from)
      renameLabel(content, data, lastSegment(from), lastSegment(to));
    data.runtime.propertyPath = getPath(data.runtime.propertyPath);
  }
}

/** The label of a property without a title is its name. */
function renameLabel(
  { localizations = {} }: FormContent,
  control: DesignControl,
  from: string,
  to: string,
): void {
  for (const texts of [
    control.runtime,
    ...Object.values(localizations).map(({ design }) => design?.[control.id]),
  ]) {
    for (const text of [texts?.label, texts?.title]) if (text?.text === from) text.text = to;
  }
}

/** What the new name stood for is dropped. */
function renameMember(schema: JsonSchema | undefined, from: string, to: string): void {
  if (!schema) return;
  const rename = (name: string) => (name === from ? to : name);
  schema.properties &&= Object.fromEntries(
    Object.entries(schema.properties)
      .filter(([name]) => name !== to)
      .map(([name, property]) => [rename(name), property]),
  );
  if (Array.isArray(schema.required))
    schema.required = schema.required.filter((name) => name !== to).map(rename);
}

function renameInConstraints(schema: JsonSchema | undefined, getPath: (path: string) => string): void {
  for (const [, { qvExpressions }] of getSchemaProperties(schema)) {
    for (const constraint of Object.values(qvExpressions?.constraints ?? {})) {
      for (const component of (constraint?.components ?? []) as { type?: string; value?: unknown }[]) {
        if (component?.type !== ComponentType.PROPERTY) continue;
        const path = String(component.value);
        component.value = getPath(path);
        constraint.expression = constraint.expression?.replaceAll(
          buildPropertyRef(path),
          buildPropertyRef(getPath(path)),
        );
      }
    }
  }
}

/** The row schema of a renamed grid may have another id now. An id is a whole value wherever it stands. */
function followRowSchemas(content: FormContent, { schema, additionalSchemas }: SchemaDefinition): void {
  for (const [name, grid] of getSchemaProperties(content.schema).filter(([, property]) =>
    isDataGrid(property),
  )) {
    const [from, to] = [grid, getSchemaProperty(schema, name)].map(getReferencedSchemaId);
    if (!from || !to || from === to || findSchemaWithId(from, additionalSchemas)) continue;
    const text = JSON.stringify(content).replaceAll(JSON.stringify(from), () => JSON.stringify(to));
    Object.assign(content, JSON.parse(text));
  }
}
