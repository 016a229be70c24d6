import { html, nothing } from "lit-html";
import { repeat } from "lit-html/directives/repeat.js";
import { classNames } from "#base/class-names";
import { type ConfigOf, InputControlElement, inputDefaults, type RepeatHost } from "../core/index.ts";
import base from "./repeater.css?inline";

const defaults = () => ({ ...inputDefaults(), maxAllowed: 0 });

/** A repeating property: one control of the property's type for each entry of its list. */
export class Repeater extends InputControlElement<ConfigOf<typeof defaults>> implements RepeatHost {
  static override styles = [{ base, yelq: ":host { --entry-gap: 6px; }" }];
  static override defaults = defaults;

  /** One for each entry. A control stays with its entry, since it may hold typed text or a file in transfer. */
  #entryKeys: symbol[] = [];
  /** In a closed tab the control has no height yet. The observer's callback itself must not resize it. */
  readonly #resizeObserver = new ResizeObserver(() => requestAnimationFrame(() => this.calculateHeight()));

  /** An empty list still shows one entry. */
  override get value(): unknown[] {
    const { value } = this.config;
    if (Array.isArray(value) && value.length > 0) return value;
    const isEmpty = Array.isArray(value) || this.qz5SingletonControlsHelper.isEmptyField(value);
    return [isEmpty ? this.#emptyEntry : value];
  }

  override set value(entries: unknown) {
    this.config.value = entries;
  }

  override get input(): HTMLElement | undefined {
    return this.getChildByIndex(0);
  }

  get repeaterControlContainer(): HTMLElement | undefined {
    return this.find(".kzr-repeater-control-container");
  }

  override connectedCallback(): void {
    super.connectedCallback();
    this.#resizeObserver.observe(this);
  }

  /** Text areas take the height that was designed for the property, each of them whole. */
  calculateHeight(): void {
    const entries = this.repeaterControlContainer;
    const measured = this.config.label.position === "row" ? this.find(".kzr-control-container") : entries;
    if (!entries || !measured?.offsetHeight || entries.style.getPropertyValue("--input-height")) return;
    // Together the entries can be higher than designed.
    entries.classList.add("kzr-repeater-measured");
    entries.style.setProperty("--input-height", `${measured.offsetHeight}px`);
    entries.classList.remove("kzr-repeater-measured");
  }

  getChildByIndex(index: number): InputControlElement | undefined {
    return this.find(`[data-nr-repeat="${index}"]`);
  }

  replaceEntry(index: number, value: unknown): unknown[] {
    const entries = [...this.value];
    entries[index] = value;
    this.value = entries;
    return entries;
  }

  /** One timer masks the whole list. */
  startChildMaskTimer(_index: number, seconds: number): void {
    this.mask.startTimer(seconds);
  }

  clearChildMaskTimer(): void {
    this.mask.stopTimer();
  }

  override async getInitialData(isRebind: boolean): Promise<void> {
    await super.getInitialData(isRebind);
    await Promise.all(this.value.map((_, index) => this.getChildByIndex(index)?.loaded));
  }

  async addEntryAfter(index: number): Promise<void> {
    if (!this.isEditable || this.#isFull) return;
    const entry = this.getAttribute("data-default-component-id") ?? this.#emptyEntry;
    this.#entryKeys.splice(index + 1, 0, Symbol());
    await this.updateValue("repeatingEntryAdded", index + 1, this.value.toSpliced(index + 1, 0, entry));
  }

  async removeEntry(index: number): Promise<void> {
    if (!this.isEditable || index < 0 || index >= this.value.length) return;
    this.getChildByIndex(index)?.valueRemoved();
    this.#entryKeys.splice(index, 1);
    await this.updateValue("repeatingEntryRemoved", index, this.value.toSpliced(index, 1));
  }

  /**
   * The item manager hears of the entry first, so that the masking state moves with the list. Nothing here waits for
   * the answers: meanwhile the user may change another entry.
   */
  protected async updateValue(event: string, controlIndex: number, entries: unknown[]): Promise<void> {
    const sent = [this.sendMessage({ event, controlIndex }), this.commit(entries)];
    const next = this.getChildByIndex(Math.min(controlIndex, this.value.length - 1));
    await next?.loaded;
    next?.focus();
    await Promise.all(sent);
  }

  protected override detached(): void {
    this.#resizeObserver.disconnect();
    super.detached();
  }

  protected override showsErrorsOf(repeatIndex: number | ""): boolean {
    return repeatIndex === "";
  }

  protected override render(): unknown {
    const { length } = this.value;
    this.#entryKeys = Array.from({ length }, (_, index) => this.#entryKeys[index] ?? Symbol());
    const entries = this.config.propertyPath
      ? repeat(
          this.#entryKeys,
          (key) => key,
          (_, index) => this.#newChildControlHTML(index),
        )
      : nothing;
    return this.renderOuterHTML(
      html`<div
        class=${classNames("kzr-input-container kzr-repeater-control-container", this.#isFull && "kzr-repeater-max-allowed")}
        role="group"
        aria-label=${this.getAriaLabel() || nothing}
      >${entries}</div>`,
      "",
      "kzr-control-container-css-part",
    );
  }

  get #emptyEntry(): "" | null {
    return this.dataType === "string" ? "" : null;
  }

  get #isFull(): boolean {
    return this.config.maxAllowed > 0 && this.value.length >= this.config.maxAllowed;
  }

  #newChildControlHTML(index: number): unknown {
    const { addEntry, removeEntry } = this.strings("repeater");
    const control = this.renderControl({
      definition: this.config,
      tag: this.componentMapper.getTagNameForType(this.config.type),
      bindings: { config: "config" },
      attributes: { ...this.getCellAttributes(), "data-nr-repeat": `${index}`, "data-type": this.dataType },
    });
    return html`<div class="kzr-repeater-entry">
      ${control}
      <button type="button" class="kzr-repeater-delete-image" aria-label=${removeEntry} ?disabled=${!this.isEditable} @click=${() => this.removeEntry(index)}></button>
      <button type="button" class="kzr-repeater-add-image" aria-label=${addEntry} ?disabled=${!this.isEditable || this.#isFull} @click=${() => this.addEntryAfter(index)}></button>
    </div>`;
  }
}
