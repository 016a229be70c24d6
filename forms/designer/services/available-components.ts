/** The catalogue of the controls on offer, and the builder of new ones. */
import {
  ControlConfigBuilder,
  ControlTypeMapper,
  type DesignControl,
  deepCopy,
  FormsCommon,
  FormsConfig,
  type JsonSchema,
} from "#forms/definition";
import type { ConfigurationManager } from "./configuration-manager.ts";
import type { FormClientAPIService } from "./form-client-api-service.ts";
import type { ItemManagerHelper } from "./item-manager-helper.ts";
import type { StringLocalizationHelper } from "./strings.ts";

interface Services {
  strings: StringLocalizationHelper;
  configurationManager: ConfigurationManager;
  itemManagerHelper: ItemManagerHelper;
  formClientAPIService: FormClientAPIService;
}

export class AvailableComponents {
  readonly #services: Services;
  /** One record for each control type and data type, whether or not the palette shows it. */
  components: DesignControl[] = [];

  constructor(services: Services) {
    this.#services = services;
    this.getComponents();
  }

  get localeData() {
    return this.#services.strings.getLocalisationsForControl("designerControlToolBoxControls");
  }

  /** Rebuilds `components` from the current strings and configuration. */
  getComponents(): DesignControl[] {
    this.components = ControlConfigBuilder.buildAvailableComponents(this.localeData, (type, dataType) =>
      this.#services.configurationManager.getNumericInputAlignment(type, dataType),
    );
    // Without any file type, a new upload control would refuse every file.
    const presets = this.#services.configurationManager.presetsForFileUpload().map(({ name }) => name);
    for (const { runtime } of this.components) if (runtime.fileUpload) runtime.fileUpload.presets = presets;
    return this.components;
  }

  userInterfaceLocaleChanged(): void {
    this.getComponents();
  }

  /** The name of a control's type in the designer's language. The control keeps the one that it was made with. */
  getDisplayName({ runtime }: DesignControl): string {
    if (runtime.type === "canvas") return this.localeData.canvas;
    if (runtime.type === "form-container") return this.localeData.form;
    const ofType = this.components.filter((entry) => entry.runtime.type === runtime.type);
    const entry = ofType.find((entry) => entry.runtime.dataType === runtime.dataType) ?? ofType.at(-1);
    return entry?.runtime.displayName ?? runtime.displayName;
  }

  getNewConfigId(): string {
    return ControlConfigBuilder.getNewControlConfigId();
  }

  /** A copy with a new id. */
  getConfigFromAvailableComponents(type: string, dataType?: string): DesignControl | undefined {
    const control = ControlConfigBuilder.getControlByType(this.components, type, dataType);
    return control && { ...control, id: this.getNewConfigId() };
  }

  createControlConfig(type: string, isContainer: boolean, displayName: string): ControlBuilder {
    return this.setConfig(ControlConfigBuilder.createFormControlConfig(type, isContainer, displayName));
  }

  /** Throws for a type that the catalogue lacks. */
  getControlByType(type: string, dataType?: string): ControlBuilder {
    const control = this.getConfigFromAvailableComponents(type, dataType);
    if (!control) throw new Error(`No component found for type=${type} dataType=${dataType ?? ""}`);
    return this.setConfig(control);
  }

