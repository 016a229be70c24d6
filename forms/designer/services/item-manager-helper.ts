import {
  type ControlModel,
  type DesignControl,
  FormsCommon,
  getNestedProperty,
  type JsonSchema,
  type QvFormat,
} from "#forms/definition";
import type { UndoEntry, ValueChange } from "#forms/items";
import { joinPath, parentPath } from "#forms/protocol";
import type { DesignerContext } from "./context.ts";
import { doesControlSupportsPrecision, doesControlSupportsScale } from "./control-types.ts";
import { FormChannel } from "./form-channel.ts";
import {
  extractLocalizedPropertyFromSchemaPropertyObject,
  getTextKey,
  type LocalizableKey,
  setLocalizedDesignProperty,
  type TextKey,
} from "./localizable-texts.ts";
import { getPaneOptions } from "./pane-options.ts";

/** What the form schema and the model schema say of one property. */
export interface PropertySchemas {
  formSchemaId?: string;
  formSchemaProperty?: JsonSchema;
  modelSchemaId?: string;
  modelSchemaProperty?: JsonSchema;
  modelSchema?: JsonSchema;
}

/**
 * The designer's one service over its item manager. To the models and forms of its base classes it adds what
 * concerns controls: it tells their elements of changes, and keeps their texts in step with the form locale.
 */
export class ItemManagerHelper extends FormChannel {
  /** Quick presses of undo wait for each other. */
  #lastStep: Promise<void> = Promise.resolve();

  constructor(context: DesignerContext) {
    super(context);
    this.addHooks({
      afterValueChangeCallback: (...change) => this.#valueChanged(change),
      beforeOpenDropdownInterceptor: ({ data }, itemId) => {
        const control = this.getConfig(itemId);
        return control && getPaneOptions(context, data.propertyPath, control);
      },
      unsavedChangesCallback: () => this.notifyDesignChanged(),
    });
  }

  /** Never replaces a model, since elements and panes hold references to its data. */
  addModelToItemStateAndActiveForm(model: ControlModel, id = model.id, rootSchema?: JsonSchema): void {
    if (this.doesModelExist(id)) {
      console.error(
        "Cannot overwrite something that already exists in item manager as this would break object reference if this is intentional, intentionally delete the model 1st",
      );
      return;
    }
    this.addModelToItemState(model, id, rootSchema);
    if (model.data.runtime.parentId) this.notifyDesignChanged();
  }

  /** Caches the schemas that the panes refer to, with the current texts and upload presets. */
  addBaseSchemas(): void {
    const { baseSchemaService, configurationManager } = this.context;
    for (const schema of baseSchemaService.getAllSchemas(configurationManager.presetsForFileUpload()))
      if (schema.$id) this.itemManager.schemaCache[schema.$id] = schema;
  }

  // Properties

  /** Renames the control's property. A name that is in use is refused, with a message at the field, which shows the old one. */
  async updatePropertyName(newName: string, config: DesignControl, transactionId: string): Promise<boolean> {
    const { formSchemaManager, formClientAPIService, strings } = this.context;
    const newPath = joinPath(parentPath(config.runtime.propertyPath), newName);
    if (newPath === config.runtime.propertyPath) return true;
    if (formSchemaManager.isPropertyNameInUse(newPath)) {
      const itemId = formClientAPIService.getSchemaItemId();
      const field = `${itemId}.propertyPath`;
      await this.sendMessage(
        strings.getLocalisationsForControl("itemManagerHelper").propertyInUse,
        field,
        itemId,
      );
      return false;
    }
    await formSchemaManager.renameProperty(config, newPath, transactionId);
    return true;
  }

  /** Declares the control's property in the model schema, unless that has it. */
  addPropertyToModelSchema({ data: config }: ControlModel): void {
    const { formClientAPIService: service, formSchemaManager } = this.context;
    const { propertyPath, required } = config.runtime;
    if (!propertyPath || service.getSchemaPropertyObject(propertyPath)) return;
    service.addSchemaPropertyObject(propertyPath, formSchemaManager.getMergedProperty(config), required);
    this.notifyDesignChanged();
  }

  /** Only a property that the designer made is removed, and only after its last control. */
  removePropertyFromModelSchema({ data: { runtime } }: ControlModel): void {
    const { propertyPath, schemaId } = runtime;
    if (!propertyPath || schemaId || this.getAllModelsThatHasSamePropertyPath(propertyPath).length > 0)
      return;
    this.context.formClientAPIService.removeSchemaPropertyObject(propertyPath);
    this.notifyDesignChanged();
  }

