/** What a pane shows for a selection and how it stores edits, and the operations on its definition. */
import type { JsonRecord } from "#base/json";
import { getNestedProperty, isEqualObjects, type JsonSchema } from "#forms/definition";
import type { ControlDefinition, Option, RuntimeRequest } from "#forms/protocol";

export interface Pane {
  itemId: string;
  definition: ControlDefinition;
  /** Copies of the values that the fields show. */
  data: JsonRecord;
  schema: JsonSchema;
  additionalSchemas: JsonSchema[];
  /** The members of a font or border that aren't offered. */
  hiddenPaths?: string[];
  /** What the fields read only once, such as their choices. The pane renders anew when it changes. */
  renderKey?: unknown;
  /** Nothing for a field whose choices are those of its schema. */
  getOptions(request: RuntimeRequest): Option[] | undefined | Promise<Option[] | undefined>;
  /** Gets a value that fits the schema, and null for an emptied field. Gives a message if it refuses the value. */
  store(path: string, value: unknown, transactionId: string): Promise<string | undefined>;
  press(name: string | undefined): unknown;
}

export function getPropertyPaths({ propertyPath, controls }: ControlDefinition): string[] {
  return [...(propertyPath ? [propertyPath] : []), ...(controls ?? []).flatMap(getPropertyPaths)];
}

/** A copy in which `change` has replaced each control, or dropped it by giving nothing. */
export function mapFields(
  definition: ControlDefinition,
  change: (field: ControlDefinition) => ControlDefinition | undefined,
): ControlDefinition {
  if (!definition.controls) return definition;
  const controls = definition.controls.map(change).filter((field) => field !== undefined);
  return { ...definition, controls: controls.map((field) => mapFields(field, change)) };
}

type Shown = Pick<Pane, "definition" | "data">;

/** The paths of the current control's pane that another selected control lacks, or has another value for. */
function findPropertyPathsToExclude(current: Shown, others: readonly (Shown | undefined)[]): string[] {
  const paths = getPropertyPaths(current.definition);
  return others.flatMap((other) => {
    if (!other) return paths;
    const supported = getPropertyPaths(other.definition);
    const isEqual = (path: string) =>
      isEqualObjects(getNestedProperty(current.data, path) ?? "", getNestedProperty(other.data, path) ?? "");
    return paths.filter((path) => !supported.includes(path) || !isEqual(path));
  });
}

/** The pane for all selected controls. Buttons and headings belong to a single control, so they go too. */
export function getCommonDefinition(
  current: Shown,
  others: readonly (Shown | undefined)[],
): ControlDefinition {
  if (others.length === 0) return current.definition;
  const excluded = findPropertyPathsToExclude(current, others);
  return mapFields(current.definition, (field) =>
    field.controls || (field.propertyPath && !excluded.includes(field.propertyPath)) ? field : undefined,
  );
}

/** Gives a property of the schema a limit, if there is one. */
export function addLimit(
  schema: JsonSchema | undefined,
  name: string,
  keyword: "qvMinimum" | "qvMaximum",
  limit: unknown,
): void {
  const property = schema?.properties?.[name];
  if (property && typeof limit === "number" && Number.isFinite(limit)) property[keyword] = limit;
}

/** Makes the records on the way to the value. */
export function setNestedProperty(data: JsonRecord, path: string, value: unknown): void {
  const [name = "", ...rest] = path.split(".");
  if (rest.length === 0) data[name] = value;
  else {
    data[name] ??= {};
    setNestedProperty(data[name] as JsonRecord, rest.join("."), value);
  }
}

/** A repeating field always shows an entry, and may have further empty ones. */
export const withoutEmptyEntries = (value: unknown): unknown =>
  Array.isArray(value) ? value.filter((entry) => (entry ?? "") !== "") : value;
