import {
  type Design,
  type DesignLocalizations,
  deepCopy,
  type FormDefinition,
  FormsCommon,
  getMember,
  type JsonSchema,
  type LocalizedSchemaDefinition,
} from "#forms/definition";
import {
  controls,
  type FormDocument,
  type LocalizableKey,
  record,
  setActiveForm,
  type TextKey,
  texts,
} from "../document/index.ts";
import type { SchemaPropertyDetails } from "../schema/index.ts";
import { FormService } from "./form-service.ts";
import type { LocalizationService, StringLocalizationHelper } from "./strings.ts";

/** The item of the field-properties pane. */
export const SCHEMA_ITEM_ID = "a453cbb2-e1ce-48e0-bb50-f02e2f4a35cb";

export interface Locales {
  supportedLocales?: string[];
  currentLocale?: string;
  defaultLocale?: string;
}

/** The record of the edited form, its model schema, locales and texts. */
export class FormClientAPIService extends FormService {
  readonly #strings: StringLocalizationHelper;
  readonly #localizationService: LocalizationService;
  readonly controlsWithNoLocalizations: readonly string[] = texts.controlsWithNoLocalizations;

  constructor(
    form: FormDocument,
    strings: StringLocalizationHelper,
    localizationService: LocalizationService,
  ) {
    super(form);
    this.#strings = strings;
    this.#localizationService = localizationService;
  }

  getSchemaItemId(): string {
    return SCHEMA_ITEM_ID;
  }

  // The record

  get activeFormData(): FormDefinition | undefined {
    return this.form.record;
  }

  readonly loadForm = this.bind(record.loadRecord);
  readonly setActiveForm = this.bind(setActiveForm);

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

  /** A copy of the design in the current form locale. */
  getLocalizedDesign(): Design {
    return { controls: deepCopy(controls.getCanvasModels(this.form)) };
  }

  /** As of the last `setActiveForm`. */
  getLocalizedMergedSchema(): LocalizedSchemaDefinition | undefined {
    const form = this.activeFormData;
    return form && FormsCommon.generateLocalizedSchemaDefinition(form, this.getCurrentFormLocale());
  }

  // Locales

  get supportedLocales(): string[] {
    return this.form.supportedLocales;
  }

  set supportedLocales(locales: string[]) {
    this.form.supportedLocales = locales;
  }

  readonly getDefaultLocale = this.bind(record.getDefaultLocale);
  readonly getCurrentFormLocale = this.bind(record.getCurrentFormLocale);
  readonly getSupportedLocales = this.bind(record.getSupportedLocales);

  isCurrentLocaleDefaultLocale(): boolean {
    return this.getCurrentFormLocale() === this.getDefaultLocale();
  }

  /** Sets the form locales on offer, and the locales of the designer's own interface. */
  setLocales({ supportedLocales, currentLocale, defaultLocale }: Locales): Promise<void> {
    if (supportedLocales?.length) this.supportedLocales = [...supportedLocales];
    const [first] = this.supportedLocales;
    return currentLocale
      ? this.setUserInterfaceLocales(currentLocale, defaultLocale)
      : this.setUserInterfaceLocales(first, first);
  }

  setUserInterfaceLocales(current: string | undefined, fallback: string | undefined): Promise<void> {
    this.#strings.setDefaultUserInterfaceLocale(fallback);
    return this.#localizationService.setUserInterfaceLocale(current);
  }

  // The model schema

  get additionalSchemas(): JsonSchema[] {
    return this.getAdditionalSchemas();
  }

  readonly getSchema = this.bind(record.getSchema);
  readonly getAdditionalSchemas = this.bind(record.getAdditionalSchemas);
  readonly addSchemaPropertyObject = this.bind(record.addSchemaPropertyObject);
  readonly removeSchemaPropertyObject = this.bind(record.removeSchemaPropertyObject);
  readonly getLocalizedSchemaPropertyObject = this.bind(record.getLocalizedSchemaPropertyObject);

  getSchemaPropertyObject(path: string): JsonSchema | undefined;
  getSchemaPropertyObject(path: string, withDetails: true): SchemaPropertyDetails;
  getSchemaPropertyObject(path: string, withDetails = false) {
    const details = record.findModelSchemaProperty(this.form, path);
    return withDetails ? details : details.schemaProperty;
  }

  isPropertyNameInUse(name: string): boolean {
    return this.getSchemaPropertyObject(name) !== undefined;
  }

  /** New controls get the texts of the default locale. */
  getLocalizedProperty(path: string): JsonSchema | undefined {
    return this.getLocalizedSchemaPropertyObject(this.getDefaultLocale(), path);
  }

  getLocalizedUILabel(key: string): string | undefined {
    return getMember(this.#strings.getLocalisationsForControl("general"), key) as string | undefined;
  }

  // Texts

  /** By locale, then by control id. */
  get designLocalizations(): DesignLocalizations {
    return this.form.texts;
  }

  readonly setLocalizationsFromActiveForm = this.bind(record.setLocalizationsFromActiveForm);
  readonly getLocalizableTexts = this.bind(texts.getLocalizableTexts);
  readonly updateLocalizableProperty = this.bind(texts.updateLocalizableProperty);
  readonly removeLocalizableProperty = this.bind(texts.removeLocalizableProperty);
  readonly processControlLocalization = this.bind(texts.processControlLocalization);
  readonly buildDefaultLocaleLocalizationObject = this.bind(texts.buildDefaultLocaleLocalizationObject);
  readonly processControl = this.bind(texts.processControl);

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
    return texts.findLocalizedValue(this.form, locale, path, id, key);
  }
}
