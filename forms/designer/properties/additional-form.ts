/** The host's own form, which the properties window shows with the canvas. */
import { isRecord } from "#base/json";
import type { FormControl } from "#forms/controls";
import type { JsonSchema } from "#forms/definition";
import { createFormHost, type ItemModel, type ProblemRequest, type ValueChange } from "#forms/items";
import type { ControlDefinition } from "#forms/protocol";
import type { ContextWith } from "../services/index.ts";
import { createRuntimeForm } from "./runtime-form.ts";

export interface AdditionalFormDefinition {
  /** Edited in place. */
  UIModel: ItemModel;
  UIConfig: ControlDefinition;
  UISchema: JsonSchema;
  UIAdditionalSchemas?: JsonSchema[];
  afterValueChangeCallback?(...change: ValueChange): unknown;
}

export const isAdditionalForm = (value: unknown): value is AdditionalFormDefinition =>
  isRecord(value) && [value.UIModel, value.UIConfig, value.UISchema].every(isRecord);

/** The host's validator checks the whole model once, and then each change. */
export async function createAdditionalForm(
  context: ContextWith<"itemManagerHelper">,
  definition: AdditionalFormDefinition,
): Promise<FormControl> {
  const {
    UIModel: model,
    UIConfig: config,
    UISchema: schema,
    UIAdditionalSchemas: additionalSchemas,
  } = definition;
  const { itemManager, validate } = createFormHost({
    schema: {},
    itemId: model.id,
    dataSource: "kzrd-additional-form",
    hooks: { afterValueChangeCallback: (...change) => definition.afterValueChangeCallback?.(...change) },
  });
  itemManager.postMessageToClient = async ({ type, data }) => {
    await new Promise((resolve) => setTimeout(resolve));
    if (type !== "getProblemsInModelData") return undefined;
    const current = (data as ProblemRequest).model;
    return context.itemManagerHelper.validateModelData(schema, model.id, additionalSchemas, current);
  };
  const form = { model, config, cssClass: "kzrd-form-properties", schema, additionalSchemas };
  const root = await createRuntimeForm(context, itemManager, form);
  void validate();
  return root;
}
