import { html, nothing, type TemplateResult } from "lit-html";
import { classMap } from "lit-html/directives/class-map.js";
import { live } from "lit-html/directives/live.js";
import type { ControlDefinition, ValueAnswer } from "#forms/protocol";
import { TextEntry } from "../text/index.ts";
import classic from "./date-control.classic.css?inline";
import base from "./date-control.css?inline";
import yelq from "./date-control.yelq.css?inline";
import type { DatePickerPopupControl } from "./date-picker-popup.ts";
import {
  type DayPeriod,
  emptyTime,
  getTimeFields,
  localDay,
  readStoredDate,
  readTimeField,
  type TimeFields,
  toInstant,
  toStoredDate,
  utcDay,
} from "./date-values.ts";
import { adjustDelimiters } from "./delimiters.ts";

export const POPUP_TAG = "qz5mc-date-picker-popup";

const popupDefinition: ControlDefinition = { type: "date-picker-popup" };

/** A day, or a day with a time: typed in the locale's format, or picked in a calendar. `value` is the stored text. */
export class DateControl extends TextEntry {
  static override styles = [{ base, yelq, classic }];

  /** The day that the open calendar marks, as "2024-05-01"; null while the value is masked. */
  currentDateAttr: string | null = null;
  time: TimeFields = emptyTime;

  #whileOpen: AbortController | undefined;

  get withTime(): boolean {
    return this.dataType === "dateTime";
  }

  /** The value as a date, a day as its UTC midnight. Null for an empty, masked or invalid value. */
  get date(): Date | null {
    return this.mask.isInMaskedState ? null : readStoredDate(this.value, this.withTime);
  }

  get popupContainer(): DatePickerPopupControl | undefined {
    return this.find<DatePickerPopupControl>(POPUP_TAG);
  }

  protected override render(): unknown {
    const { id, isPopupOpen } = this;
    const { openButtonAriaLabel } = this.strings("datetime");
    const popupClasses = classMap({
      "kzr-date-picker-container": true,
      "kzr-date-picker-container-open": isPopupOpen,
      "kzr-date-picker-container-closed": !isPopupOpen,
    });
    const content = html`<div
      class="kzr-control-content-date kzr-select-container-relative"
      @keydown=${this.#calendarKeyDown}
      @focusout=${this.#focusLeft}
    >${this.#renderInput()}<button
        type="button"
        class="kzr-select-button kzr-select-button-date kzr-button-subtle"
        aria-label=${[openButtonAriaLabel, this.text].filter(Boolean).join(", ")}
        ?disabled=${!this.isEditable}
        @click=${this.openCalendar}
      ></button>${this.mask.renderMaskButton()}<div
        class=${popupClasses}
        id="${id}_datepicker_container"
        data-use-auto-width
      >${isPopupOpen ? this.#renderPopup() : nothing}</div></div>`;
    return this.renderOuterHTML(content, "kzr-date-container");
  }

  protected override updated(): void {
    if (this.isPopupOpen && !this.isEditable) this.cancel();
    else this.popupContainer?.update();
  }

  /** Takes the value of an answer and gives it as a date, or with `asText` as it is. Null when there is none. */
  parseDateResponse({ value }: Pick<ValueAnswer, "value">, asText: boolean): Date | string | null {
    this.setValueInConfig(value);
    return asText ? String(this.value ?? "") || null : readStoredDate(this.value, this.withTime);
  }

  protected override async valueLoaded(answer: ValueAnswer): Promise<void> {
    // Without a date, an open calendar keeps what has been picked so far.
    const loaded = this.parseDateResponse(answer, this.mask.isInMaskedState);
    if (loaded instanceof Date) this.#select(loaded);
    await super.valueLoaded(answer);
  }

  /** A text that is no date is stored as typed, for the item manager to refuse. */
  protected override parseText(text: string): string {
    const date = this.dateLocalizationHelper.getDateFromString(text, this.withTime)?.date;
    if (!date) return text.trim() === "" ? "" : text;
    return toStoredDate(date, this.withTime);
  }

