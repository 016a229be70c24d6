/** The pane of the selected controls' own settings. */
import { type JsonRecord, readList } from "#base/json";
import {
  type DesignControl,
  deepCopy,
  FormsConfig,
  getNestedProperty,
  isValidPropertyName,
} from "#forms/definition";
import { type ControlDefinition, parentPath } from "#forms/protocol";
import { announceMisfits, openAddColumnsDialog, resolveStaleConstraints } from "../dialogs/index.ts";
import { isNumericControlType } from "../schema/index.ts";
import type { DesignerContext } from "../services/index.ts";
import { getChoices, isSettingShown, usesFreeText } from "./control-rules.ts";
import {
  addLimit,
  getCommonDefinition,
  getPropertyPaths,
  mapFields,
  type Pane,
  setNestedProperty,
  withoutEmptyEntries,
} from "./pane.ts";
import { PropertiesPaneConfigService } from "./pane-config-service.ts";

/** The numbers that a control can't do without. An emptied field gets its value back. */
const mandatoryNumber = /\.(numberOfColumns|tabs|gap|padding|maxFileCount|maxFileSize)$/;

/** The first control is the current one. Nothing if its type has no pane. */
export function createControlPane(context: DesignerContext, controls: DesignControl[]): Pane | undefined {
  const { baseSchemaService, itemManagerHelper: helper } = context;
  const [control] = controls;
  const [current, ...others] = controls.map((selected) => describeControl(context, selected));
  if (!control || !current) return undefined;
  return {
    itemId: control.id,
    definition: getCommonDefinition(current, others),
    data: current.data,
    schema: baseSchemaService.getDesignerControl(),
    additionalSchemas: getSchemas(context, control),
    // A link has a color for each of its states.
    hiddenPaths: controls.some(({ runtime }) => runtime.type === "link") ? ["runtime.label.font.color"] : [],
    renderKey: [control.runtime.type, control.runtime.dataType],
    getOptions: (request) =>
      getChoices(context, control, request.data.propertyPath) ??
      helper.itemManager.beforeOpenDropdownInterceptor?.(request, control.id, []),
    async store(path, value, transactionId) {
      if (value === null && mandatoryNumber.test(path)) return undefined;
      for (const selected of controls) await storeSetting(context, selected, path, value, transactionId);
      return undefined;
    },
    press: (name) => name === "addColumns" && openAddColumnsDialog(context, control),
  };
}

/** The minimum and the maximum value limit each other, and the default has to lie between them. */
function getSchemas(
  { baseSchemaService, configurationManager, formSchemaManager }: DesignerContext,
  control: DesignControl,
) {
  const { dataType, minValue, maxValue } = control.runtime;
  const schemas = baseSchemaService.getAllSchemas(configurationManager.presetsForFileUpload());
  if (!isNumericControlType(dataType)) return schemas;
  const defaults = withoutEmptyEntries([formSchemaManager.getSettings(control).default].flat()) as unknown[];
  const withDefaults = (limit: unknown) => [limit ?? [], defaults].flat().map(Number);
  addLimit(schemas[0], "minValue", "qvMaximum", Math.min(...withDefaults(maxValue)));
  addLimit(schemas[0], "maxValue", "qvMinimum", Math.max(...withDefaults(minValue)));
  return schemas;
}

function describeControl(context: DesignerContext, control: DesignControl) {
  const stored = new PropertiesPaneConfigService(context).getPropertiesConfig(control.runtime);
  if (!stored) return undefined;
  const definition = mapFields(stored, (field) => adaptField(context, control, field));
  const data: JsonRecord = {};
  for (const path of getPropertyPaths(definition))
    setNestedProperty(data, path, deepCopy(readSetting(context, control, path)));
  return { definition, data };
}

function adaptField(context: DesignerContext, control: DesignControl, field: ControlDefinition) {
  const path = field.propertyPath;
  if (!path) return field;
  if (!path.split(".").every(isValidPropertyName) || !isSettingShown(context, control, path))
    return undefined;
  const inheritsColumns =
    control.runtime.type !== "canvas" && control.designer.grid?.inheritParentColumnCount === true;
  return path === "designer.grid.numberOfColumns" && inheritsColumns ? { ...field, disabled: true } : field;
}

/** The stored value, or what is in effect without one. */
function readSetting(context: DesignerContext, control: DesignControl, path: string): unknown {
  const value = getNestedProperty(control, path);
  if (path === "runtime.displayName") return context.availableComponents.getDisplayName(control);
  if (path === "runtime.input.alignment") return value || "start";
  if (path === "runtime.input")
    return {
      ...FormsConfig.getFontConfig(),
      ...control.runtime.input,
      alignment: control.runtime.input?.alignment || "start",
    };
  // Stands for the control's own extensions, which have a field of their own.
  if (path === "runtime.fileUpload.presets") return readList(value).filter((preset) => preset !== "custom");
  if (path === "runtime.border") return value ?? FormsConfig.getBorderConfig();
  if (path.endsWith(".font")) return value ?? FormsConfig.getFontConfig();
  if (path !== "designer.grid.numberOfColumns" || value) return value;
  const [child] = context.itemManagerHelper.getConfigsByParentId(control.id);
  return child && (child.runtime.grid?.numberOfColumns ?? readSetting(context, child, path));
}

async function storeSetting(
  context: DesignerContext,
  control: DesignControl,
  path: string,
  value: unknown,
  transactionId: string,
): Promise<void> {
  const change = (path: string, value: unknown) =>
    context.itemManagerHelper.change(path, value, control.id, transactionId);
  if (path === "runtime.tabs") {
    const removed = context.itemManagerHelper.getConfigsByParentId(control.id).slice(Number(value));
    const ids = removed.map(({ id }) => id);
    if (!(await resolveStaleConstraints(context, ids, transactionId))) return;
  }
  const previous = getNestedProperty(control, path);
  const empty = Array.isArray(previous) ? [] : typeof previous === "string" ? "" : null;
  // An element reacts to the change of a setting, not to that of the record which holds it.
  const holder = parentPath(path);
  if (holder && !getNestedProperty(control, holder))
    await change(holder, readSetting(context, control, holder) ?? {});
  // Where the host allows no choice, the flag follows the field that is shown.
  if (/^runtime\.urlControl\.\w+Url$/.test(path))
    await change("runtime.urlControl.useFreeText", usesFreeText(context, control));
  const isType = path === "runtime.type" || path === "runtime.dataType";
  const misfits = isType ? context.constraintsManager.getPathsWithMisfits() : [];
  await change(path, withoutEmptyEntries(value) ?? empty);
  if (!isType) return;
  await change("runtime.displayName", context.availableComponents.getDisplayName(control));
  announceMisfits(context, misfits);
}
