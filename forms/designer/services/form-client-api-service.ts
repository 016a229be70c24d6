import {
  type ControlModel,
  type Design,
  type DesignControl,
  deepCopy,
  type FormDefinition,
  FormsCommon,
  getMember,
  getPropertyObject,
  isValidPropertyName,
  type JsonSchema,
  type LocaleOverlay,
  type LocalizedSchemaDefinition,
} from "#forms/definition";
import type { DesignerContext } from "./context.ts";
import {
  extractLocalizedPropertyFromSchemaPropertyObject,
  extractPropertyValueInDesignControlObject,
  getOwnTexts,
  type LocalizableKey,
  removeLocalizedDesignProperty,
  setLocalizedDesignProperty,
  type TextKey,
} from "./localizable-texts.ts";
import {
  addPropertyToSchema,
  findSchemaPropertyObject,
  removePropertyFromSchema,
  type SchemaPropertyDetails,
} from "./schema-paths.ts";

/** The item of the field-properties pane. */
export const SCHEMA_ITEM_ID = "a453cbb2-e1ce-48e0-bb50-f02e2f4a35cb";

export interface Locales {
  supportedLocales?: string[];
  currentLocale?: string;
  defaultLocale?: string;
}

/**
 * The form being designed: its record, model schema, locales and texts. While it is edited, the controls hold the
 * texts of the current form locale; in the record they hold those of the default locale.
 */
export class FormClientAPIService {
  readonly #context: DesignerContext;
  readonly controlsWithNoLocalizations = ["canvas", "form-container", "responsive-form-grid"];
  activeFormData: FormDefinition | undefined;
  supportedLocales = ["en"];
  /** By locale, then by control id. */
  designLocalizations: Record<string, NonNullable<LocaleOverlay["design"]>> = {};

  constructor(context: DesignerContext) {
    this.#context = context;
  }

  getSchemaItemId(): string {
    return SCHEMA_ITEM_ID;
  }

  // The record

  /** Makes a copy of `form` the active form. */
  loadForm(form: FormDefinition): void {
    this.activeFormData = deepCopy(form);
    this.setLocalizationsFromActiveForm();
  }

  hasActiveForm(): boolean {
    return this.activeFormData !== undefined;
  }

  getActiveFormData(): FormDefinition | undefined {
    return this.activeFormData;
  }

  /** As of the last `setActiveForm`. */
  getDesign(): Design | undefined {
    return this.activeFormData?.content.design;
  }

  /** Writes the current design, form schemas and texts into the active form. */
  setActiveForm(): FormDefinition | undefined {
    const form = this.activeFormData;
    if (!form) return undefined;
    const models = this.#context.itemManagerHelper.getCanvasModels();
    // A design without a canvas can't be edited, and stays as it is.
    if (models.length === 0) return form;
    this.buildDefaultLocaleLocalizationObject(models);
    const controls = deepCopy(models);
    for (const { data } of controls) this.processControl(data, this.getDefaultLocale());
    form.content.design = { controls };
    form.content = this.#context.formSchemaManager.rebuildFormSchema(form.content);
    this.setLocalizationsInActiveForm(form, controls);
    return form;
  }