  protected override formatText(value: unknown): unknown {
    const { date } = this;
    return date ? this.dateLocalizationHelper.formatDate(date, this.withTime) : value;
  }

  override async commit(value: unknown, transactionId?: string): Promise<void> {
    await super.commit(value, transactionId);
    const isInvalid = value !== "" && value === this.value && !readStoredDate(value, this.withTime);
    if (isInvalid && !this.hasErrors()) this.showError(this.strings("datetime").invalidDateError, 0);
  }

  protected override itemChanged(): void {
    super.itemChanged();
    this.cancel();
  }

  /** Edits inside the text are left alone, since rewriting it would move the caret. */
  protected addDelimiterOnChange({ inputType = "", isComposing }: InputEvent): void {
    const { input } = this;
    if (input && !isComposing && input.selectionEnd === input.value.length) {
      const { localeObject } = this.dateLocalizationHelper.getLocaleObject();
      const edit = { before: this.text, after: input.value, inputType };
      input.value = adjustDelimiters(edit, localeObject, this.withTime);
    }
    this.inputHandle();
  }

  /** Opens the closed calendar and closes the open one. */
  openCalendar(): void {
    if (this.isPopupOpen) this.cancel();
    else this.#open();
  }

  #open(): void {
    const container = this.find(".kzr-date-picker-container");
    if (!container || !this.isEditable) return;
    void this.changeState();

    const { date } = this;
    const today = localDay(new Date());
    this.currentDateAttr = this.mask.isInMaskedState ? null : today;
    this.time = emptyTime;
    if (date) this.#select(date);

