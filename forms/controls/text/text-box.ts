import { html, nothing, type TemplateResult } from "lit-html";
import { literal } from "lit-html/static.js";
import { editNumber, numberEvents } from "#base/caret";
import { classNames } from "#base/class-names";
import { getSeparator, readDecimal } from "#base/culture";
import { withoutUnit } from "#base/number";
import type { ConfigOf } from "../core/index.ts";
import base from "./text-box.css?inline";
import { TextEntry, textEntryDefaults } from "./text-entry.ts";

const numericTypes = new Set(["integer", "number", "bigint", "numeric", "decimal", "currency"]);

export const textBoxDefaults = () => ({
  ...textEntryDefaults(),
  minValue: Number.NEGATIVE_INFINITY,
  maxValue: Number.POSITIVE_INFINITY,
});

export type TextBoxConfig = ConfigOf<typeof textBoxDefaults>;

/** One line of text, or a number in the form's locale. */
export class TextBox<Config extends TextBoxConfig = TextBoxConfig> extends TextEntry<Config> {
  static override styles = [{ base }];
  static override defaults: () => object = textBoxDefaults;

  protected override readonly staysInFrame = true;

  #currencySymbol = "";
  #currencyCode = "";

  constructor() {
    super();
    for (const type of numberEvents)
      this.shadowRoot.addEventListener(type, (event) => this.#editNumber(event), true);
  }

  protected override render(): unknown {
    return this.renderOuterHTML(html`<div class="kzr-input-container">${this.renderInput()}</div>`);
  }

  protected renderInput(): TemplateResult {
    const symbol = this.#currencySymbol;
    const symbolClass = this.qz5SingletonControlsRenderHelper.getClassForCurrencySymbol(symbol);
    const isNumeric = numericTypes.has(this.dataType);
    const classes = classNames(
      "kzr-input",
      isNumeric && "kzr-control-numeric",
      symbol && "kzr-input-currency",
      "kzr-has-tooltip",
    );
    const shownSymbol = html`<span class="kzr-input-currency-symbol ${symbolClass}">${symbol}</span>`;
    return html`${symbol ? shownSymbol : nothing}${this.renderEntry(literal`input`, classes, 1)}`;
  }

  /** Without a tooltip of its own, a read-only field shows in it the text that it cuts off. */
  override getTooltipText(element: Element): string {
    const isCut = this.isReadOnly && element.scrollWidth > element.clientWidth;
    return super.getTooltipText(element) || (isCut ? this.text : "");
  }

  override async getInitialData(isRebind: boolean): Promise<void> {
    await super.getInitialData(isRebind);
    await this.setCurrencySymbol();
  }

  override changeLocale(): void {
    super.changeLocale();
    void this.setCurrencySymbol();
  }

  async setCurrencySymbol(): Promise<void> {
    if (this.dataType !== "currency" || !this.config.propertyPath) return;
    const answer = await this.sendMessage({ event: "getSchemaValue", schemaPath: "qvFormat.currencyCode" });
    const { locale } = this.numberLocalizationHelper;
    this.#currencyCode = String(answer?.value ?? "");
    this.#currencySymbol = this.qz5SingletonControlsRenderHelper.getCurrencySymbol(
      this.#currencyCode,
      locale,
    );
    this.update();
  }

  override async commit(value: unknown, transactionId?: string): Promise<void> {
    await super.commit(value, transactionId);
    if (numericTypes.has(this.dataType) && !this.hasErrors()) this.checkValueInRange(this.value);
  }

  /** Shows a message for a number outside the configured bounds, or outside the given ones where there are none. */
  checkValueInRange(
    value: unknown,
    lower = Number.NEGATIVE_INFINITY,
    upper = Number.POSITIVE_INFINITY,
  ): boolean {
    const number = readDecimal(value);
    const min = readDecimal(this.config.minValue) ?? lower;
    const max = readDecimal(this.config.maxValue) ?? upper;
    const strings = this.strings("text-box");
    if (number?.lessThan(min)) this.showError(strings.enterGreaterValueMessage.replace("$$", `${min}`), 0);
    else if (number?.greaterThan(max))
      this.showError(strings.enterLesserValueMessage.replace("$$", `${max}`), 0);
    else return true;
    return false;
  }

  /** Only for what needs neither a sign nor a separator, which some phones don't have among their digits. */
  protected override get keyboard(): string | undefined {
    const isWhole = this.dataType === "integer" || this.dataType === "bigint";
    return isWhole && readDecimal(this.config.minValue)?.greaterThanOrEqualTo(0) ? "numeric" : undefined;
  }

  protected override parseText(text: string): unknown {
    if (!numericTypes.has(this.dataType)) return text;
    // An amount that was copied, or that people write as on a receipt, has the currency of the field, if that has one.
    const number = withoutUnit(text, this.#currencyCode || undefined).replace(this.#currencySymbol, "");
    return this.numberLocalizationHelper.normalizeAndFormatValue({ dataType: this.dataType }, number);
  }

  protected override formatText(value: unknown): unknown | Promise<unknown> {
    const { config, dataType } = this;
    return numericTypes.has(dataType) ? this.formatValue(config.propertyPath, value, dataType) : value;
  }

  /** An edit that has changed nothing may have taken out the groups. */
  protected override handleBlur(): void {
    super.handleBlur();
    this.update();
  }

  #editNumber(event: Event): void {
    if (event.target !== this.input || !numericTypes.has(this.dataType)) return;
    const isNumber = this.draft === undefined && readDecimal(this.value) !== undefined;
    const { locale } = this.numberLocalizationHelper;
    editNumber(event, isNumber ? this.text.replaceAll(getSeparator(locale, "group"), "") : undefined);
  }
}
