/** The first design of a new form, and the runtime definition of a stored one. */
import {
  type Design,
  type DesignLocalizations,
  type ExportConfiguration,
  ExportJsonToRuntime,
  type FormDefinition,
  FormsCommon,
  getSchemaProperties,
  isBindableName,
  isNonEmptyString,
  isPropertyTypeSupported,
  isValidObject,
} from "#forms/definition";
import type { ControlDefinition } from "#forms/protocol";
import { getUploadPresets } from "../form-client-utils.ts";
import type { ScaffoldOptions, SchemaDefinition } from "../parameters.ts";
import {
  createCanvas,
  createControl,
  extractChildControls,
  getNumGridColumnsForControl,
  getNumGridRowsForControl,
} from "./design-builder.ts";

const DEFAULT_GRID_COLUMNS = 4;
const MAX_GRID_COLUMNS = 12;
const DEFAULT_FORM_COLUMNS = 2;

export interface DesignDefinition {
  defaultLocale: string;
  design: Design;
  designSchemaId: string;
  /**
   * Stays empty unless a table brings a delete column, whose title is translated for the supported
   * locales.
   */
  localizations: DesignLocalizations;
}

/** A canvas with one control for each property that a form can show. */
export function generateUIDesignDef(
  definition: SchemaDefinition,
  supportedLocales: readonly string[] = [],
  { gridColumnCount = 0, formColumnCount = 0, excludeEncryptedFields }: ScaffoldOptions = {},
): DesignDefinition {
  // A definition without a schema passes and gives the bare canvas, form container and grid.
  if (!isValidObject(definition)) throw new Error("Schema definition is invalid");
  const { defaultLocale } = definition;
  if (!isNonEmptyString(defaultLocale)) throw new Error("Default locale is required");
  // A request for 3 columns stands for the default.
  const isRequested = gridColumnCount > 0 && gridColumnCount !== 3;
  // Fractions are rounded up and the result is capped: 2.5 gives 3, 20 gives 12, while 0 or a
  // negative count gives 4.
  const gridColumns = isRequested
    ? Math.min(Math.ceil(gridColumnCount), MAX_GRID_COLUMNS)
    : DEFAULT_GRID_COLUMNS;
  // Can't exceed the grid: with one grid column, the default of 2 becomes 1.
  const formColumns = Math.min(
    formColumnCount > 0 ? Math.ceil(formColumnCount) : DEFAULT_FORM_COLUMNS,
    gridColumns,
  );
  const design = createCanvas(gridColumns);
  const localizations: DesignLocalizations = {};
  addUIDesignControls(
    design,
    definition,
    formColumns,
    localizations,
    supportedLocales,
    excludeEncryptedFields,
  );
  return { defaultLocale, design, designSchemaId: FormsCommon.designSchemaId, localizations };
}

/** Fills the design's last control, a grid, row by row. Controls of different heights never share a row. */
export function addUIDesignControls(
  { controls }: Design,
  { schema = {}, additionalSchemas }: SchemaDefinition,
  formColumns: number,
  localizations: DesignLocalizations,
  supportedLocales: readonly string[],
  excludeEncryptedFields?: boolean,
): void {
  // Must be read before the loop, which appends to the same list and so changes what is last.
  const grid = controls.at(-1)?.data;
  if (!grid) return;
  const gridColumns = grid.runtime.grid?.numberOfColumns ?? formColumns;
  // A height of 0 makes the first control with a real height open a row, which is still row 1
  // because 1 + 0 is 1.
  let [row, column, rowHeight] = [1, 1, 0];
  for (const [name, property] of getSchemaProperties(schema)) {
    if (!isBindableName(name) || !isPropertyTypeSupported(property, additionalSchemas)) continue;
    const model = createControl(name, property, schema, additionalSchemas, excludeEncryptedFields);
    // An encrypted property that is to be left out takes no place in the grid.
    if (!model) continue;
    const height = getNumGridRowsForControl(model);
    const width = Math.min(getNumGridColumnsForControl(model), gridColumns);
    // `formColumns` limits where a control may start, not how many share a row. With 2, controls
    // one column wide stand in pairs, but after one that is two wide `column` is 3 and the next
    // control wraps. The last test keeps a control from reaching beyond the grid's edge.
    if (height !== rowHeight || column > formColumns || column + width - 1 > gridColumns) {
      [row, column, rowHeight] = [row + rowHeight, 1, height];
    }
    const { runtime } = model.data;
    runtime.parentId = grid.id;
    // Both `End` members hold a span, not a line: a control two wide in column 3 gets start 3 and
    // end 2.
    runtime.gridChild = {
      gridRowStart: row,
      gridRowEnd: height,
      gridColumnStart: column,
      gridColumnEnd: width,
    };
    controls.push(model);
    // Runs after the push, so that a table's columns directly follow their table in the list. They
    // take no cells of this grid.
    extractChildControls(controls, model, localizations, supportedLocales);
    column += width;
  }
}

/** A form without a valid design gives an empty canvas. */
export function generateUIRuntimeDef(
  definition: FormDefinition,
  locale?: string,
  commonConfig?: ExportConfiguration,
): ControlDefinition {
  const { controls } = FormsCommon.generateLocalizedDesign(
    definition,
    locale,
    createCanvas(DEFAULT_GRID_COLUMNS),
  );
  const presets = getUploadPresets(commonConfig);
  return ExportJsonToRuntime.convertControlsToRuntime(controls, { controls: { upload: { presets } } });
}
