import type { DiagramJson, ReferenceJson, ShapeJson } from "./model-json.ts";
import { allRecords, childRecords } from "./model-records.ts";

/** Properties whose value names shapes, at any depth of a list, a record or JSON text. */
const referenceProperties = new Set(["activityref", "sequencefloworder", "starttrigger", "tasknature"]);

/** An id of this form is a reference in any property, because nobody types it as a name. */
const generatedId = /^sid-[\da-f-]{36}$/i;

/** The id that the user typed for a shape. Export uses it in place of the resource id. */
const typedIdProperty = "overrideid";

/**
 * Copies a model with a new resource id for every shape and updates the references to them. Other texts stay, also
 * where they equal an id. The canvas keeps its id.
 *
 * @param isTaken tells whether the target diagram already uses an id; such a typed id is cleared
 */
export function renewResourceIds(
  json: DiagramJson,
  newId: (oldId: string) => string,
  isTaken: (id: string) => boolean,
): DiagramJson {
  const ids = new Map<string, string>();
  const clearedIds = new Map<string, string>();
  for (const { record } of allRecords(json.childShapes)) {
    const { resourceId, properties } = record;
    const id = newId(resourceId);
    const typedId = properties?.[typedIdProperty];
    ids.set(resourceId, id);
    if (typeof typedId === "string" && typedId && isTaken(typedId)) clearedIds.set(typedId, id);
  }

  const renewProperty = (name: string, value: unknown): unknown => {
    if (name === typedIdProperty) return typeof value === "string" && clearedIds.has(value) ? "" : value;
    return referenceProperties.has(name)
      ? mapTexts(value, (text) => ids.get(text) ?? clearedIds.get(text) ?? text)
      : mapTexts(value, (text) => (generatedId.test(text) && ids.get(text)) || text);
  };
  const renewReference = ({ resourceId }: ReferenceJson) => ({
    resourceId: ids.get(resourceId) ?? resourceId,
  });
  const renewRecord = (record: ShapeJson): ShapeJson => ({
    ...record,
    ...renewReference(record),
    properties: Object.fromEntries(
      Object.entries(record.properties ?? {}).map(([name, value]) => [name, renewProperty(name, value)]),
    ),
    childShapes: childRecords(record.childShapes).map(renewRecord),
    outgoing: (record.outgoing ?? []).map(renewReference),
    ...(record.target && { target: renewReference(record.target) }),
    ...(record.parent && { parent: renewReference(record.parent) }),
  });
  return { ...json, childShapes: childRecords(json.childShapes).map(renewRecord) };
}

/** Applies `replace` to every string in a JSON value, also inside JSON text. */
function mapTexts(value: unknown, replace: (text: string) => string): unknown {
  if (typeof value === "string") return /^\s*[[{]/.test(value) ? mapJsonText(value, replace) : replace(value);
  if (Array.isArray(value)) return value.map((entry) => mapTexts(entry, replace));
  if (value === null || typeof value !== "object") return value;
  return Object.fromEntries(Object.entries(value).map(([key, entry]) => [key, mapTexts(entry, replace)]));
}

/** Text in which nothing is replaced keeps its formatting. */
function mapJsonText(text: string, replace: (text: string) => string): string {
  try {
    const value: unknown = JSON.parse(text);
    const replaced = JSON.stringify(mapTexts(value, replace));
    return replaced === JSON.stringify(value) ? text : replaced;
  } catch {
    return text;
  }
}