  setConfig(config: DesignControl): ControlBuilder {
    return new ControlBuilder(this.#services.itemManagerHelper, config);
  }

  /** The grid that receives the control limits this to its own number of columns. */
  getColumnDropSize(control: DesignControl): number {
    return control.runtime.gridChild?.gridColumnEnd || ControlConfigBuilder.getColumnDropSize(control);
  }

  getRowDropSize(control: DesignControl): number {
    return control.runtime.gridChild?.gridRowEnd || ControlConfigBuilder.getRowDropSize(control);
  }

  /** A new control that is bound to the property. A table brings its columns in `runtime.table.columns`. */
  getControlFromSchemaProperty(
    propertyPath: string,
    property: JsonSchema,
    isRequired: boolean | undefined,
    schemaId: string | undefined,
    additionalSchemas = this.#services.formClientAPIService.additionalSchemas,
  ): DesignControl {
    const service = this.#services.formClientAPIService;
    return ControlTypeMapper.getControlFromSchemaProperty(
      propertyPath,
      property,
      isRequired,
      schemaId,
      this.components,
      {
        additionalSchemas,
        getLocalizedProperty: (path) => service.getLocalizedProperty(path),
        getLocalizedUILabel: (key) => service.getLocalizedUILabel(key),
      },
    );
  }

  getControlTypeAndDataType(property: JsonSchema): ControlTypeMapper.ControlType {
    return ControlTypeMapper.getControlTypeAndDataType(property, property);
  }

  /** Takes the columns out of a table, as controls that have it for their parent. */
  extractChildControls(table: DesignControl): DesignControl[] {
    return ControlConfigBuilder.extractColumns(table);
  }

  isReadOnly({ runtime }: DesignControl): boolean {
    return runtime.readOnly === true;
  }

  isRepeating({ runtime }: DesignControl): boolean {
    return runtime.repeating === true;
  }

  getConfigForDeleteColumn(id: string, tableId: string): DesignControl {
    const service = this.#services.formClientAPIService;
    return ControlConfigBuilder.getConfigForDeleteColumn(id, tableId, this.components, service);
  }

  /** Gives a delete column its heading in every supported locale. */
  async setLocalizationsForDeleteColumn(columnId: string): Promise<void> {
    const { formClientAPIService: service, strings, itemManagerHelper } = this.#services;
    const translate = async (locale: string) => {
      const { general } = await strings.getAdhocLocalisationFile(locale, service.getDefaultLocale());
      service.updateLocalizableProperty("label.text", columnId, general.delete, locale);
    };
    await Promise.all(service.getSupportedLocales().map(translate));
    const column = itemManagerHelper.getConfig(columnId);
    if (column) await itemManagerHelper.updateLocalisableValues(column);
    itemManagerHelper.notifyDesignChanged();
  }
}

/** Changes one control in place, outside the undo history. */
export class ControlBuilder {
  readonly #itemManagerHelper: ItemManagerHelper;
  #config: DesignControl;

  constructor(itemManagerHelper: ItemManagerHelper, config: DesignControl) {
    this.#itemManagerHelper = itemManagerHelper;
    this.#config = config;
  }

  getConfig(): DesignControl {
    return this.#config;
  }

  /** Goes on with a copy. */
  cloneConfig(): this {
    this.#config = deepCopy(this.#config);
    return this;
  }

  id(id: string): this {
    this.#config.id = id;
    return this;
  }

  parentId(parentId: string): this {
    return this.#set({ parentId });
  }

  dataType(dataType: string): this {
    return this.#set({ dataType });
  }

  panelIndex(panelIndex: number): this {
    return this.#set({ panelIndex });
  }

  toggleRearrangeControlsForSmallScreens(isOn: boolean): this {
    return this.#set({ rearrangeControlsForSmallScreens: isOn });
  }

  updateTitleConfig(text: string): this {
    return this.#set({ title: FormsConfig.getTitleConfig(text) });
  }

  addGridChildConfig(...cell: Parameters<typeof FormsConfig.getGridChildConfig>): this {
    return this.#set({ gridChild: FormsConfig.getGridChildConfig(...cell) });
  }

  addDesignerGridConfig(columns?: number): this {
    ControlConfigBuilder.addDesignerGridConfig(this.#config, columns);
    return this;
  }

  updateResponsiveFormsGridConfig(columns?: number): this {
    ControlConfigBuilder.updateResponsiveFormsGridConfig(this.#config, columns);
    return this;
  }

  addModelToItemState(): this {
    this.#itemManagerHelper.addModelToItemStateAndActiveForm(FormsCommon.toModel(this.#config));
    return this;
  }

  #set(settings: Partial<DesignControl["runtime"]>): this {
    Object.assign(this.#config.runtime, settings);
    return this;
  }
}
