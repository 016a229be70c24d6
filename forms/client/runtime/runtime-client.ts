/** The client's side of one rendered form. It brings the controls with it, so it is only imported dynamically. */
import { newId } from "#base/id";
import { type JsonRecord, readRecord } from "#base/json";
import {
  defineFormControls,
  descendantControls,
  FileUpload,
  type FormControl,
  HeadingList,
  SCROLLED_EVENT,
  setUploadAdapter,
} from "#forms/controls";
import {
  deepCopy,
  type LocalizedSchemaDefinition,
  toPropertyPath,
  type ValidationProblem,
} from "#forms/definition";
import { createFormHost, type FormHost, type ItemManager, type ItemModel } from "#forms/items";
import { type ControlDefinition, numberSettings } from "#forms/protocol";
import { ThemeManager, type ThemeRecord } from "#forms/themes";
import type { FormClientConfig } from "../config.ts";
import type { LocaleDefinition } from "../locales.ts";
import type { FormAction, SchemaDefinition } from "../parameters.ts";
import { getDefaultFormData, removeInvalidFormData, removeNullAndMissingProperties } from "./form-data.ts";
import { OptionLoader } from "./option-loader.ts";

export interface RenderParameters {
  localeDefinition: LocaleDefinition;
  runtimeDefinition: ControlDefinition;
  /** Localized for `currentLocale`. */
  schemaDefinition: LocalizedSchemaDefinition;
  currentLocale: string;
  /** The locale whose numbers and dates the form has. */
  region: string;
  themeName: string;
}

interface RuntimeSettings {
  localReference: string;
  config: FormClientConfig;
  schemaDefinition: SchemaDefinition;
  /** What the schema lacks is left out, and what the data lacks gets its default. */
  formData?: JsonRecord;
  isMasked?: boolean;
  getThemeFromCache(name: string): ThemeRecord | undefined;
}

/** Missing fields are the properties that no control shows. */
export interface ValidationOptions {
  keepMissingFields?: boolean;
  validateMissingFields?: boolean;
  /** Shows the errors on the form. */
  triggerFormValidation?: boolean;
  keepMaskedValues: boolean;
}

export interface FormDataResult {
  formData: JsonRecord;
  problems: (ValidationProblem & { isMissingField?: boolean })[];
}

const uploadsOf = (root: FormControl): FileUpload[] =>
  [...descendantControls(root)].filter((control) => control instanceof FileUpload);

export class RuntimeClient {
  readonly itemManager: ItemManager;
  readonly #settings: RuntimeSettings;
  readonly #host: FormHost;
  readonly #options: OptionLoader;
  readonly #initialData: JsonRecord;

