/*
 * Builds one shape record from a flat list of prefixed entries: geometry and references are parsed
 * from the entries' text into fields of their own, and what remains outside the "model" prefix
 * becomes the properties.
 */
import type { Point } from "#diagram/core";
import type { SerializedEntry, ShapeJson } from "#diagram/shapes";

const geometry = new Set(["type", "bounds", "dockers", "docker"]);

/** The record of a shape that was written as a flat list; nothing if the list lacks the shape's type. */
export function readEntries(entries: readonly SerializedEntry[]): ShapeJson | undefined {
  const valuesOf = (prefix: string, name: string) =>
    entries.filter((entry) => entry.prefix === prefix && entry.name === name).map(({ value }) => `${value}`);
  const [id] = valuesOf("diagram", "type");
  if (!id) return undefined;
  const pointsOf = (name: string) => toPoints(valuesOf("diagram", name).join(" "));
  const referencesTo = (name: string) =>
    valuesOf("model", name).map((reference) => ({ resourceId: reference.replace(/^#/, "") }));
  // "1,2 30,40" gives the corners (1, 2) and (30, 40); with fewer than two points the record has
  // no bounds.
  const [upperLeft, lowerRight] = pointsOf("bounds");
  const [[parent], [target]] = [referencesTo("parent"), referencesTo("target")];
  // Geometry names are dropped under any prefix. If a name repeats, its last value wins.
  const properties = entries.filter(({ prefix, name }) => prefix !== "model" && !geometry.has(name));
  return {
    resourceId: "",
    stencil: { id },
    properties: Object.fromEntries(properties.map(({ name, value }) => [name, value])),
    outgoing: referencesTo("outgoing"),
    dockers: [...pointsOf("dockers"), ...pointsOf("docker")],
    ...(upperLeft && lowerRight && { bounds: { upperLeft, lowerRight } }),
    ...(parent && { parent }),
    ...(target && { target }),
  };
}

/** Numbers between blanks, commas and "#". */
function toPoints(text: string): Point[] {
  // Empty parts are skipped, since a NaN from them would shift the pairing below.
  const numbers = text.split(/[\s,#]+/).flatMap((part) => (part ? Number.parseFloat(part) : []));
  // An odd last number gets y 0: "5 6 7" gives (5, 6) and (7, 0).
  return numbers.flatMap((x, index) => (index % 2 === 0 ? { x, y: numbers[index + 1] ?? 0 } : []));
}
