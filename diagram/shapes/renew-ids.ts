import type { DiagramJson, ShapeJson } from "./model-json.ts";

/**
 * A copy of a model in which every shape has a new name, wherever the old one stands: in references, and where a
 * value, an entry of a list or of JSON text is exactly the name of a shape. The canvas keeps its own.
 */
export function renewIds(json: DiagramJson, newId: () => string): DiagramJson {
  const ids = new Map<string, string>();
  const collect = (shapes: ShapeJson[]) => {
    for (const { resourceId, childShapes } of shapes) {
      ids.set(resourceId, newId());
      collect(childrenOf(childShapes));
    }
  };
  const copy = { ...json, childShapes: childrenOf(json.childShapes) };
  collect(copy.childShapes);
  return { ...copy, childShapes: renew(copy.childShapes, ids) as ShapeJson[] };
}

const childrenOf = (shapes: ShapeJson[] | string | undefined): ShapeJson[] =>
  typeof shapes === "string" ? JSON.parse(shapes) : (shapes ?? []);

function renew(value: unknown, ids: ReadonlyMap<string, string>): unknown {
  if (typeof value === "string") return ids.get(value) ?? renewText(value, ids);
  if (Array.isArray(value)) return value.map((entry) => renew(entry, ids));
  if (value === null || typeof value !== "object") return value;
  return Object.fromEntries(Object.entries(value).map(([key, entry]) => [key, renew(entry, ids)]));
}

/** Text that holds no name stays as it was written. */
function renewText(text: string, ids: ReadonlyMap<string, string>): string {
  if (!/^\s*[[{]/.test(text)) return text;
  try {
    const value: unknown = JSON.parse(text);
    const renewed = JSON.stringify(renew(value, ids));
    return renewed === JSON.stringify(value) ? text : renewed;
  } catch {
    return text;
  }
}