  /** A copy of the design in the current form locale. */
  getLocalizedDesign(): Design {
    return { controls: deepCopy(this.#context.itemManagerHelper.getCanvasModels()) };
  }

  /** As of the last `setActiveForm`. */
  getLocalizedMergedSchema(): LocalizedSchemaDefinition | undefined {
    const form = this.activeFormData;
    return form && FormsCommon.generateLocalizedSchemaDefinition(form, this.getCurrentFormLocale());
  }

  // Locales

  /** Sets the form locales on offer, and the locales of the designer's own interface. */
  setLocales({ supportedLocales, currentLocale, defaultLocale }: Locales): Promise<void> {
    if (supportedLocales?.length) this.supportedLocales = [...supportedLocales];
    const [first] = this.supportedLocales;
    return currentLocale
      ? this.setUserInterfaceLocales(currentLocale, defaultLocale)
      : this.setUserInterfaceLocales(first, first);
  }

  setUserInterfaceLocales(current: string | undefined, fallback: string | undefined): Promise<void> {
    this.#context.strings.setDefaultUserInterfaceLocale(fallback);
    return this.#context.localizationService.setUserInterfaceLocale(current);
  }

  getDefaultLocale(): string {
    return this.activeFormData?.defaultLocale ?? "en";
  }

  getCurrentFormLocale(): string {
    return this.activeFormData?.currentLocale || this.getDefaultLocale();
  }

  /** The host's locales, and those that the form uses. */
  getSupportedLocales(): string[] {
    const own = [
      this.getDefaultLocale(),
      this.getCurrentFormLocale(),
      ...Object.keys(this.designLocalizations),
    ];
    return [...new Set([...this.supportedLocales, ...own])];
  }

  isCurrentLocaleDefaultLocale(): boolean {
    return this.getCurrentFormLocale() === this.getDefaultLocale();
  }

  // The model schema

  getSchema(): JsonSchema | undefined {
    return this.activeFormData?.content.schema;
  }

  get additionalSchemas(): JsonSchema[] {
    return this.activeFormData?.content.additionalSchemas ?? [];
  }

  getAdditionalSchemas(): JsonSchema[] {
    return this.additionalSchemas;
  }

  getSchemaPropertyObject(path: string): JsonSchema | undefined;
  getSchemaPropertyObject(path: string, withDetails: true): SchemaPropertyDetails;
  getSchemaPropertyObject(path: string, withDetails = false) {
    const details = findSchemaPropertyObject(path, this.getSchema(), this.additionalSchemas);
    return withDetails ? details : details.schemaProperty;
  }

  isPropertyNameInUse(name: string): boolean {
    return this.getSchemaPropertyObject(name) !== undefined;
  }

  addSchemaPropertyObject(path: string, property: JsonSchema, isRequired: boolean): void {
    addPropertyToSchema(path, property, isRequired, this.getSchema(), this.additionalSchemas);
  }

  /** Removes the property from the model schema and its overlays. */
  removeSchemaPropertyObject(path: string): void {
    const { schemaId } = this.getSchemaPropertyObject(path, true);
    const name = path.slice(path.lastIndexOf(".") + 1);
    for (const overlay of Object.values(this.activeFormData?.content.localizations ?? {})) {
      const owner =
        name === path ? overlay.schema : FormsCommon.findSchemaWithId(schemaId, overlay.additionalSchemas);
      removePropertyFromSchema(name, owner, undefined);
    }
    removePropertyFromSchema(path, this.getSchema(), this.additionalSchemas);
  }

  /** What the locale's overlay says of a property of the model schema. */
  getLocalizedSchemaPropertyObject(locale: string, path: string): JsonSchema | undefined {
    const overlay = getPropertyObject(this.activeFormData?.content.localizations, locale);
    return FormsCommon.findSchemaLocalization(path, this.getSchema(), this.additionalSchemas, overlay);
  }

  /** New controls get the texts of the default locale. */
  getLocalizedProperty(path: string): JsonSchema | undefined {
    return this.getLocalizedSchemaPropertyObject(this.getDefaultLocale(), path);
  }

  getLocalizedUILabel(key: string): string | undefined {
    return getMember(this.#context.strings.getLocalisationsForControl("general"), key) as string | undefined;
  }

  // Texts

  /** From the control's design texts, the form schema or the model schema; failing those, in the default locale. */
  getLocalizedPropertyValue(
    locale: string,
    path: string,
    id: string,
    type: string,
    key: TextKey,
  ): string | undefined;
  getLocalizedPropertyValue(
    locale: string,
    path: string,
    id: string,
    type: string,
    key: LocalizableKey,
  ): unknown;
  getLocalizedPropertyValue(locale: string, path: string, id: string, _type: string, key: LocalizableKey) {
    const inSchema = (property?: JsonSchema) =>
      extractLocalizedPropertyFromSchemaPropertyObject(property, key);
    const search = (locale: string) =>
      extractPropertyValueInDesignControlObject(this.designLocalizations[locale]?.[id], key) ??
      inSchema(this.#context.formSchemaManager.getLocalizedFormSchemaProperty(locale, path)) ??
      inSchema(this.getLocalizedSchemaPropertyObject(locale, path));
    return search(locale) ?? search(this.getDefaultLocale());
  }

  updateLocalizableProperty(key: TextKey, controlId: string, text: string, locale: string): void {
    if (!isValidPropertyName(controlId) || !isValidPropertyName(locale)) return;
    const texts = this.designLocalizations[locale] ?? {};
    texts[controlId] ??= {};
    setLocalizedDesignProperty(key, texts[controlId], text);
    this.designLocalizations[locale] = texts;
  }

  removeLocalizableProperty(key: TextKey, controlId: string, locale: string): void {
    const texts = this.designLocalizations[locale];
    const own = texts?.[controlId];
    if (!own) return;
    removeLocalizedDesignProperty(key, own);
    if (Object.keys(own).length === 0) delete texts[controlId];
  }

  /** Records the control's own texts as its texts in the locale. */
  processControlLocalization({ data }: ControlModel, locale: string): void {
    for (const [key, text] of this.getLocalizableTexts(data))
      this.updateLocalizableProperty(key, data.id, text, locale);
  }

  /** Records the texts that the default locale has no entry for yet, such as those of new controls. */
  buildDefaultLocaleLocalizationObject(models: readonly ControlModel[]): void {
    const locale = this.getDefaultLocale();
    for (const { data } of models) {
      const { propertyPath, type, useDefaultPlaceholder } = data.runtime;
      if (useDefaultPlaceholder) this.#forgetComputedPlaceholders(data);
      for (const [key, text] of this.getLocalizableTexts(data))
        if (this.getLocalizedPropertyValue(locale, propertyPath, data.id, type, key) === undefined)
          this.recordText(data, key, text, locale);
    }
  }

  /**
   * Records a text that the control shows in the current locale as its text in `locale`. A pattern for dates or
   * numbers, which a control keeps when it no longer uses the default placeholder, is another one in each locale.
   */
  recordText(control: DesignControl, key: TextKey, text: string, locale: string): void {
    const helper = this.#context.itemManagerHelper;
    const isComputed =
      key === "placeholder" && text !== "" && text === helper.getComputedPlaceholder(control);
    if (!isComputed) this.updateLocalizableProperty(key, control.id, text, locale);
    else
      for (const each of new Set([locale, ...this.getSupportedLocales()])) {
        if (this.designLocalizations[each]?.[control.id]?.placeholder !== undefined) continue;
        const pattern = helper.getComputedPlaceholder(control, each) ?? text;
        this.updateLocalizableProperty(key, control.id, pattern, each);
      }
  }

  /** The control uses the default placeholder again, so patterns and empty texts are none of its own. */
  #forgetComputedPlaceholders(control: DesignControl): void {
    for (const [locale, texts] of Object.entries(this.designLocalizations)) {
      const own = texts[control.id];
      const computed = this.#context.itemManagerHelper.getComputedPlaceholder(control, locale);
      if (own?.placeholder === undefined || (own.placeholder !== "" && own.placeholder !== computed))
        continue;
      delete own.placeholder;
      if (Object.keys(own).length === 0) delete texts[control.id];
    }
  }

  /** Writes the locale's texts into the control. */
  processControl(control: DesignControl, locale: string): void {
    const { propertyPath, type, useDefaultPlaceholder } = control.runtime;
    const pattern = useDefaultPlaceholder
      ? this.#context.itemManagerHelper.getComputedPlaceholder(control, locale)
      : undefined;
    if (pattern) control.runtime.placeholder = pattern;
    for (const [key, own] of this.getLocalizableTexts(control)) {
      const text = this.getLocalizedPropertyValue(locale, propertyPath, control.id, type, key);
      setLocalizedDesignProperty(key, control.runtime, text ?? own);
    }
  }

  /** Of the form containers, only a tab's or accordion's panel has a text that users see: its title. */
  getLocalizableTexts(control: DesignControl): [key: TextKey, text: string][] {
    const texts = getOwnTexts(control);
    if (!this.controlsWithNoLocalizations.includes(control.runtime.type)) return texts;
    const parentType = this.#context.itemManagerHelper.getParentConfig(control)?.runtime.type;
    const isPanel = parentType === "tabs" || parentType === "accordion";
    return isPanel ? texts.filter(([key]) => key === "title.text") : [];
  }

  setLocalizationsFromActiveForm(): void {
    const overlays = Object.entries(this.activeFormData?.content.localizations ?? {});
    this.designLocalizations = Object.fromEntries(
      overlays.map(([locale, overlay]) => [locale, deepCopy(overlay?.design ?? {})]),
    );
  }

  /** Texts that don't show stay in memory for undo, but aren't stored: those of deleted controls, and replaced placeholders. */
  private setLocalizationsInActiveForm({ content }: FormDefinition, controls: ControlModel[]): void {
    const overlays = { ...content.localizations };
    for (const [locale, texts] of Object.entries(this.designLocalizations)) {
      const used = controls.flatMap(({ id, data }) => {
        const own = deepCopy(texts[id]);
        if (data.runtime.useDefaultPlaceholder) delete own?.placeholder;
        return own && Object.keys(own).length > 0 ? [[id, own]] : [];
      });
      const design = used.length > 0 ? Object.fromEntries(used) : undefined;
      overlays[locale] = deepCopy({ ...overlays[locale], design });
    }
    const filled = Object.entries(overlays).filter(([, overlay]) => Object.keys(overlay).length > 0);
    if (filled.length > 0) content.localizations = Object.fromEntries(filled);
    else delete content.localizations;
  }
}
