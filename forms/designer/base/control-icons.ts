/** The icons of the control types, for the palette and the property panes. */

import type { ControlStyles } from "#forms/controls";
import { isNumericControlType } from "../schema/index.ts";

const box = "M1.5 4.5h13v7h-13z";
const square = "M2 2h12v12H2z";
const page = "M1.5 2.5h13v11h-13z";
const calendar = "M2 3.5h12V14H2zM2 6.5h12M5 2v3M11 2v3";
const integer = "M6.5 2.5 5 13.5M11 2.5l-1.5 11M3 6h10.5M2.5 10H13";
const decimal = "M2 6l1.5-1.5v7M6.5 11.5h.01M9 6.5a2.25 2.25 0 0 1 4.5 0v3a2.25 2.25 0 0 1-4.5 0z";

/** Outlines on a grid of 16 by 16, by control type or data type. */
const outlines: Record<string, string> = {
  accordion: "M2 2h12v2.5H2zM2 6.5h12V14H2zM2 9h12",
  "action-bar": `${box}M4.5 8h.01M8 8h.01M11.5 8h.01`,
  bigint: integer,
  button: "M4 4.5h8a3.5 3.5 0 0 1 0 7H4a3.5 3.5 0 0 1 0-7zM5.5 8h5",
  canvas: page,
  "check-box": `${square}M5 8l2 2.5 4-5`,
  "combo-box": `${box}M4 6.5v3M9.5 7.25 11 8.75l1.5-1.5`,
  "control-container": `${page}M1.5 5.5h13`,
  currency: "M1.5 4h13v8h-13zM8 6.25a1.75 1.75 0 1 0 .01 0M4 8h.01M12 8h.01",
  date: calendar,
  datetime: `${calendar}M8 8.5v2l1.5 1`,
  decimal,
  "form-container": "M3 1.5h10v13H3zM5.5 5h5M5.5 8h5M5.5 11h3",
  "h-flex": `${page}M6 2.5v11M10 2.5v11`,
  iframe: `${page}M6 6 4 8l2 2M10 6l2 2-2 2`,
  image: `${page}M1.5 11.5 6 7l4 4 1.5-1.5 3 3M11 5.5h.01`,
  "image-button":
    "M5 2h6a3 3 0 0 1 3 3v6a3 3 0 0 1-3 3H5a3 3 0 0 1-3-3V5a3 3 0 0 1 3-3zM4.5 11 7 7.5l2.5 3.5M10.5 5.5h.01",
  integer,
  label: "M3.5 13.5 8 2.5l4.5 11M5 10h6",
  link: "M6.5 9.5l3-3M7 4.5l1-1a3.18 3.18 0 0 1 4.5 4.5l-1 1M9 11.5l-1 1A3.18 3.18 0 0 1 3.5 8l1-1",
  "multi-select": "M1.5 4 3 5.5l2.5-3M1.5 11 3 12.5l2.5-3M8 4h6.5M8 11h6.5",
  number: decimal,
  numeric: integer,
  "radio-group": "M8 2a6 6 0 1 0 .01 0M8 6.5a1.5 1.5 0 1 0 .01 0",
  "responsive-form-grid": `${square}M8 2v12M2 8h12`,
  "richtext-editor": "M2 2.5h6M5 2.5v6M10.5 5H14M10.5 8.5H14M2 13h12",
  section: `${page}M1.5 7h13M10.5 4.25l1 1 1-1`,
  "select-box": `${box}M9.5 7.25 11 8.75l1.5-1.5`,
  separator: "M1.5 8h13",
  "simple-list": "M2 2.5h4v4H2zM2 9.5h4v4H2zM8.5 4.5H14M8.5 11.5H14",
  table: `${page}M1.5 6h13M1.5 9.75h13M6 6v7.5`,
  tabs: "M1.5 13.5v-11h5v3h8v8zM6.5 2.5h4.5v3",
  "text-area": `${page}M4 5.5h8M4 8h8M4 10.5h4`,
  "text-box": `${box}M4 6.5v3`,
  "toggle-switch": "M5 4.5h6a3.5 3.5 0 0 1 0 7H5a3.5 3.5 0 0 1 0-7zM11 6.75a1.25 1.25 0 1 0 .01 0",
  upload: "M8 10.5v-8M5 5.5l3-3 3 3M2.5 10.5v3h11v-3",
  "user-control": "M8 2a2.75 2.75 0 1 0 .01 0M2.5 14c.5-3 2.5-4.25 5.5-4.25S13 11 13.5 14",
  "v-flex": `${page}M1.5 6.2h13M1.5 9.8h13`,
};

/** The gray shows on light and dark themes. */
const toImage = (outline: string) =>
  `url("data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" width="20" height="20" viewBox="0 0 16 16"><path d="${outline}" fill="none" stroke="#7c8696" stroke-width="1.1" stroke-linecap="round" stroke-linejoin="round"/></svg>`,
  )}")`;

/** Declares the icons. They are variables, since the style texts of a form can't hold addresses. */
export const controlIcons: ControlStyles = {
  base: `:host { ${Object.entries(outlines)
    .map(([name, outline]) => `--kzrd-icon-${name}: ${toImage(outline)};`)
    .join("")} }`,
};

/** The CSS image of a control, within a panel whose styles include `controlIcons`. Dates and numbers have their own. */
export function getControlImageCSS({ type, dataType = "" }: { type: string; dataType?: string }): string {
  const name = dataType === "date" || isNumericControlType(dataType) ? dataType : type;
  return `var(--kzrd-icon-${Object.hasOwn(outlines, name) ? name : "canvas"})`;
}