  constructor(settings: RuntimeSettings) {
    const { localReference, config, schemaDefinition, isMasked } = settings;
    const callbacks = config.runtimeConfig ?? {};
    const data = deepCopy(settings.formData ?? {});
    removeInvalidFormData(data, schemaDefinition);
    this.#settings = settings;
    this.#host = createFormHost({
      itemId: localReference,
      schema: schemaDefinition.schema ?? {},
      additionalSchemas: schemaDefinition.additionalSchemas,
      data,
      mode: isMasked ? "masked" : "clear",
      hooks: {
        addRowInterceptor: (schemaId, path) => this.addRowInterceptor(schemaId, path),
        beforeOpenDropdownInterceptor: (...request) =>
          this.#options.beforeOpenDropdownInterceptor(...request),
        fetchFromExternalReference: (reference, path, _owner, event, query) => {
          const property = this.itemManager.getSchemaDefinitonByPropertyPath(
            path,
            localReference,
          )?.schemaRoot;
          return this.#options.fetchFromExternalReference(reference, property, event, query);
        },
        afterValueChangeCallback: (path, oldValue, newValue) =>
          callbacks.afterFormDataChangeCallback?.(localReference, path, oldValue, newValue),
        unsavedChangesCallback: (path) => callbacks.onFormUnsavedChangesCallback?.(localReference, path),
        afterPressCallback: (name) => callbacks.afterPressCallback?.(localReference, name),
        afterAddRowCallback: (path, _id, row) => callbacks.afterAddRowCallback?.(localReference, path, row),
        afterDeleteRowCallback: (path, _id, row) =>
          callbacks.afterDeleteRowCallback?.(localReference, path, row),
      },
    });
    this.itemManager = this.#host.itemManager;
    this.#options = new OptionLoader(config, this.itemManager);
    this.#initialData = this.getCurrentFormData();
  }

  matchesLocalReference(localReference: string): boolean {
    return localReference === this.#itemId;
  }

  /** Makes a root element, once the texts of the present values have been looked up. */
  async initializeRuntime(parameters: RenderParameters): Promise<FormControl> {
    const { localeDefinition, runtimeDefinition, schemaDefinition, currentLocale, region, themeName } =
      parameters;
    const { commonConfig, runtimeConfig } = this.#settings.config;
    this.itemManager.locale = currentLocale;
    await this.#options.loadFormOptions(this.#model.data, schemaDefinition);

    defineFormControls();
    const root = document.createElement("qz5mc-form-control");
    Object.assign(root.dataset, { itemId: this.#itemId, locale: currentLocale });
    this.#host.connect(
      await root.initialize(
        this.#host.handleRequest,
        this.#host.dataSource,
        // Another form on the page may show another language.
        { ...getSystemConfig(localeDefinition, currentLocale, region), hasOwnLocale: true },
        localeDefinition.localizationFolder,
        ThemeManager.getThemes(),
        commonConfig,
      ),
    );
    this.setCustomThemeForRoot(root, themeName);
    root.config = runtimeDefinition.controls?.[0] ?? runtimeDefinition;
    if (runtimeConfig?.uploadAdapter) setUploadAdapter(root, runtimeConfig.uploadAdapter);
    return root;
  }

  /** Replaces the root element by one for another locale, and returns that. The data stays. */
  async rebindRuntime(oldRoot: FormControl, parameters: RenderParameters): Promise<FormControl> {
    const { schema = {}, additionalSchemas } = parameters.schemaDefinition;
    const { errors } = this.itemManager;
    this.itemManager.initModelAndSchemas(this.#itemId, this.#model, schema, additionalSchemas);
    this.itemManager.errors = errors;
    await this.itemManager.rewordErrors(this.#itemId);
    this.#options.forgetDictionarySearches();
    const root = await this.initializeRuntime(parameters);
    const { runtimeInstanceId, disabled, readOnly } = oldRoot.dataset;
    Object.assign(root.dataset, { runtimeInstanceId, disabled, readOnly });
    oldRoot.replaceWith(root);
    return root;
  }

  setCustomThemeForRoot(root: FormControl, themeName: string): void {
    const theme = this.#settings.getThemeFromCache(themeName);
    if (theme) root.defaultThemeInformation[themeName] = { ...theme };
    root.dataset.theme = themeName;
  }

  /** Gives the host's facets to the heading lists of a root that is in the page. */
  async loadFacets(root: FormControl): Promise<void> {
    const { getFacets } = this.#settings.config.runtimeConfig ?? {};
    if (!getFacets) return;
    for (const list of descendantControls(root)) {
      if (list instanceof HeadingList && list.config.allowFacetedFiltering)
        list.setFacets(await getFacets(list.config.propertyPath, this.#itemId));
    }
  }

  /** Open popups follow their inputs when the host scrolls. */
  readonly handleScroll = (): void => void document.dispatchEvent(new Event(SCROLLED_EVENT));

  addRowInterceptor(rowSchemaId: string | undefined, propertyPath: string) {
    const { schemaCache, getSchemaWithId, filterMaskedValues } = this.itemManager;
    const data = getDefaultFormData({
      schema: getSchemaWithId(rowSchemaId),
      additionalSchemas: Object.values(schemaCache),
    });
    return {
      id: newId(),
      data: this.#isMasked ? filterMaskedValues(data, this.#itemId, true, propertyPath) : data,
    };
  }

  /** A copy in the form in which the model stores values, with an id for each row. */
  normalizeFormData(data: JsonRecord): JsonRecord {
    return this.itemManager.normalizeValues(this.#itemId, data);
  }

  getCurrentFormData(): JsonRecord {
    return deepCopy(this.#model.data);
  }

  /** The data before anybody entered something, as `formDataValidation` returns it. */
  getInitialFormData(): JsonRecord {
    return readRecord(removeNullAndMissingProperties(this.#initialData, [], false));
  }

  /**
   * @param normalizedData the part of `data` that the host has given, whose masked values count as hidden
   * @returns `byControls` resolves when the controls show the data. They may ask the host for options first.
   */
  async setCurrentFormData(data: JsonRecord, definition: SchemaDefinition, normalizedData: JsonRecord) {
    await this.#options.loadFormOptions(data, definition);
    this.itemManager.populateMaskedMetadata(normalizedData, this.#isMasked, this.#itemId);
    return { byControls: this.itemManager.rebindModelData({ ...this.#model, data }) };
  }

  async formDataValidation(
    missingFields: readonly string[],
    options: ValidationOptions,
  ): Promise<FormDataResult> {
    const { keepMissingFields = true, validateMissingFields = true, triggerFormValidation = true } = options;
    const manager = this.itemManager;
    const { data, metadata } = this.#model;
    const clean = (dropMissing: boolean) =>
      readRecord(removeNullAndMissingProperties(data, missingFields, dropMissing));
    const formData = clean(!keepMissingFields);
    const checked = validateMissingFields ? formData : clean(true);
    const all = this.#host.getValidator().validate(checked, { metadata });
    const found = await manager.filterMaskedProblems(all, this.#itemId);
    const isMissing = ({ propertyPath }: ValidationProblem) =>
      missingFields.includes(toPropertyPath(propertyPath, checked));
    if (triggerFormValidation) await this.#host.validate();
    return {
      formData: options.keepMaskedValues ? formData : manager.filterMaskedValues(formData, this.#itemId),
      problems: validateMissingFields
        ? found.map((problem) => ({ ...problem, isMissingField: isMissing(problem) }))
        : found.filter((problem) => !isMissing(problem)),
    };
  }

  /** A file enters the data only when its upload has succeeded, so until then the data is incomplete. */
  getUploadProblems(root: FormControl): ValidationProblem[] {
    return uploadsOf(root).flatMap((control) => {
      const problem = (keyword: string, message: string) => [
        { keyword, propertyPath: `/${control.config.propertyPath}`, message, params: {} },
      ];
      const states = control.attachments.map((each) => each.uploadState);
      if (control.hasTooManyFiles) return problem("uploadCount", "takes no more files");
      if (states.includes("FAILED") || states.includes("WAITING"))
        return problem("upload", "has a file that wasn't uploaded");
      return states.includes("UPLOADING") ? problem("upload", "is still being uploaded") : [];
    });
  }

  /** The names of chosen files that are too large for their field, or of a type that it doesn't take. */
  getRefusedFiles(root: FormControl): string[] {
    return uploadsOf(root).flatMap(({ refusedFiles }) => refusedFiles);
  }

  sendMessageToRuntime({ type, propertyPath, repeatIndex = 0, errorMessage }: FormAction): Promise<void> {
    const errorCollection = errorMessage ? [errorMessage] : [];
    const itemId = this.#itemId;
    return this.itemManager.sendMessageToUIRuntime({
      type,
      propertyPath,
      rowIndex: "",
      repeatIndex,
      itemId,
      errorCollection,
    });
  }

  get #itemId(): string {
    return this.#settings.localReference;
  }

  get #model(): ItemModel {
    return this.itemManager.models[this.#itemId] as ItemModel;
  }

  get #isMasked(): boolean {
    return this.#model.mode === "masked";
  }
}

const getSystemConfig = (
  { supportedLocales, defaultLocale }: LocaleDefinition,
  currentLocale: string,
  region: string,
) => ({
  currentLocale,
  defaultLocale,
  internationalization: {
    ...Object.fromEntries(supportedLocales.map((locale) => [locale, {}])),
    [currentLocale]: { fallbackLocale: region },
  },
  numbers: numberSettings,
});
