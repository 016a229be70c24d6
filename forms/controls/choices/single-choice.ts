import { html, nothing, type TemplateResult } from "lit-html";
import { inlineKey, listStep } from "#base/keys";
import { EMPTY_OPTION_CLASS, type Option, type ValueAnswer } from "#forms/protocol";
import { type InputConfig, InputControlElement } from "../core/index.ts";

/** One choice among options that all show at once: the radio group and the toggle control. */
export abstract class SingleChoice<
  Config extends InputConfig = InputConfig,
> extends InputControlElement<Config> {
  /** Loaded with the value. An owner sets them, and `value`, on a control without a property. */
  options: Option[] = [];

  /** The one option that the Tab key reaches: the chosen one, else the first. */
  override get input(): HTMLElement | undefined {
    return this.find('[role="radio"][tabindex="0"]');
  }

  protected override get loadsOptions(): boolean {
    return true;
  }

  protected get chosenIndex(): number {
    return this.options.findIndex(({ value }) => String(value) === String(this.value));
  }

  override async getInitialData(isRebind: boolean): Promise<void> {
    if (!isRebind && this.config.propertyPath) {
      this.showLoadingIndicator();
      // The placeholder stands for the options, which come with the value.
      this.undoHideBeforeRendering();
    }
    await super.getInitialData(isRebind);
    this.hideLoadingIndicator();
  }

  protected override valueLoaded({ options }: ValueAnswer): void {
    this.options = (options || []).filter((option) => option.class !== EMPTY_OPTION_CLASS);
  }

  /** What choosing an option does. An owner may bind one of its own operations in its place. */
  changeState(option: Option): unknown {
    return this.commit(option.value);
  }

  protected renderGroup(
    groupClass: string,
    optionClass: (isChosen: boolean) => string,
    content: (option: Option) => unknown,
  ): TemplateResult {
    const { id, chosenIndex } = this;
    const options = this.options.map(
      (option, index) => html`<div
        role="radio"
        class=${optionClass(index === chosenIndex)}
        aria-checked=${index === chosenIndex}
        tabindex=${this.isDisabled ? nothing : index === Math.max(chosenIndex, 0) ? 0 : -1}
        @click=${() => this.#choose(index)}
        @keydown=${(event: KeyboardEvent) => this.#keyDown(event, index)}
      >${content(option)}</div>`,
    );
    return html`<div
      role="radiogroup"
      class="${groupClass} kzr-has-tooltip"
      id="${id}_input"
      aria-label=${this.getAriaLabel() || nothing}
      aria-required=${this.config.required}
      aria-readonly=${this.isReadOnly}
      aria-disabled=${this.isDisabled}
      aria-invalid=${this.hasErrors()}
      aria-errormessage="${id}_Error"
      aria-describedby=${this.descriptionIds}
    >${options}</div>`;
  }

  #choose(index: number): void {
    const option = this.options[index];
    const isNew = index !== this.chosenIndex || this.hasErrors();
    if (option && this.isEditable && isNew) void this.changeState(option);
  }

  /** The arrows choose the next option, as in a native radio group. */
  #keyDown(event: KeyboardEvent, index: number): void {
    const step = event.key === " " || event.key === "Enter" ? 0 : listStep(inlineKey(event));
    if (step === undefined) return;
    event.preventDefault();
    const next = (index + step + this.options.length) % this.options.length;
    this.#choose(next);
    this.shadowRoot.querySelectorAll<HTMLElement>('[role="radio"]')[next]?.focus();
  }
}
