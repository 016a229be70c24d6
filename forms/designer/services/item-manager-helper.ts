import {
  type ControlModel,
  type DesignControl,
  FormsCommon,
  getNestedProperty,
  type JsonSchema,
} from "#forms/definition";
import type { UndoEntry, ValueChange } from "#forms/items";
import { joinPath, parentPath } from "#forms/protocol";
import {
  controls,
  type FormDocument,
  localizableTexts,
  placeholders,
  properties,
  propertyEdits,
  record,
  type TextKey,
  texts,
} from "../document/index.ts";
import type { BaseSchemaService } from "../schema/index.ts";
import type { ComponentRegister } from "./component-register.ts";
import { type ChannelServices, FormChannel } from "./form-channel.ts";
import { SCHEMA_ITEM_ID } from "./form-client-api-service.ts";
import { getPaneOptions } from "./pane-options.ts";

interface Services extends ChannelServices {
  componentRegister: ComponentRegister;
  baseSchemaService: BaseSchemaService;
}

/**
 * The designer's one service over its item manager. To the models and forms of its base classes it adds what
 * concerns controls: it tells their elements of changes, and keeps their texts in step with the form locale.
 */
export class ItemManagerHelper extends FormChannel {
  readonly #services: Services;
  /** Quick presses of undo wait for each other. */
  #lastStep: Promise<void> = Promise.resolve();

  constructor(form: FormDocument, services: Services) {
    super(form, services);
    this.#services = services;
    this.addHooks({
      afterValueChangeCallback: (...change) => this.#valueChanged(change),
      beforeOpenDropdownInterceptor: ({ data }, itemId) => {
        const control = this.getConfig(itemId);
        return control && getPaneOptions(services, data.propertyPath, control);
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
    const { baseSchemaService, configurationManager } = this.#services;
    for (const schema of baseSchemaService.getAllSchemas(configurationManager.presetsForFileUpload()))
      if (schema.$id) this.itemManager.schemaCache[schema.$id] = schema;
  }

  // Properties

  readonly getSchemasForPropertyFromAnyWhere = this.bind(properties.getSchemasForPropertyFromAnyWhere);
  readonly getLocalisedPropertyValueFromAnyWhere = this.bind(texts.getLocalisedPropertyValueFromAnyWhere);
  readonly getPlaceholderForNumerics = this.bind(placeholders.getPlaceholderForNumerics);
  readonly getDefaultPlaceholder = this.bind(placeholders.getDefaultPlaceholder);
  readonly getComputedPlaceholder = this.bind(placeholders.getComputedPlaceholder);

  /** Renames the control's property. A name that is in use is refused, with a message at the field, which shows the old one. */
  async updatePropertyName(newName: string, config: DesignControl, transactionId: string): Promise<boolean> {
    const newPath = joinPath(parentPath(config.runtime.propertyPath), newName);
    if (newPath === config.runtime.propertyPath) return true;
    if (properties.isPropertyNameInUse(this.form, newPath)) {
      const { propertyInUse } = this.#services.strings.getLocalisationsForControl("itemManagerHelper");
      await this.sendMessage(propertyInUse, `${SCHEMA_ITEM_ID}.propertyPath`, SCHEMA_ITEM_ID);
      return false;
    }
    await propertyEdits.renameProperty(this.form, config, newPath, transactionId);
    return true;
  }

  /** Declares the control's property in the model schema, unless that has it. */
  addPropertyToModelSchema({ data: config }: ControlModel): void {
    const { propertyPath, required } = config.runtime;
    if (!propertyPath || record.findModelSchemaProperty(this.form, propertyPath).schemaProperty) return;
    const property = properties.getMergedProperty(this.form, config);
    record.addSchemaPropertyObject(this.form, propertyPath, property, required);
    this.notifyDesignChanged();
  }

  /** Only a property that the designer made is removed, and only after its last control. */
  removePropertyFromModelSchema({ data: { runtime } }: ControlModel): void {
    const { propertyPath, schemaId } = runtime;
    if (!propertyPath || schemaId || this.getAllModelsThatHasSamePropertyPath(propertyPath).length > 0)
      return;
    record.removeSchemaPropertyObject(this.form, propertyPath);
    this.notifyDesignChanged();
  }

  // Texts

  /** Shows the controls in another form locale. */
  async changeFormLocale(locale: string): Promise<void> {
    const { form } = this;
    if (!form.record) return;
    texts.buildDefaultLocaleLocalizationObject(form, controls.getAllControlModels(form));
    const { undoCache, redoCache } = this.itemManager;
    for (const entry of [...undoCache, ...redoCache])
      if (localizableTexts.getTextKey(entry.propertyPath)) entry.locale ??= record.getCurrentFormLocale(form);
    form.record.currentLocale = locale;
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
      if (locale && locale !== record.getCurrentFormLocale(this.form))
        await (this.#services.designer?.notifyFormLocaleChanged(locale) ?? this.changeFormLocale(locale));
      await run();
    });
    return this.#lastStep;
  }

  /** Includes the deleted controls, which undo may bring back. */
  async updateLocalisableStrings(): Promise<void> {
    const models = controls.getAllControlModels(this.form);
    await Promise.all(models.map(({ data }) => this.updateLocalisableValues(data)));
  }

  async updateLocalisableValues(config: DesignControl): Promise<void> {
    const locale = record.getCurrentFormLocale(this.form);
    const updates = texts
      .getLocalizableTexts(this.form, config)
      .map(([key, own]) =>
        this.updateLocalisableString(config, key, texts.findText(this.form, locale, config, key) ?? own),
      );
    const placeholder = this.getDefaultPlaceholder(config);
    if (placeholder) updates.push(this.updateLocalisableString(config, "placeholder", placeholder));
    await Promise.all(updates);
  }

  /** Shows a text without recording it as a translation or in the history. */
  private async updateLocalisableString(config: DesignControl, key: TextKey, text: string): Promise<void> {
    const oldText = getNestedProperty(config.runtime, key);
    if (oldText === text) return;
    localizableTexts.setLocalizedDesignProperty(key, config.runtime, text);
    const path = `runtime.${key}`;
    await this.#tellElements(config, [path, oldText, text, config.id, false, "", undefined, undefined]);
    await this.rebind(path, config.id);
  }

  /** Records a new control's texts for the default locale; for tabs and accordions, those of the first panel. */
  processDroppedControlLocalization(model: ControlModel, controlId = model.id): void {
    const hasPanels = ["tabs", "accordion"].includes(model.data.runtime.type);
    const [panel] = hasPanels ? this.getConfigsByParentId(controlId) : [];
    const owner = panel ? FormsCommon.toModel(panel) : model;
    texts.processControlLocalization(this.form, owner, record.getDefaultLocale(this.form));
  }

  async #valueChanged(change: ValueChange): Promise<void> {
    const [path, oldValue, , itemId, isUndoRedo] = change;
    if (this.itemManager.isUndoable(itemId)) this.notifyDesignChanged();
    const config = this.getConfig(itemId);
    if (!config) return;
    texts.recordTextChange(this.form, config, path, oldValue, isUndoRedo);
    await this.#tellElements(config, change);
  }

  async #tellElements(config: DesignControl, change: ValueChange): Promise<void> {
    const [path, oldValue] = change;
    const elementOf = (id: unknown) => this.#services.componentRegister.getComponentModelById(String(id));
    await Promise.all([
      elementOf(config.id)?.propertyChanged?.(...change),
      path === "runtime.parentId" && elementOf(oldValue)?.childChanged?.(...change),
      elementOf(config.runtime.parentId)?.childChanged?.(...change),
    ]);
  }
}
