import { html, nothing, type TemplateResult } from "lit-html";
import { classNames } from "#base/class-names";
import { isSameJson } from "#base/json";
import { stripAllTags } from "#base/sanitize";
import type { ValueAnswer } from "#forms/protocol";
import { cssLength, declaration, type InputConfig, inputDefaults } from "./config.ts";
import { ControlElement } from "./control-element.ts";
import { getSkeletonDelay } from "./loading-indicator.ts";
import { Mask } from "./mask.ts";
import { PopupPlacer } from "./popup-placer.ts";

/** What the entries of a repeating property ask of the repeater, which owns the list. */
export interface RepeatHost extends ControlElement {
  /** Stores one entry's value and gives the whole list to commit. */
  replaceEntry(index: number, value: unknown): unknown[];
  getChildByIndex(index: number): InputControlElement | undefined;
  startChildMaskTimer(index: number, seconds: number): void;
  clearChildMaskTimer(index: number): void;
}

/** Lists and records are equal when their content is. */
export function areValuesEqual(a: unknown, b: unknown): boolean {
  return typeof a === "object" && typeof b === "object" ? isSameJson(a, b) : a === b;
}

/** Browsers also announce Enter in a one-line input, which changes no text. */
export const isTextEdit = ({ inputType, target }: InputEvent): boolean =>
  inputType !== "insertLineBreak" || target instanceof HTMLTextAreaElement;

/** A control that shows one property's value in a frame with a label and an error message. */
export class InputControlElement<Config extends InputConfig = InputConfig> extends ControlElement<Config> {
  static override defaults: () => object = () => inputDefaults();

  readonly mask = new Mask(this);
  /** Plain text; known once the first data has arrived. */
  protected placeholder = "";
  /** Whether nothing but its popup reaches beyond the control's frame. */
  protected readonly staysInFrame: boolean = false;
  protected isLoading = false;

  #popupHelper: PopupPlacer | undefined;
  /** While the user types on in a text that has been committed: `show` shows the error that came meanwhile. */
  #typing: { show?(): void } | undefined;

