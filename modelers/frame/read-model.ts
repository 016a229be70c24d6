import { isRecord, type JsonRecord, readJson } from "#base/json";
import type { DiagramJson, ShapeJson } from "#diagram/shapes";

/** Checks the structure of a model from a host or a service; `undefined` if it isn't one. */
export function readModel(value: unknown): DiagramJson | undefined {
  return isRecord(value) && hasContent(value) ? (value as DiagramJson) : undefined;
}

const hasContent = ({ properties, childShapes }: JsonRecord): boolean =>
  (!properties || typeof properties === "object") && isShapeList(childShapes);

/** Old models hold lists as JSON text. */
function isShapeList(value: unknown): value is ShapeJson[] | string | null | undefined {
  if (value === undefined || value === null) return true;
  const list = typeof value === "string" ? readJson(value) : value;
  return Array.isArray(list) && list.every(isShape);
}

const isShape = (value: unknown): boolean =>
  isRecord(value) &&
  typeof value.resourceId === "string" &&
  isRecord(value.stencil) &&
  typeof value.stencil.id === "string" &&
  [value.outgoing, value.dockers].every(isRecordList) &&
  hasContent(value);

const isRecordList = (value: unknown): boolean =>
  value === undefined || value === null || (Array.isArray(value) && value.every(isRecord));
