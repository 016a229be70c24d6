/** Builds and updates the controls of a design outside any designer, from the designer's own catalogue. */
import {
  ControlConfigBuilder,
  type ControlModel,
  ControlTypeMapper,
  type Design,
  type DesignControl,
  type DesignLocalizations,
  FormsCommon,
  getMember,
  isEncrypted,
  isRequired,
  type JsonSchema,
  withoutEncrypted,
} from "#forms/definition";
import type { PartialConfiguration } from "#forms/designer";
import strings from "#locales/ui-designer.en.json" with { type: "json" };

const { toModel } = FormsCommon;
const texts = strings.designerControlToolBoxControls;
let palette = ControlConfigBuilder.buildAvailableComponents(texts);

/** The controls that the page's clients build from now on are those of a designer with this configuration. */
export function rebuildCatalogue(configuration: PartialConfiguration): void {
  const alignments = configuration.designer?.mainWindow?.properties?.numericInputAlignment;
  palette = ControlConfigBuilder.buildAvailableComponents(texts, (_type, dataType = "") =>
    getMember(alignments, dataType) === "start" ? "start" : "end",
  );
}

/** The design of an empty form: the canvas, a form container in it, and a grid in that. */
export function createCanvas(columns: number): Design {
  const { createFormControlConfig, addDesignerGridConfig, updateResponsiveFormsGridConfig } =
    ControlConfigBuilder;
  const canvas = createFormControlConfig("canvas", true, "Canvas");
  const form = createFormControlConfig("form-container", true, "Form control");
  const grid = createFormControlConfig("responsive-form-grid", true, "Grid container");
  for (const container of [canvas, form]) {
    addDesignerGridConfig(container, columns).runtime.rearrangeControlsForSmallScreens = true;
  }
  form.runtime.parentId = canvas.id;
  updateResponsiveFormsGridConfig(grid, columns).runtime.parentId = form.id;
  return { controls: [canvas, form, grid].map(toModel) };
}

/** A table holds its columns until `extractChildControls` takes them out. */
export function createControl(
  propertyPath: string,
  property: JsonSchema,
  parentSchema: JsonSchema,
  additionalSchemas: JsonSchema[] = [],
  excludeEncryptedFields = false,
): ControlModel | undefined {
  if (excludeEncryptedFields && isEncrypted(property)) return undefined;
  const control = ControlTypeMapper.getControlFromSchemaProperty(
    propertyPath,
    property,
    isRequired(parentSchema, ControlTypeMapper.getPropertyNameFromPropertyPath(propertyPath)),
    parentSchema.$id,
    palette,
    {
      additionalSchemas: excludeEncryptedFields ? additionalSchemas.map(withoutEncrypted) : additionalSchemas,
    },
  );
  for (const { runtime } of [control, ...(control.runtime.table?.columns ?? [])]) {
    if (runtime.propertyPath)
      runtime.displayName = (runtime.label ?? runtime.title)?.text ?? runtime.displayName;
    // The schema has the limits; those of the catalogue would refuse negative numbers.
    delete runtime.minValue;
    delete runtime.maxValue;
  }
  return toModel(control);
}

/** Moves a table's columns to the end of `list`, and translates the title of its delete column. */
export function extractChildControls(
  list: ControlModel[],
  { data: table }: ControlModel,
  localizations: DesignLocalizations,
  supportedLocales: readonly string[],
): void {
  for (const column of ControlConfigBuilder.extractColumns(table)) {
    list.push(toModel(column));
    if (ControlConfigBuilder.isDeleteColumn(column))
      ControlConfigBuilder.setLocalizationsForDeleteColumn(
        localizations,
        supportedLocales,
        column.runtime.parentId,
      );
  }
}

export const getNumGridRowsForControl = ({ data }: ControlModel): number =>
  ControlConfigBuilder.getRowDropSize(data);

export const getNumGridColumnsForControl = ({ data }: ControlModel): number =>
  ControlConfigBuilder.getColumnDropSize(data);

/**
 * Brings a control in line with the one generated from its changed property. Its id, parent and place stay, and so
 * does every text that the user has changed from what `oldProperty` gave it.
 */
export function updateControl(
  existing: ControlModel,
  generated: ControlModel,
  oldProperty: JsonSchema,
): ControlModel {
  const { runtime, designer } = existing.data;
  const fresh = generated.data.runtime;
  const oldTitle =
    oldProperty.title ?? ControlTypeMapper.getPropertyNameFromPropertyPath(runtime.propertyPath);
  const follows = (text: string | undefined, source: string | undefined) => !text || text === source;

  if (follows(runtime.label?.text, oldTitle))
    runtime.label = fresh.label && { ...fresh.label, ...runtime.label, text: fresh.label.text };
  if (runtime.title && fresh.title && follows(runtime.title.text, oldTitle))
    runtime.title.text = fresh.title.text;
  if (follows(runtime.displayName, oldTitle)) runtime.displayName = fresh.displayName;
  if (follows(runtime.placeholder, oldProperty.qvFormat?.placeholder))
    runtime.placeholder = fresh.placeholder;
  if (follows(runtime.tooltip, oldProperty.qvFormat?.tooltip)) runtime.tooltip = fresh.tooltip;

  if (runtime.type !== fresh.type) adoptTypeSettings(existing.data, generated.data);
  const { type, dataType, readOnly, repeating, required } = fresh;
  Object.assign(runtime, { type, dataType, readOnly, repeating, required });
  designer.allowHeightToBeResized = generated.data.designer.allowHeightToBeResized;
  return existing;
}

/** Adds the settings that the new type needs and the old one lacks. */
function adoptTypeSettings({ runtime, designer }: DesignControl, generated: DesignControl): void {
  for (const [name, value] of Object.entries(generated.runtime)) runtime[name] ??= value;
  const { user, table, maxSnapRows } = generated.runtime;
  Object.assign(runtime, { user, table, maxSnapRows });
  Object.assign(designer, generated.designer);
}
