import { deepCopy, type JsonSchema } from "#forms/definition";
import type { ClientMessage, ItemModel, ModelProblem, ProblemRequest, RuntimeInstance } from "#forms/items";
import {
  type CommandData,
  type CommandHandler,
  type ControlDefinition,
  numberSettings,
  type RuntimeCommand,
  type SystemConfig,
} from "#forms/protocol";
import { ThemeManager } from "#forms/themes";
import { DATA_SOURCE, type FormDocument, record } from "../document/index.ts";
import type { PanelName } from "./configuration.ts";
import type { ConfigurationManager } from "./configuration-manager.ts";
import type { DesignerElement } from "./designer-element.ts";
import { ModelStore } from "./model-store.ts";
import type { LocalizationService, StringLocalizationHelper } from "./strings.ts";

export const PREVIEW_MODEL_ID = "bb73069d-5443-48ae-88b0-990c5f2f2707";

/** One of the designer's own forms. Theme, locale and string folder are the designer's. */
interface DesignerForm {
  itemId: string;
  model: ItemModel;
  config: ControlDefinition;
  schema: JsonSchema;
  additionalSchemas?: JsonSchema[];
  cssClass?: string;
  /** The panel whose configured theme variables apply. */
  panel?: PanelName;
  /** The form gets the commands for its item until this aborts. */
  signal: AbortSignal;
}

export interface ChannelServices {
  designer: DesignerElement | undefined;
  strings: StringLocalizationHelper;
  localizationService: LocalizationService;
  configurationManager: ConfigurationManager;
}

/** Renders the designer's own forms, sends them commands, and has the host validate their data. */
export class FormChannel extends ModelStore {
  readonly #services: ChannelServices;
  /** By item id. */
  readonly #forms = new Map<string, Set<CommandHandler>>();
  readonly #roots = new Map<RuntimeInstance["root"], PanelName | undefined>();

  constructor(form: FormDocument, services: ChannelServices) {
    super(form);
    this.#services = services;
    form.answer = (message) => this.#answer(message);
    this.itemManager.sendMessageToRuntime = (command) => this.sendMessageToRuntime(command);
  }

  async createInstanceOfRuntime(form: DesignerForm): Promise<RuntimeInstance> {
    const instance = await this.itemManager.createInstanceOfRuntime(
      DATA_SOURCE,
      form.itemId,
      form.model,
      form.config,
      form.cssClass,
      form.schema,
      ...this.getFormSettings(form.additionalSchemas, form.panel),
    );
    if (form.signal.aborted) return instance;
    this.addRuntimeCallback(instance.sendMessageToRuntime, form.itemId, form.signal);
    this.#roots.set(instance.root, form.panel);
    form.signal.addEventListener("abort", () => this.#roots.delete(instance.root));
    return instance;
  }

  /** Gives the panels' forms the designer's current theme. */
  changeThemeOfForms(): void {
    const { designer, configurationManager } = this.#services;
    if (!designer) return;
    for (const [root, panel] of this.#roots) {
      const themes = designer.getDesignerTheme();
      if (panel)
        ThemeManager.mergeThemeConfiguration(themes, configurationManager.getDesignerPanelTheme(panel));
      root.defaultThemeInformation = themes;
      root.dataset.theme = designer.dataTheme;
    }
  }

  addRuntimeCallback(handler: CommandHandler, itemId: string, signal: AbortSignal): void {
    if (signal.aborted) return;
    const handlers = this.#forms.get(itemId) ?? new Set();
    this.#forms.set(itemId, handlers.add(handler));
    signal.addEventListener("abort", () => {
      if (handlers.delete(handler) && handlers.size === 0) this.#forms.delete(itemId);
    });
  }

  /** @param region how numbers and days are written; by default, as the user writes them everywhere else */
  getSystemConfig(region = navigator.language): SystemConfig {
    const currentLocale = record.getCurrentFormLocale(this.form);
    const internationalization = { [currentLocale]: { fallbackLocale: region } };
    return { currentLocale, hasOwnLocale: true, internationalization, numbers: numberSettings };
  }

  /** How numbers and days are written for the form's readers: in the user's region if that has the form's language. */
  getReaderRegion(): string {
    const locale = record.getCurrentFormLocale(this.form);
    if (locale === this.#services.strings.currentLocale) return navigator.language;
    return navigator.languages.find((region) => region.split("-")[0] === locale) ?? locale;
  }

  async sendMessageToRuntime(command: RuntimeCommand): Promise<undefined> {
    const handlers = this.#forms.get(command.data?.itemId ?? "") ?? [];
    await Promise.all(Array.from(handlers, (handler) => handler(command)));
  }

  /** Sends a command such as "show", "hide" or "disable" to the forms of `data.itemId`. */
  sendCommand(data: CommandData): Promise<void> {
    return this.itemManager.sendMessageToUIRuntime(data);
  }

  /** The item's forms read the path again; "*" stands for all paths. */
  rebind(propertyPath: string, itemId: string, rowIndex?: string): Promise<void> {
    return this.sendCommand({ type: "rebind", propertyPath, itemId, rowIndex });
  }

  /** Shows a message at a field. */
  sendMessage(message: string, propertyPath: string, itemId: string): Promise<void> {
    return this.sendCommand({ type: "validate", propertyPath, itemId, errorCollection: [message] });
  }

  /** Without a host's validator all data is valid. */
  async validateModelData(
    schema: JsonSchema,
    itemId: string,
    additionalSchemas: JsonSchema[] = [],
    model: Partial<ItemModel> = this.getModel(itemId) ?? {},
  ): Promise<{ data: ModelProblem[] }> {
    const { designer, strings } = this.#services;
    const isPreview = model.id === PREVIEW_MODEL_ID;
    const problems = await designer?.externalValidator?.(
      itemId,
      deepCopy(schema),
      strings.currentLocale,
      model,
      additionalSchemas,
      isPreview,
    );
    return { data: problems ?? [] };
  }

  /** Only an item that a form shows is validated: nobody would see the errors of another. */
  async #answer(message: ClientMessage): Promise<ModelProblem[]> {
    if (message.type !== "getProblemsInModelData") return [];
    const request = message.data as ProblemRequest;
    const schema = this.itemManager.rootSchemas[request.itemId];
    if (!schema || !this.#forms.has(request.itemId)) return [];
    const cached = Object.values(this.itemManager.schemaCache);
    return (await this.validateModelData(schema, request.itemId, cached)).data;
  }

  /** The last arguments of an item manager's `createInstanceOfRuntime` and `createInstanceOfDialog`. */
  getFormSettings(additionalSchemas?: JsonSchema[], panel?: PanelName) {
    const { designer, localizationService, strings, configurationManager } = this.#services;
    return [
      undefined, // No rules.
      designer?.dataTheme,
      localizationService.getUserInterfaceLocale(),
      strings.getLocalisationFolder(),
      this.getSystemConfig(),
      panel && configurationManager.getDesignerPanelTheme(panel),
      designer?.getDesignerTheme(),
      additionalSchemas,
      designer?.commonConfig,
    ] as const;
  }
}