  getSchemasForPropertyFromAnyWhere(propertyPath: string, config: DesignControl): PropertySchemas {
    const { formSchemaManager, formClientAPIService } = this.context;
    const form = formSchemaManager.findSchemaPropertyObject(propertyPath, config);
    const model =
      config.runtime.schemaId === "" ? {} : formClientAPIService.getSchemaPropertyObject(propertyPath, true);
    return {
      formSchemaId: form.schemaId,
      formSchemaProperty: form.schemaProperty,
      modelSchemaId: model.schemaId,
      modelSchemaProperty: model.schemaProperty,
      modelSchema: model.schema,
    };
  }

  /** The locale's value, else the default locale's, else that of the schemas themselves. */
  getLocalisedPropertyValueFromAnyWhere(
    propertyPath: string,
    locale: string,
    config: DesignControl,
    key: LocalizableKey,
    schemas = this.getSchemasForPropertyFromAnyWhere(propertyPath, config),
  ): unknown {
    const service = this.context.formClientAPIService;
    return (
      service.getLocalizedPropertyValue(locale, propertyPath, config.id, config.runtime.type, key) ??
      extractLocalizedPropertyFromSchemaPropertyObject(schemas.formSchemaProperty, key) ??
      extractLocalizedPropertyFromSchemaPropertyObject(schemas.modelSchemaProperty, key)
    );
  }

  getPlaceholderForNumerics(config: DesignControl, precision?: number, scale?: number): string {
    const locale = this.context.formClientAPIService.getCurrentFormLocale();
    return this.#buildPlaceholder(locale, this.#getNumericFormat(config, precision, scale));
  }

  /** The placeholder that a control with `useDefaultPlaceholder` shows; nothing for the others. */
  getDefaultPlaceholder(config: DesignControl): string | undefined {
    return config.runtime.useDefaultPlaceholder === true ? this.getComputedPlaceholder(config) : undefined;
  }

  /** The pattern of a date or number in a form locale, whether or not the control shows it. */
  getComputedPlaceholder(
    config: DesignControl,
    locale = this.context.formClientAPIService.getCurrentFormLocale(),
  ): string | undefined {
    const { type, dataType } = config.runtime;
    if (doesControlSupportsPrecision(dataType))
      return this.#buildPlaceholder(locale, this.#getNumericFormat(config));
    const isDate = type === "date" || type === "datetime";
    return isDate
      ? this.#buildPlaceholder(locale, { dataType: (dataType ?? type).toLowerCase() })
      : undefined;
  }

