import { html, nothing } from "lit-html";
import { classNames } from "#base/class-names";
import { inlineKey } from "#base/keys";
import { InputControlElement } from "../core/index.ts";
import base from "./alignment-picker.css?inline";

/** The stored values, row by row. "kzr-omni-" and a value is the class that places an item there. */
const positions = ["nw", "n", "ne", "w", "ce", "e", "sw", "s", "se"] as const;
const columns = 3;

const steps: Record<string, number | undefined> = {
  ArrowLeft: -1,
  ArrowRight: 1,
  ArrowUp: -columns,
  ArrowDown: columns,
};

/** One of the eight compass points or the center, as a square of radio buttons. */
export class AlignmentPicker extends InputControlElement {
  static override styles = [{ base }];

  /** The one button that the Tab key reaches: the chosen one, else the first. */
  override get input(): HTMLElement | undefined {
    return this.find('[tabindex="0"]');
  }

  protected override render(): unknown {
    const strings = this.strings("omni-alignment");
    const chosen = (positions as readonly unknown[]).indexOf(this.value);
    const buttons = positions.map(
      (position, index) => html`<button
        type="button"
        class=${classNames("kzr-omni-button", index === chosen && "kzr-selected")}
        role="radio"
        aria-checked=${index === chosen}
        aria-label=${strings[position]}
        tabindex=${index === Math.max(chosen, 0) ? 0 : -1}
        ?disabled=${this.isDisabled}
        @click=${() => this.#choose(index)}
        @keydown=${(event: KeyboardEvent) => this.#keyDown(event, index)}
      ><span class="kzr-omni-${position}"></span></button>`,
    );
    return this.renderOuterHTML(html`<div
      class="kzr-omni-container kzr-has-tooltip"
      id="${this.id}_input"
      role="radiogroup"
      aria-label=${this.getAriaLabel() || nothing}
      aria-required=${this.config.required}
      aria-readonly=${this.isReadOnly}
      aria-invalid=${this.hasErrors()}
      aria-errormessage="${this.id}_Error"
      aria-describedby=${this.descriptionIds}
    >${buttons}</div>`);
  }

  #choose(index: number): void {
    if (positions[index] !== this.value || this.hasErrors()) void this.commit(positions[index]);
  }

  #keyDown(event: KeyboardEvent, index: number): void {
    const step = steps[inlineKey(event)];
    if (step === undefined) return;
    event.preventDefault();
    this.#choose((index + step + positions.length) % positions.length);
    this.focus();
  }
}