  constructor() {
    super();
    // Captured, so that the field's own listeners know the error.
    this.shadowRoot.addEventListener("blur", () => this.#endTyping(), true);
    for (const event of ["focusin", "pointerdown"])
      this.shadowRoot.addEventListener(event, () => this.#retryFirstLoad());
  }

  /** An edit would replace a stored value that the user has not seen. */
  override get isReadOnly(): boolean {
    return super.isReadOnly || this.isValueUnknown;
  }

  /** The control's own value: in a repeat, its entry of the list in `config.value`. */
  get value(): unknown {
    const { config, repeatIndex } = this;
    return repeatIndex !== undefined && Array.isArray(config.value)
      ? config.value[repeatIndex]
      : config.value;
  }

  /** Shows nothing and sends nothing; see `commit`. */
  set value(value: unknown) {
    const { repeatHost, repeatIndex = 0 } = this;
    this.config.value = repeatHost ? repeatHost.replaceEntry(repeatIndex, value) : value;
  }

  /** The element that takes the focus: the one with the id `<id>_input`. */
  get input(): HTMLElement | undefined {
    return this.shadowRoot.getElementById(`${this.id}_input`) ?? undefined;
  }

  get repeatHost(): RepeatHost | undefined {
    return this.isInRepeat ? (this.getParentHost() as RepeatHost | undefined) : undefined;
  }

  get popupHelper(): PopupPlacer {
    this.#popupHelper ??= new PopupPlacer();
    return this.#popupHelper;
  }

  /** Whether `getInitialData` asks for the options together with the value. */
  protected get loadsOptions(): boolean {
    return false;
  }

  override focus(options?: FocusOptions): void {
    this.input?.focus(options);
  }

  hasErrors(): boolean {
    return this.errorMessage !== "";
  }

  override showError(message: string, errorCount?: number): void {
    const show = () => super.showError(message, errorCount);
    if (this.#typing) this.#typing.show = show;
    else show();
  }

  override hideError(): void {
    delete this.#typing?.show;
    super.hideError();
  }

  override async getInitialData(isRebind: boolean): Promise<void> {
    if (!isRebind) void this.#loadPlaceholder();
    if (!this.config.propertyPath) return;
    const answer = await this.getProp(this.loadsOptions, true, isRebind);
    if (!answer) return this.update();
    this.setValueInConfig(answer.value);
    this.mask.load(answer);
    await this.valueLoaded(answer, isRebind);
    this.update();
  }

  /** Takes what else the control needs from an answer. `value` is set, and the control renders afterwards. */
  protected valueLoaded(_answer: ValueAnswer, _isRebind: boolean): void | Promise<void> {}

  setValueInConfig(value: unknown): void {
    this.config.value = this.isInRepeat && !Array.isArray(value) ? [value] : value;
  }

  /** Takes the user's value and sends it. The item manager answers a real change with a rebind; other hosts needn't. */
  async commit(value: unknown, transactionId?: string): Promise<void> {
    if (!this.isEditable) return;
    this.#endTyping();
    const mayKeepError = this.hasErrors() && areValuesEqual(value, this.value);
    this.discardPendingLoads();
    this.value = value;
    this.hideError();
    this.update();
    if (!this.config.propertyPath) return;
    const sent = this.config.value;
    const stored = (await this.sendMessage({ event: "change", value: sent }, transactionId))?.value;
    if (stored && this.config.value === sent && !areValuesEqual(stored, sent)) {
      this.setValueInConfig(stored);
      this.update();
    }
    // An unchanged value isn't validated again.
    if (mayKeepError) await this.getInitialData(true);
  }

  /** The value that leaving the control would store: of the text that is being typed, or the option that keys reached. */
  protected get typedValue(): unknown {
    return undefined;
  }

  override async commitTypedText(keepsTyping = false): Promise<void> {
    const { typedValue } = this;
    if (!keepsTyping) this.#endTyping();
    if (typedValue === undefined || areValuesEqual(typedValue, this.value))
      return super.commitTypedText(keepsTyping);
    const committed = this.commit(typedValue);
    if (keepsTyping) this.#typing = {};
    await committed;
  }

  /** Ends what is under way for a value that goes with its repeat entry or grid row. */
  valueRemoved(): void {}

  async getPlaceholderText(): Promise<string> {
    const { placeholder, useDefaultPlaceholder, propertyPath } = this.config;
    if (!useDefaultPlaceholder || !propertyPath) return stripAllTags(placeholder);
    const { locale, systemConfig } = this.numberLocalizationHelper;
    const answer = await this.sendMessage({ event: "getDefaultPlaceholder", locale, systemConfig });
    return stripAllTags(answer?.value || placeholder);
  }

  /** The text of the option that stands for no value. */
  protected localiseNoneValue(group: "select-box" | "type-ahead"): string {
    return `- ${this.strings(group).none} -`;
  }

  override changeLocale(): void {
    super.changeLocale();
    void this.#loadPlaceholder();
  }

  override errorChanged(): void {
    this.mask.errorChanged();
    super.errorChanged();
  }

  protected showLoadingIndicator(): void {
    this.style.setProperty("--kzr-skeleton-delay", `${getSkeletonDelay()}ms`);
    this.isLoading = true;
    this.update();
  }

  protected hideLoadingIndicator(): void {
    this.isLoading = false;
    this.update();
  }

  /** Renders the control as open and places the popup, which is at least as wide as the input. */
  protected openDropPopup(popup: HTMLElement, anchor = this.input, alignRight = false): void {
    this.isPopupOpen = true;
    this.update();
    popup.style.minWidth = `${anchor?.offsetWidth ?? 0}px`;
    this.popupHelper.positionPopup(popup, anchor, { alignRight });
    this.removeTooltip();
  }

  protected closeDropPopup(): void {
    this.isPopupOpen = false;
    this.#popupHelper?.closePopup();
    this.update();
  }

  protected override detached(): void {
    this.mask.stopTimer();
    this.#typing = undefined;
    if (this.isPopupOpen) this.closeDropPopup();
  }

  /** For "aria-describedby": the ids of the error message, which not every reader finds otherwise, and the help text. */
  protected get descriptionIds(): string {
    return `${this.id}_Error ${this.id}_Help`;
  }

  /** The frame of every input control: label, the control's own content, error message. */
  protected renderOuterHTML(content: unknown, extraClass = "", part?: string): TemplateResult {
    const { config, isInGrid } = this;
    const classes = classNames(
      extraClass,
      "kzr-control-container",
      this.isLoading && "kzr-loading-indicator",
      isInGrid ? "kzr-control-in-grid kzr-label-column" : `kzr-label-${config.label.position}`,
      this.isInRepeat && "kzr-control-in-repeat",
      this.isReadOnly && "kzr-readonly",
      this.isDisabled && "kzr-disabled",
      this.shownError && "kzr-feedback-error",
      this.staysInFrame && !this.isPopupOpen && "kzr-isolated",
    );
    const background = this.qz5SingletonControlsRenderHelper.getBackgroundColor(config);
    const labelWidth =
      config.label.position === "row" ? declaration("width", cssLength(config.label.width)) : "";
    return html`<div class=${classes} part=${part ?? nothing} .style=${background}>
      <div class="kzr-label-container" .style=${labelWidth}>${this.showsLabel ? this.renderLabel() : nothing}</div>
      ${content}
      <div class="kzr-error" role="alert" id="${this.id}_Error">${this.shownError}</div>
      ${config.tooltip ? html`<div id="${this.id}_Help" hidden>${stripAllTags(config.tooltip)}</div>` : nothing}
    </div>`;
  }

  /** A repeater shows the label of its entries, and a grid's header that of its cells. */
  protected get showsLabel(): boolean {
    return this.config.label.show === true && !this.isInRepeat && !this.isInGrid;
  }

  protected renderLabel(): TemplateResult {
    const { labelStyle, required } = this.config;
    const wraps = labelStyle !== "" && !/text-align: (left|start)/.test(labelStyle);
    const style =
      labelStyle &&
      `${labelStyle.replace("text-align", "justify-content")}${wraps ? "; white-space: normal" : ""};`;
    return html`<label
      class=${classNames("kzr-label", required && !this.isReadOnly && "kzr-required")}
      part="qz5mc-label-css-part"
      for="${this.id}_input"
      id="${this.id}_label"
      .style=${style}
    >${this.getAriaLabel()}</label>`;
  }

  #endTyping(): void {
    const typing = this.#typing;
    this.#typing = undefined;
    typing?.show?.();
  }

  #retryFirstLoad(): void {
    if (!this.isValueUnknown) return;
    this.hideError();
    void this.getInitialData(false);
  }

  async #loadPlaceholder(): Promise<void> {
    const placeholder = await this.getPlaceholderText();
    if (placeholder === this.placeholder) return;
    this.placeholder = placeholder;
    this.update();
  }
}