  #getNumericFormat(config: DesignControl, precision?: number, scale?: number): QvFormat {
    const { propertyPath, dataType } = config.runtime;
    const schemas = this.getSchemasForPropertyFromAnyWhere(propertyPath, config);
    const saved = { ...schemas.modelSchemaProperty?.qvFormat, ...schemas.formSchemaProperty?.qvFormat };
    return {
      dataType,
      precision: precision ?? saved.precision,
      scale: scale ?? (doesControlSupportsScale(dataType) ? saved.scale : undefined),
    };
  }

  #buildPlaceholder(locale: string, qvFormat: QvFormat): string {
    return this.itemManager.getDefaultPlaceholder(locale, { schemaRoot: { qvFormat } });
  }

  // Texts

  /** Shows the controls in another form locale. */
  async changeFormLocale(locale: string): Promise<void> {
    const service = this.context.formClientAPIService;
    if (!service.activeFormData) return;
    service.buildDefaultLocaleLocalizationObject(FormsCommon.getAllControlModels(this.getModels()));
    const { undoCache, redoCache } = this.itemManager;
    for (const entry of [...undoCache, ...redoCache])
      if (getTextKey(entry.propertyPath)) entry.locale ??= service.getCurrentFormLocale();
    service.activeFormData.currentLocale = locale;
    await this.updateLocalisableStrings();
  }

  override undo(): Promise<void> {
    return this.#step(this.itemManager.undoCache, () => super.undo());
  }

  override redo(): Promise<void> {
    return this.#step(this.itemManager.redoCache, () => super.redo());
  }

  /** The edit of a text is taken back in the form locale in which it was made, where the user sees it. */
  #step(history: readonly UndoEntry[], run: () => Promise<void>): Promise<void> {
    this.#lastStep = Promise.allSettled([this.#lastStep]).then(async () => {
      const transactionId = history.at(-1)?.transactionId;
      const { locale } =
        history.findLast((entry) => entry.transactionId === transactionId && entry.locale) ?? {};
      if (locale && locale !== this.context.formClientAPIService.getCurrentFormLocale())
        await (this.context.designer?.notifyFormLocaleChanged(locale) ?? this.changeFormLocale(locale));
      await run();
    });
    return this.#lastStep;
  }

  /** Includes the deleted controls, which undo may bring back. */
  async updateLocalisableStrings(): Promise<void> {
    const models = FormsCommon.getAllControlModels(this.getModels());
    await Promise.all(models.map(({ data }) => this.updateLocalisableValues(data)));
  }

  async updateLocalisableValues(config: DesignControl): Promise<void> {
    const service = this.context.formClientAPIService;
    const { propertyPath, type } = config.runtime;
    const locale = service.getCurrentFormLocale();
    const updates = service.getLocalizableTexts(config).map(([key, own]) => {
      const text = service.getLocalizedPropertyValue(locale, propertyPath, config.id, type, key);
      return this.updateLocalisableString(config, key, text ?? own);
    });
    const placeholder = this.getDefaultPlaceholder(config);
    if (placeholder) updates.push(this.updateLocalisableString(config, "placeholder", placeholder));
    await Promise.all(updates);
  }

  /** Shows a text without recording it as a translation or in the history. */
  private async updateLocalisableString(config: DesignControl, key: TextKey, text: string): Promise<void> {
    const oldText = getNestedProperty(config.runtime, key);
    if (oldText === text) return;
    setLocalizedDesignProperty(key, config.runtime, text);
    const path = `runtime.${key}`;
    await this.#tellElements(config, [path, oldText, text, config.id, false, "", undefined, undefined]);
    await this.rebind(path, config.id);
  }

  /** Records a new control's texts for the default locale; for tabs and accordions, those of the first panel. */
  processDroppedControlLocalization(model: ControlModel, controlId = model.id): void {
    const service = this.context.formClientAPIService;
    const hasPanels = ["tabs", "accordion"].includes(model.data.runtime.type);
    const [panel] = hasPanels ? this.getConfigsByParentId(controlId) : [];
    service.processControlLocalization(
      panel ? FormsCommon.toModel(panel) : model,
      service.getDefaultLocale(),
    );
  }

  async #valueChanged(change: ValueChange): Promise<void> {
    const [path, oldValue, , itemId, isUndoRedo] = change;
    if (this.itemManager.isUndoable(itemId)) this.notifyDesignChanged();
    const config = this.getConfig(itemId);
    if (!config) return;
    this.#recordText(config, path, oldValue, isUndoRedo);
    await this.#tellElements(config, change);
  }

  #recordText(config: DesignControl, path: string, oldText: unknown, isUndoRedo: boolean): void {
    const service = this.context.formClientAPIService;
    const key = getTextKey(path);
    if (!key || (key === "placeholder" && config.runtime.useDefaultPlaceholder)) return;
    const { propertyPath, type } = config.runtime;
    const defaultLocale = service.getDefaultLocale();
    // A new control that is translated at once keeps its first text for the default locale.
    if (service.getLocalizedPropertyValue(defaultLocale, propertyPath, config.id, type, key) === undefined)
      service.recordText(config, key, String(oldText ?? ""), defaultLocale);
    // An emptied field arrives as null.
    const text = String(getNestedProperty(config.runtime, key) ?? "");
    setLocalizedDesignProperty(key, config.runtime, text);
    const locale = service.getCurrentFormLocale();
    const defaultText = service.getLocalizedPropertyValue(defaultLocale, propertyPath, config.id, type, key);
    // Without its first translation the text follows the default locale again.
    if (isUndoRedo && locale !== defaultLocale && text === defaultText)
      service.removeLocalizableProperty(key, config.id, locale);
    else service.updateLocalizableProperty(key, config.id, text, locale);
  }

  async #tellElements(config: DesignControl, change: ValueChange): Promise<void> {
    const [path, oldValue] = change;
    const elementOf = (id: unknown) => this.context.componentRegister.getComponentModelById(String(id));
    await Promise.all([
      elementOf(config.id)?.propertyChanged?.(...change),
      path === "runtime.parentId" && elementOf(oldValue)?.childChanged?.(...change),
      elementOf(config.runtime.parentId)?.childChanged?.(...change),
    ]);
  }
}
