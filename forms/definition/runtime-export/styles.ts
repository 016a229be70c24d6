/** Turns the border and font records of a design into the CSS declaration texts that the controls read. */
import type { DesignControl, RuntimeSettings } from "../record/design-control.ts";

type Border = NonNullable<RuntimeSettings["border"]>;
type Font = NonNullable<RuntimeSettings["input"]>;
type Label = NonNullable<RuntimeSettings["label"]>;

/** Left and right follow the writing direction. */
const sides = [
  ["onTop", "border-top"],
  ["onLeft", "border-inline-start"],
  ["onRight", "border-inline-end"],
  ["onBottom", "border-bottom"],
] as const;

/** The empty text leaves the control its own border. Null stands for no border record, or no side that is on. */
export function getRuntimeBorderStyles(control: DesignControl, border?: Partial<Border>): string | null {
  if (control.runtime.noBorder === true) return "border: 0 transparent;";
  if (!border) return null;
  const { width, style, color } = border;
  const line = `${width?.value || 1}${width?.unit || "px"} ${style || "solid"} ${color || "var(--kzr-container-border-color)"}`;
  if (hasAllSides(border)) return width?.value || style || color ? `border: ${line};` : "";
  return sides.map(([side, name]) => (border[side] ? `${name}: ${line};` : "")).join("") || null;
}

export const hasAllSides = (border: Partial<Border>): boolean => sides.every(([side]) => border[side]);

export function processLabelStyle(
  control: DesignControl,
  defaultSize: string,
  label?: Partial<Label>,
): string | null {
  if (!control.runtime.label) return null;
  const alignment = label?.alignment === "start" ? "" : label?.alignment;
  return getFontStyle({ ...label?.font, size: label?.font?.size || defaultSize, alignment });
}

export function getFontStyle(font?: Partial<Font> | null): string | null {
  if (!font) return null;
  const declarations = Object.entries({
    "font-size": font.size,
    "text-align": font.alignment,
    color: font.color,
    "font-style": font.style,
    "text-decoration": font.decoration,
    "font-weight": font.weight,
    "font-family": font.family,
  });
  return declarations.map(([name, value]) => (value ? `${name}: ${value};` : "")).join("") || null;
}
