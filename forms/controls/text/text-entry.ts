import { nothing, type TemplateResult } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { html, type StaticValue } from "lit-html/static.js";
import { keysOf } from "#base/keys";
import type { ValueAnswer } from "#forms/protocol";
import { type ConfigOf, InputControlElement, inputDefaults, isTextEdit } from "../core/index.ts";

export const textEntryDefaults = () => ({ ...inputDefaults(), autoComplete: "off" });

export type TextEntryConfig = ConfigOf<typeof textEntryDefaults>;

/**
 * A control whose value is typed. What the user has typed is a draft until the field is left or Enter is pressed;
 * no answer of the item manager replaces a draft.
 */
export abstract class TextEntry<
  Config extends TextEntryConfig = TextEntryConfig,
> extends InputControlElement<Config> {
  static override defaults: () => object = textEntryDefaults;

  protected draft: string | undefined;

  #displayText = "";
  #latestDisplay = 0;

  override get input(): HTMLInputElement | HTMLTextAreaElement | undefined {
    return super.input as HTMLInputElement | HTMLTextAreaElement | undefined;
  }

  /** What the field shows; templates bind it with `live`. */
  protected get text(): string {
    return this.draft ?? this.#displayText;
  }

  /** The keyboard of a phone. */
  protected get keyboard(): string | undefined {
    return undefined;
  }

  /** The native field, and the button of a masked one. @param size the width in characters, where the tag has one */
  protected renderEntry(tag: StaticValue, classes: string, size?: number): TemplateResult {
    const { config, id } = this;
    return html`<${tag}
        class=${classes}
        id="${id}_input"
        size=${size ?? nothing}
        .style=${config.textStyle}
        placeholder=${this.placeholder || nothing}
        autocomplete=${config.autoComplete || "off"}
        inputmode=${this.keyboard ?? nothing}
        aria-label=${this.getAriaLabel() || nothing}
        aria-required=${config.required}
        aria-invalid=${this.hasErrors()}
        aria-errormessage="${id}_Error"
        aria-describedby=${this.descriptionIds}
        ?readonly=${this.isReadOnly}
        ?disabled=${this.isDisabled}
        .value=${live(this.text)}
        @beforeinput=${this.beforeInput}
        @input=${this.inputHandle}
        @change=${this.changeState}
        @blur=${this.handleBlur}
        @keydown=${this.keyDown}
      ></${tag}>${this.mask.renderMaskButton()}`;
  }

  /** The value that a typed text stands for. */
  protected parseText(text: string): unknown {
    return text;
  }

  protected formatText(value: unknown): unknown | Promise<unknown> {
    return value;
  }

  override async getInitialData(isRebind: boolean): Promise<void> {
    await super.getInitialData(isRebind);
    if (!this.config.propertyPath) await this.dataUpdate();
  }

  protected override async valueLoaded(_answer: ValueAnswer): Promise<void> {
    await this.#formatDisplayText();
  }

  /** Shows `value`. */
  async dataUpdate(): Promise<void> {
    await this.#formatDisplayText();
    this.update();
  }

  /** Commits the text in the field. */
  async changeState(): Promise<void> {
    const text = this.input?.value;
    if (text === undefined || !this.isEditable) return;
    // Browsers also report a change when the draft was taken back.
    if (this.draft === undefined && text === this.#displayText) return;
    this.draft = undefined;
    this.#displayText = text;
    this.#latestDisplay++;
    await this.commit(this.parseText(text));
    await this.dataUpdate();
  }

  protected override get typedValue(): unknown {
    return this.draft === undefined ? undefined : this.parseText(this.draft);
  }

  override async commitTypedText(keepsTyping?: boolean): Promise<void> {
    if (this.draft === undefined) return;
    this.#displayText = this.draft;
    await super.commitTypedText(keepsTyping);
    await this.dataUpdate();
  }

  protected beforeInput(event: InputEvent): void {
    if (!this.isEditable || !isTextEdit(event) || !this.mask.beforeEdit()) return;
    this.draft = "";
    this.update();
  }

  protected inputHandle(): void {
    if (this.draft === undefined && this.config.propertyPath) void this.sendMessage({ event: "input" });
    this.draft = this.input?.value;
  }

  /**
   * Browsers report no change when the text is as it was on focusing, or was emptied for typing over a mask. Beside an
   * error the same text is sent too, since it may not have arrived.
   */
  protected handleBlur(): void {
    if (this.draft === undefined) return;
    if (this.mask.isTypingOver || this.draft !== this.#displayText || this.hasErrors())
      void this.changeState();
    else this.draft = undefined;
  }

  /** Ctrl+Z takes back the draft; without one, it is left to the form's undo. */
  protected keyDown(event: KeyboardEvent): void {
    if (keysOf(event) !== "mod+Z" || this.text === this.#displayText) return;
    event.preventDefault();
    event.stopPropagation();
    this.#discardDraft();
    this.update();
  }

  override changeLocale(): void {
    super.changeLocale();
    void this.dataUpdate();
  }

  /** A field that has become read-only or disabled shows the stored value. `commitTypedText` ran before. */
  override update(): void {
    if (this.draft !== undefined && !this.isEditable) this.#discardDraft();
    super.update();
  }

  protected override itemChanged(): void {
    this.#discardDraft();
  }

  #discardDraft(): void {
    this.draft = undefined;
    this.mask.isTypingOver = false;
  }

  async #formatDisplayText(): Promise<void> {
    const display = ++this.#latestDisplay;
    const text = await this.formatText(this.value);
    if (display !== this.#latestDisplay) return;
    this.#displayText = String(text ?? "");
    if (this.draft === undefined) this.mask.isTypingOver = false;
  }
}
