/** The fields and groups of fields from which the built-in panes are composed. */
import type { ControlDefinition } from "#forms/protocol";
import type { DesignerStrings } from "../services/index.ts";

/**
 * Ties each label to a key of the designer's strings, so a misspelled key fails to compile.
 */
type LabelKey = keyof DesignerStrings["propertiesPane"];

/** Stands in a `textStyle` for the icon of the selected control. */
export const ICON_TOKEN = "c61915ddf2974a55bc83fcbcd76f8e8a";

/** A placeholder for a string of the section "propertiesPane". */
const reference = (key: LabelKey): string => `this.localeData.${key}`;

/**
 * `more` is spread last and not merged in depth: a `label` in it replaces the whole label. This is
 * why `toggle` repeats the text next to the position and width.
 */
export function field(type: string, propertyPath: string, label: LabelKey, more?: ControlDefinition) {
  return { type, propertyPath, label: { text: reference(label) }, ...more };
}

export const text = (path: string, label: LabelKey) => field("text-box", path, label);
export const select = (path: string, label: LabelKey) => field("select-box", path, label);
export const color = (path: string, label: LabelKey) => field("color-select", path, label);
export const font = (path: string, label: LabelKey) => field("font", path, label);
export const number = (path: string, label: LabelKey) =>
  field("text-box", path, label, { dataType: "number" });

/**
 * An entry in `more` wins over the data type and placeholder given here.
 */
export const integer = (path: string, label: LabelKey, more?: ControlDefinition) =>
  field("text-box", path, label, { dataType: "integer", placeholder: "", ...more });

/** The label's width lines the switches up at the end. */
export const toggle = (path: string, label: LabelKey, more?: ControlDefinition) =>
  field("toggle-switch", path, label, {
    label: { text: reference(label), position: "row", width: "calc(100% - 56px)" },
    ...more,
  });

/** A press reaches the pane under the name `label`. */
export const button = (label: LabelKey) =>
  field("button", "", label, { name: label, class: "kzr-button-secondary" });

/**
 * Has no property path, as it only shows text and holds no value.
 */
export const heading = (label: LabelKey) => field("label", "", label, { labelStyle: "font-weight: bold;" });

/**
 * `style` follows the fixed declarations, so it can override them, for example with another font
 * size.
 */
export const note = (label: LabelKey, style = "") =>
  field("label", "", label, { labelStyle: `font-size: 12px; white-space: normal; ${style}` });

/**
 * Both ends are valid, so 1 and 12 are accepted, while 0 and 13 are refused.
 */
export const columnCount = (path: string) => integer(path, "numberOfColumns", { minValue: 1, maxValue: 12 });

/**
 * The padding at the start keeps the text clear of the icon. The label is hidden but still carries
 * its text.
 */
export const displayName = {
  type: "text-box",
  propertyPath: "runtime.displayName",
  label: { text: reference("controlType"), show: false },
  readOnly: true,
  textStyle: `padding-inline-start: 32px; background-image: ${ICON_TOKEN}; background-position: var(--start-side) center; background-repeat: no-repeat;`,
};

export const controlType = select("runtime.type", "controlType");
export const labelText = text("runtime.label.text", "labelText");
export const labelFont = font("runtime.label.font", "labelFont");
export const showLabel = toggle("runtime.label.show", "showLabel");
export const tooltip = text("runtime.tooltip", "instructionsTooltip");
export const imageAddress = text("runtime.imageData", "uri");
export const backgroundColor = color("runtime.backgroundColor", "backgroundColor");
const border = field("border-picker", "runtime.border", "border");
export const headerTitle = text("runtime.title.text", "headerTitle");
export const autoComplete = field("type-ahead", "runtime.autoCompleteToken", "autoCompleteToken");
export const inputFont = font("runtime.input", "inputFont");
const maxRows = integer("runtime.section.rowsToDisplay", "maxRowsToDisplay");

export const label = [
  labelText,
  showLabel,
  select("runtime.label.position", "labelPosition"),
  select("runtime.label.alignment", "labelAlignment"),
];

export const placeholder = [
  toggle("runtime.useDefaultPlaceholder", "useDefaultPlaceholder"),
  text("runtime.placeholder", "placeHolderText"),
];

/**
 * The label's font is listed here and not in `label`, so a pane that uses both groups has it once.
 */
export const inputLook = [select("runtime.input.alignment", "inputAlignment"), labelFont, inputFont];

export const range = [number("runtime.minValue", "minValue"), number("runtime.maxValue", "maxValue")];

export const header = [headerTitle, toggle("runtime.title.show", "showHeader")];

export const columns = [
  toggle("designer.grid.inheritParentColumnCount", "inheritParentColumnCount"),
  columnCount("designer.grid.numberOfColumns"),
];

export const height = [toggle("runtime.autoHeight", "autoHeight"), maxRows];

export const frame = [backgroundColor, border];

/**
 * Adds the switch that hides the border to the fields of `frame`.
 */
export const optionalFrame = [backgroundColor, toggle("runtime.noBorder", "hideBorder"), border];

export const action = [text("runtime.name", "name"), toggle("runtime.disabled", "disabled")];

/**
 * The last two fields have the same label but write to different properties, one for a picked
 * address and one for a typed one.
 */
export const address = [
  toggle("runtime.urlControl.useFreeText", "useFreeText"),
  select("runtime.urlControl.pickerUrl", "uri"),
  text("runtime.urlControl.freeTextUrl", "uri"),
];

export const security = [
  heading("securitySettings"),
  note("securityWarningMessage"),
  select("runtime.urlControl.referrerPolicy", "referrerPolicy"),
];

/** A form with the fields one below the other. The ids are unique within it, and the same on each call. */
export function stack(fields: readonly ControlDefinition[], grid?: ControlDefinition): ControlDefinition {
  // A letter and 31 hexadecimal digits make 32 characters, so index 10 gives "f", thirty zeros and
  // "a". Fields start with "f", the form and its grid with "a", so they can't collide.
  const id = (prefix: string, index: number) => prefix + index.toString(16).padStart(31, "0");
  // The clone keeps forms apart: constants such as `labelText` are used in several panes, and a
  // change in one form would otherwise show in the others. The id and the position come after the
  // spread and replace any that the definition has. Index 0 goes to row 1, as grid lines count
  // from 1.
  const controls = fields.map((definition, index) => ({
    ...structuredClone(definition),
    id: id("f", index),
    gridColumnStart: 1,
    gridColumnEnd: 1,
    gridRowStart: index + 1,
    gridRowEnd: 1,
  }));
  // `grid` may override the number of columns or the rows, but not the controls, which come last.
  // A `grid` key within it replaces the gap and the row template together. `rows` is a constant
  // declared below, so `stack` can't be called before this module has loaded.
  return {
    type: "form-container",
    id: id("a", 0),
    controls: [
      { type: "responsive-form-grid", id: id("a", 1), numberOfColumns: 1, ...rows(1), ...grid, controls },
    ],
  };
}

/** The grid adds further rows by itself. */
export const rows = (count: number) => ({
  grid: { gap: 20, gridTemplateRows: Array(count).fill("auto").join(" ") },
});
