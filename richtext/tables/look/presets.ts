import type { Choice } from "../dialog.ts";

/** Choices whose label is the capitalized value. Labels of choices aren't translated. */
export const choicesOf = (...values: string[]): Choice[] =>
  values.map((value) => ({ value, label: value.charAt(0).toUpperCase() + value.slice(1) }));

/** A table has the class `table-<value>`. */
export const tableStylePresets = choicesOf(
  "default",
  "minimal",
  "bordered",
  "striped",
  "hover",
  "compact",
  "elegant",
  "modern",
);

/** A table has the class `theme-<value>`. */
export const tableThemePresets = choicesOf("light", "dark", "blue", "green", "purple", "orange");

export const horizontalAlignOptions = choicesOf("left", "center", "right", "justify");
export const verticalAlignOptions = choicesOf("top", "middle", "bottom");
export const borderStyleOptions = choicesOf("none", "solid", "dashed", "dotted", "double");

export const borderWidthOptions: Choice[] = [
  { value: "1px", label: "Thin" },
  { value: "2px", label: "Medium" },
  { value: "3px", label: "Thick" },
  { value: "4px", label: "Extra Thick" },
];

/** The names of viewport widths in pixels, rising. A table has the class `breakpoint-<width>`. */
export const breakpoints = new Map([
  [320, "Mobile Small"],
  [480, "Mobile"],
  [640, "Mobile Large"],
  [768, "Tablet"],
  [1024, "Tablet Large"],
  [1280, "Desktop"],
  [1440, "Desktop Large"],
  [1536, "Desktop XL"],
  [1920, "Desktop 2XL"],
  [2560, "Desktop 3XL"],
]);

export const defaultBreakpoint = 768;
