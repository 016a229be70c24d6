import type { FormControl } from "#forms/controls";
import type { JsonSchema } from "#forms/definition";
import type { ItemManager, ItemModel } from "#forms/items";
import type { ControlDefinition } from "#forms/protocol";
import type { ContextWith } from "../services/index.ts";

interface RuntimeForm {
  model: ItemModel;
  config: ControlDefinition;
  cssClass: string;
  schema: JsonSchema;
  additionalSchemas?: JsonSchema[];
}

/** Makes a form of the properties window on `manager`, in the designer's theme and language. */
export async function createRuntimeForm(
  context: ContextWith<"itemManagerHelper">,
  manager: ItemManager,
  { model, config, cssClass, schema, additionalSchemas }: RuntimeForm,
): Promise<FormControl> {
  const { root, sendMessageToRuntime } = await manager.createInstanceOfRuntime(
    manager.dataSource,
    model.id,
    model,
    config,
    cssClass,
    schema,
    ...context.itemManagerHelper.getFormSettings(additionalSchemas, "properties"),
  );
  manager.sendMessageToRuntime = sendMessageToRuntime;
  // The window scrolls as a whole, and a popup may be higher than its form.
  root.style.overflow = "visible";
  return root;
}
