import { writeDigits } from "#base/number";
import { distance, edgesOf, signedArea } from "../model/geometry.ts";
import type { Markup } from "../model/markup.ts";
import { outlineOf, toolOf } from "./registry.ts";

/** Units per inch, by system. */
export const takeoffUnits: Record<string, Record<string, number>> = {
  metric: { mm: 25.4, cm: 2.54, m: 0.0254 },
  imperial: { in: 1, ft: 1 / 12, yd: 1 / 36 },
};

/** Inches per page world unit. */
export const pageToInches = 1 / 72;

/** The sum of a takeoff definition's marks with its unit, such as "12.5 m²". */
export function formatMeasurement(definition: Markup, marks: Markup[]): string {
  const { measureType, system = "", units = "", scale = 1, precision = 1 } = definition;
  if (measureType === "count") return String(marks.length);
  const known = takeoffUnits[system]?.[units];
  const factor = pageToInches * scale * (known ?? 1);
  const total = marks.reduce((sum, mark) => sum + amountOf(mark), 0);
  const unit = known ? units : "in";
  const write = (amount: number) => writeDigits(amount.toFixed(precision), { decimals: precision });
  return measureType === "area"
    ? `${write(total * factor ** 2)} ${unit}²`
    : `${write(total * factor)} ${unit}`;
}

/** A mark's length or area in page units. */
function amountOf(mark: Markup): number {
  if (mark.type === "takeoffEllipse" && mark.matrix) {
    const { a, b, c, d } = mark.matrix;
    return (Math.PI / 4) * Math.abs(a * d - b * c);
  }
  const outline = outlineOf(mark);
  return toolOf(mark.type).measureType === "area"
    ? Math.abs(signedArea(outline))
    : edgesOf(outline, false).reduce((sum, [from, to]) => sum + distance(from, to), 0);
}
