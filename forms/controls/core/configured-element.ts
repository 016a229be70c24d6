import { memoize, toLanguageTag } from "#base/intl";
import { stripAllTags } from "#base/sanitize";
import type { ControlDefinition } from "#forms/protocol";
import { ComponentMapper } from "./component-mapper.ts";
import { type ControlConfig, mergeConfigs } from "./config.ts";
import { ControlsRenderer } from "./controls-renderer.ts";
import {
  type OwnLocalization,
  Qz5SingletonDateLocalizationHelper,
  Qz5SingletonNumberLocalizationHelper,
  RuntimeStringLocalizer,
  type RuntimeStrings,
} from "./localization.ts";
import type { RuntimeMessageHelper } from "./runtime-message-helper.ts";
import { Qz5SingletonControlsHelper } from "./shared-state.ts";
import { ThemedElement } from "./themed-element.ts";

const getCollator = memoize((locale: string) => new Intl.Collator(toLanguageTag(locale), { numeric: true }));

/** What a control has been told: its configuration, the attributes that its host passes down, and its language. */
export abstract class ConfiguredElement<Config extends ControlConfig = ControlConfig> extends ThemedElement {
  /** Every key that the control reads beyond the common ones, with its default. Other keys are dropped. */
  static defaults: () => object = () => ({});

  readonly componentMapper = new ComponentMapper();
  readonly qz5SingletonControlsHelper = new Qz5SingletonControlsHelper();
  readonly qz5SingletonControlsRenderHelper: InstanceType<typeof ControlsRenderer> = new ControlsRenderer();
  readonly stringLocalizationHelper: InstanceType<typeof RuntimeStringLocalizer> =
    new RuntimeStringLocalizer();

  /** The form's bus: a root creates it, every other control takes its host's. */
  qz5SingletonSendMessageHelper: RuntimeMessageHelper | undefined;
  /** A root is given it; the others have the attribute of their host. */
  protected ownDataSource: string | undefined;
  /** What a rule has said; it holds over the configuration's `disabled`. */
  protected isDisabledByRule: boolean | undefined;

  #config: Config | undefined;
  /** The locale that children keep while a top container loads the strings of a new one. */
  #previousLocale: string | undefined;

  /** Assigning a definition merges it over the defaults of its type. */
  get config(): Config {
    this.#config ??= this.mergeConfigs({ type: "text-box" });
    return this.#config;
  }

  set config(definition: ControlDefinition | Config) {
    this.#config = this.mergeConfigs(definition);
    this.configChanged();
  }

  protected get themeSettings(): Config {
    return this.config;
  }

  protected get hasConfig(): boolean {
    return this.#config !== undefined;
  }

  /** The control has been given another configuration. */
  protected abstract configChanged(): void;

  mergeConfigs(definition: ControlDefinition | Config): Config {
    const type = String(definition.type ?? "");
    const defaults = this.componentMapper.getDefaultConfig(type, this.dataLocale);
    // A wrapper such as the repeater has the type of what it wraps, and keys of its own.
    if (this.componentMapper.getTagNameForType(type) !== this.localName) {
      Object.assign(defaults, (this.constructor as typeof ConfiguredElement).defaults());
    }
    return mergeConfigs(defaults, definition) as Config;
  }

  get itemId(): string {
    return this.getAttribute("data-item-id") ?? "";
  }

  get dataSource(): string {
    return this.ownDataSource ?? this.getAttribute("data-source") ?? "";
  }

  get dataLocale(): string {
    return this.getAttribute("data-locale") ?? "en";
  }

  get dataType(): string {
    return this.getAttribute("data-type") ?? this.config.dataType;
  }

  /** The ids of the enclosing grid rows, joined by "."; empty outside grids. */
  get rowIndex(): string {
    return this.getAttribute("data-row-index") ?? "";
  }

  get isInGrid(): boolean {
    return this.getAttribute("data-is-in-grid") === "true";
  }

  get repeatIndex(): number | undefined {
    const index = this.getAttribute("data-nr-repeat") ?? "";
    return /^\d+$/.test(index) ? Number(index) : undefined;
  }

  get isInRepeat(): boolean {
    return this.repeatIndex !== undefined;
  }

  get isReadOnly(): boolean {
    return this.config.readOnly === true || this.getAttribute("data-read-only") === "true";
  }

  get isDisabled(): boolean {
    return (
      (this.isDisabledByRule ?? this.config.disabled === true) ||
      this.getAttribute("data-disabled") === "true"
    );
  }

  get isEditable(): boolean {
    return !this.isReadOnly && !this.isDisabled;
  }

  /** True in a form that is rearranged for a small screen. */
  get isNarrow(): boolean {
    return this.hasAttribute("data-narrow");
  }

  getID(): string {
    return [this.config.id, this.repeatIndex, this.rowIndex]
      .filter((part) => part !== undefined && part !== "")
      .join("_");
  }

  /** What every child control gets from its host. */
  getInheritedAttributes(): Record<string, string | undefined> {
    return {
      "data-item-id": this.itemId,
      "data-source": this.dataSource,
      "data-locale": this.#previousLocale ?? this.dataLocale,
      "data-read-only": String(this.isReadOnly),
      "data-disabled": String(this.isDisabled),
      "data-theme": this.dataTheme,
      "data-narrow": this.isNarrow ? "" : undefined,
    };
  }

  /** What a control that wraps another one passes on of its own place in a grid. */
  protected getCellAttributes(): Record<string, string | undefined> {
    return this.isInGrid ? { "data-is-in-grid": "true", "data-row-index": this.rowIndex } : {};
  }

  /** Small letters by the rules of the form's language: the "I" of a Turkish form has no dot. */
  toLowerCase(text: string): string {
    return text.toLocaleLowerCase(toLanguageTag(this.dataLocale));
  }

  /** The order of texts in the form's language, and of numbers within them. */
  get collator(): Intl.Collator {
    return getCollator(this.dataLocale);
  }

  /** The label as it names the control, without markup. */
  getAriaLabel(): string {
    return stripAllTags((this.config as { label?: { text?: unknown } }).label?.text);
  }

  get dateLocalizationHelper(): InstanceType<typeof Qz5SingletonDateLocalizationHelper> {
    return this.#ownLocalization?.dates ?? new Qz5SingletonDateLocalizationHelper();
  }

  get numberLocalizationHelper(): InstanceType<typeof Qz5SingletonNumberLocalizationHelper> {
    return this.#ownLocalization?.numbers ?? new Qz5SingletonNumberLocalizationHelper();
  }

  get #ownLocalization(): OwnLocalization | undefined {
    return this.qz5SingletonSendMessageHelper?.localization;
  }

  strings<Group extends keyof RuntimeStrings>(group: Group): RuntimeStrings[Group] {
    return (
      this.#ownLocalization?.strings?.[group] ??
      this.stringLocalizationHelper.getLocalisationsForControl(group)
    );
  }

  /** For the locale that the element has now. */
  protected async loadStrings(previousLocale: string): Promise<void> {
    const locale = this.dataLocale;
    this.#previousLocale ??= previousLocale;
    if (this.#ownLocalization) {
      await this.#ownLocalization.loadStrings(locale);
    } else {
      this.stringLocalizationHelper.setCurrentLocale(locale);
      await this.stringLocalizationHelper.getLocalisationFile();
    }
    if (locale === this.dataLocale) this.#previousLocale = undefined;
  }
}
