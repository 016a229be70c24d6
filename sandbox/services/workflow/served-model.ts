import type { DiagramJson, Properties, ShapeJson } from "#sandbox/models/bpmn";
import { isRecord } from "#sandbox/models/engine";

/** Stored models come back with these keys written otherwise than they were sent. */
const respelled: Record<string, string> = {
  formversionid: "formVersionId",
  formdatavariablename: "formDataVariableName",
};

/** A model in the form in which the real service gives it out. */
export function servedModel(model: DiagramJson): DiagramJson {
  return {
    ...model,
    ...(model.properties && { properties: quoteJsonValues(model.properties) }),
    ...(Array.isArray(model.childShapes) && { childShapes: model.childShapes.map(servedShape) }),
  };
}

function servedShape(shape: ShapeJson): ShapeJson {
  const { stencil, properties = {}, childShapes } = shape;
  const isTask = stencil.id === "UserTask" && Boolean(properties.formkeydefinition);
  return {
    ...shape,
    ...(isTask && {
      properties: Object.fromEntries(
        Object.entries(properties).map(([key, value]) => [respelled[key] ?? key, value]),
      ),
    }),
    ...(Array.isArray(childShapes) && { childShapes: childShapes.map(servedShape) }),
  };
}

/** JSON values of data objects get an extra pair of quotes. */
function quoteJsonValues(properties: Properties): Properties {
  const { dataproperties } = properties;
  if (!isRecord(dataproperties) || !Array.isArray(dataproperties.items)) return properties;
  const items = dataproperties.items.map((item) => {
    const value = item.dataproperty_value;
    const isJson = item.dataproperty_type === "json" && typeof value === "string" && value !== "";
    return isJson ? { ...item, dataproperty_value: `"${value}"` } : item;
  });
  return { ...properties, dataproperties: { ...dataproperties, items } };
}
