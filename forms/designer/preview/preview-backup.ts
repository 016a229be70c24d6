import { getNestedProperty, type JsonSchema } from "#forms/definition";
import type { FormHost, ItemManagerHooks } from "#forms/items";

export const PREVIEW_ITEM_ID = "preview";

const maskPlaceholder = "••••••••";

const isHidden = (value: unknown) => [value].flat().includes(maskPlaceholder);

export const isMasked = (property: JsonSchema) => getNestedProperty(property, "qvFormat.masked") === true;

interface PlainValue {
  propertyPath: string;
  rowIndex: string | undefined;
  value: unknown;
}

/**
 * Stands in for the service that masks values: keeps the last valid value of each masked field, and gives the form
 * a placeholder for it. The item manager asks for neither an invalid value nor a placeholder to be masked.
 */
export class PreviewBackup {
  readonly #values = new Map<string, PlainValue>();

  readonly #mask: ItemManagerHooks["maskDataCallback"] = (propertyPath, value, _pattern, _item, rowIndex) => {
    if (value === "" || value === null) return { isMasked: false };
    this.#values.set(keyOf(propertyPath, rowIndex), { propertyPath, rowIndex, value });
    return {
      isMasked: true,
      value: Array.isArray(value) ? value.map(() => maskPlaceholder) : maskPlaceholder,
    };
  };

  readonly hooks: Partial<ItemManagerHooks> = {
    maskDataCallback: this.#mask,
    onMaskedFieldChangeCallback: this.#mask,
    unmaskDataCallback: (propertyPath, _hidden, _pattern, _item, rowIndex) => ({
      value: this.#values.get(keyOf(propertyPath, rowIndex))?.value,
    }),
  };

  /** In clear mode no field is masked. Afterwards a value shows until it is edited or hidden again. */
  async setClearMode({ itemManager: manager }: FormHost, isClear: boolean): Promise<void> {
    const model = manager.models[PREVIEW_ITEM_ID];
    if (!model) return;
    Object.assign(model, { mode: isClear ? "clear" : "", metadata: {} });
    for (const { propertyPath, rowIndex, value } of this.#values.values())
      if (isHidden(manager.getValue(propertyPath, { rowIndex }, PREVIEW_ITEM_ID)))
        await manager.setValueInModel(propertyPath, value, { rowIndex }, PREVIEW_ITEM_ID, true);
    manager.populateMaskedMetadata(model.data, false, PREVIEW_ITEM_ID);
    await manager.sendMessageToUIRuntime({ type: "rebind", propertyPath: "*", itemId: PREVIEW_ITEM_ID });
  }
}

const keyOf = (propertyPath: string, rowIndex = "") => `${propertyPath} ${rowIndex}`;
