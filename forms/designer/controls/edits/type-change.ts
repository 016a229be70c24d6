/** What else changes when the user gives a control another type or data type. */
import { type DesignControl, FormsConfig } from "#forms/definition";
import { doesControlSupportsPrecision, isNumericControlType } from "../../schema/index.ts";
import type { ContextWith } from "../../services/index.ts";
import { getInnerGrid } from "./panes.ts";
import { resizeControl } from "./placements.ts";

/**
 * The row count ends up in `gridRowEnd`, which holds a span and not a line number: 2 means two
 * rows high, wherever the control starts.
 */
interface TypeSettings {
  rows: number;
  /** By path. */
  values: Record<string, unknown>;
}

/**
 * The free case writes null instead of leaving the path out, so that a limit of one row set for an
 * earlier type doesn't outlive the change.
 */
const height = (isFixed: boolean) => ({
  "designer.allowHeightToBeResized": !isFixed,
  "runtime.maxSnapRows": isFixed ? 1 : null,
});

/**
 * Chosen by the type that the config holds at the time of the call, so the new type must be in
 * place before. Types without settings of their own give undefined, and `changeType` then leaves
 * the control as it is.
 */
function getTypeSettings({ runtime }: DesignControl): TypeSettings | undefined {
  switch (runtime.type) {
    case "section":
      return {
        rows: 1,
        values: {
          ...height(true),
          "runtime.title.show": true,
          "runtime.noMargin": false,
          "runtime.noBorder": false,
          "runtime.border": FormsConfig.getBorderConfig(),
          "runtime.grid": FormsConfig.getGridConfig(),
          "runtime.section": FormsConfig.getSectionConfig(),
        },
      };
    case "control-container":
      return {
        rows: 4,
        values: { ...height(false), "runtime.height.value": "256", "runtime.section": { rowsToDisplay: 4 } },
      };
    case "text-box":
      return { rows: 1, values: { ...height(true), "runtime.dataType": "string" } };
    case "text-area":
      return { rows: 2, values: height(false) };
    default:
      return undefined;
  }
}

export async function changeType(
  context: ContextWith<"itemManagerHelper">,
  config: DesignControl,
  transactionId: string,
) {
  const helper = context.itemManagerHelper;
  const settings = getTypeSettings(config);
  if (!settings) return;
  // `createContainer` sets the padding of its inner grid to 0. A section gets the default back, on
  // the grid's own id and not on the section's. For other types this is false, which `Promise.all`
  // passes over.
  const grid = config.runtime.type === "section" && getInnerGrid(helper, config);
  // The changes start together under one transaction id, so none may rely on the result of
  // another. A control that becomes a text area gets a span of 2, a resizable height and no row
  // limit.
  await Promise.all([
    ...Object.entries(settings.values).map(([path, value]) =>
      helper.change(path, value, config.id, transactionId),
    ),
    grid &&
      helper.change("runtime.grid.padding", FormsConfig.getGridConfig().padding, grid.id, transactionId),
    resizeControl(helper, config, { gridRowEnd: settings.rows }, transactionId),
  ]);
}

/** Precision, scale and default belong to the property, which follows its control's type by itself. */
export async function handleNumericTypeChange(
  {
    itemManagerHelper: helper,
    configurationManager,
  }: ContextWith<"configurationManager" | "itemManagerHelper">,
  config: DesignControl,
  transactionId: string,
): Promise<void> {
  const { type, dataType, input, maxValue } = config.runtime;
  if (!isNumericControlType(dataType)) return;
  const change = (path: string, value: unknown) => helper.change(path, value, config.id, transactionId);
  // Only an integer ends where numbers become inexact.
  if (dataType !== "integer" && maxValue === Number.MAX_SAFE_INTEGER) await change("runtime.maxValue", null);
  const usesDefault = doesControlSupportsPrecision(dataType);
  // The computed placeholder must go before it could pass for a text of the user's.
  if (!usesDefault) await change("runtime.placeholder", "");
  // Unlike in `changeType`, each change waits for the one before. The default text is asked for
  // only once the flag is stored, and a control without one gets an empty text.
  await change("runtime.useDefaultPlaceholder", usesDefault);
  if (usesDefault) await change("runtime.placeholder", helper.getDefaultPlaceholder(config) ?? "");
  // Controls without input settings have no alignment to adapt.
  if (input)
    await change("runtime.input.alignment", configurationManager.getNumericInputAlignment(type, dataType));
}