    this.isPopupOpen = true;
    this.update();
    this.popupHelper.positionPopup(container, this.input);
    this.popupContainer?.showDay(this.currentDateAttr ?? today);
    this.removeTooltip();
    this.#whileOpen = new AbortController();
    const { signal } = this.#whileOpen;
    document.addEventListener("click", (event) => this.closeDrop(event), { signal, capture: true });
  }

  override openDrop(): void {
    this.openCalendar();
  }

  /** Closes the calendar, without storing what is being typed in a time field. */
  cancel(): void {
    if (!this.isPopupOpen) return;
    // First, since a time field reports a change when it loses the focus.
    this.isPopupOpen = false;
    if (this.popupContainer?.matches(":focus-within")) this.focus();
    this.closeDropPopup();
  }

  protected closeDrop(event: Event): void {
    const parts = [this.find(".kzr-date-picker-container"), this.find(".kzr-select-button-date")];
    if (!parts.some((part) => part && event.composedPath().includes(part))) this.cancel();
  }

  protected override closeDropPopup(): void {
    this.#whileOpen?.abort();
    super.closeDropPopup();
  }

  /** A day, month or year of the calendar was pressed. */
  dateChangedStart(event: Event): void {
    const { classList, dataset } = event.composedPath()[0] as HTMLElement;
    const popup = this.popupContainer;
    if (!popup || !dataset.date) return;
    if (classList.contains("kzr-year")) popup.yearChanged(dataset.date);
    else if (classList.contains("kzr-month")) popup.monthChanged(dataset.date);
    else this.#dayPicked(dataset.date);
  }

  #dayPicked(day: string): void {
    this.currentDateAttr = day;
    void this.apply();
    if (this.withTime) this.popupContainer?.dayChanged(day);
    else this.cancel();
  }

  /** A field of twelve hours takes a 24-hour value too: 15 is 3 in the afternoon. */
  hoursChangedComplete(event: Event): void {
    const isMilitaryTime = this.dateLocalizationHelper.isMilitaryTime();
    const [min, max] = isMilitaryTime ? [0, 23] : [1, 12];
    const field = event.target as HTMLInputElement;
    const hours = Number(readTimeField(field.value, 0, 23));
    if (this.isPopupOpen && !isMilitaryTime && (hours === 0 || hours > 12)) {
      field.value = String(hours % 12 || 12);
      this.time = { ...this.time, AMPM: hours === 0 ? "AM" : "PM" };
    }
    this.#timeFieldChanged(event, "hoursValue", min, max);
  }

  minutesChangedComplete(event: Event): void {
    this.#timeFieldChanged(event, "minsValue", 0, 59);
  }

  setAMPM(AMPM: DayPeriod): void {
    this.time = { ...this.time, AMPM };
    this.update();
    void this.apply();
  }

  /** Stores the day and time of the open calendar. */
  protected async apply(): Promise<void> {
    const day = this.currentDateAttr;
    if (!day) return;
    const isMilitaryTime = this.dateLocalizationHelper.isMilitaryTime();
    this.mask.beforeEdit();
    await this.commit(this.withTime ? toInstant(day, this.time, isMilitaryTime) : day);
    await this.dataUpdate();
  }

  #select(date: Date): void {
    this.currentDateAttr = this.withTime ? localDay(date) : utcDay(date);
    if (this.withTime) this.time = getTimeFields(date, this.dateLocalizationHelper.isMilitaryTime());
  }

  /** An entry out of range gives way to the previous one. */
  #timeFieldChanged(event: Event, name: "hoursValue" | "minsValue", min: number, max: number): void {
    if (!this.isPopupOpen) return;
    const field = event.target as HTMLInputElement;
    const text = readTimeField(field.value, min, max);
    field.value = text ?? this.time[name];
    if (text === undefined) return;
    this.time = { ...this.time, [name]: text };
    void this.apply();
  }

  /** The keys of the calendar and its button don't reach a grid or dialog around the control. */
  #calendarKeyDown(event: KeyboardEvent): void {
    const { key, target, ctrlKey, metaKey } = event;
    const closes = key === "Escape" && this.isPopupOpen;
    const pressesButton = target instanceof HTMLButtonElement && (key === "Enter" || key === " ");
    const isInCalendar = target === this.popupContainer && !ctrlKey && !metaKey;
    if (closes || pressesButton || isInCalendar) event.stopPropagation();
    if (!closes) return;
    event.preventDefault();
    this.cancel();
  }

  /** Enter commits also a text that got a delimiter: after that, browsers may report no change. */
  protected override keyDown(event: KeyboardEvent): void {
    if (event.key === "Enter") void this.changeState();
    else super.keyDown(event);
  }

  #focusLeft({ relatedTarget }: FocusEvent): void {
    // Without a new target the window has lost the focus, or a click follows that `closeDrop` hears.
    if (relatedTarget instanceof Node && !this.shadowRoot.contains(relatedTarget)) this.cancel();
  }

  #renderInput(): TemplateResult {
    const { config, id } = this;
    return html`<input
      class="kzr-input kzr-date-control-input kzr-has-tooltip"
      id="${id}_input"
      role="combobox"
      size="1"
      autocomplete="off"
      aria-autocomplete="none"
      aria-haspopup="dialog"
      aria-expanded=${this.isPopupOpen}
      aria-controls="${id}_popup_container"
      aria-errormessage="${id}_Error"
      aria-describedby=${this.descriptionIds}
      aria-invalid=${this.hasErrors()}
      aria-label=${this.getAriaLabel() || nothing}
      aria-required=${config.required}
      .style=${config.textStyle}
      placeholder=${this.placeholder || nothing}
      ?readonly=${this.isReadOnly}
      ?disabled=${this.isDisabled}
      .value=${live(this.text)}
      @beforeinput=${this.beforeInput}
      @input=${this.addDelimiterOnChange}
      @keydown=${this.keyDown}
      @change=${this.changeState}
      @blur=${this.handleBlur}
    />`;
  }

  #renderPopup(): unknown {
    const attributes = {
      id: `${this.id}_popup_container`,
      role: "dialog",
      "aria-label": this.getAriaLabel() || this.strings("datetime").openButtonAriaLabel,
      "data-type": this.dataType,
    };
    return this.renderControl({ definition: popupDefinition, tag: POPUP_TAG, attributes });
  }
}
