import { html, nothing } from "lit-html";
import type { ValueAnswer } from "#forms/protocol";
import type { InputControlElement } from "./input-control-element.ts";

const maskableTypes = new Set(
  "string integer number currency date dateTime bigint numeric decimal".split(" "),
);

/** The masking of one input control: its state, its button, and the timer that masks a shown value again. */
export class Mask {
  isMaskedProperty = false;
  /** True while the control's value is the mask, not the data. */
  isInMaskedState = false;
  /** True from the first edit of a masked value until a value is next shown. */
  isTypingOver = false;

  /** In a repeat, the first entry's button is disabled for an error in any entry. */
  #isBlocked = false;
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly control: InputControlElement) {}

  load({ isMaskedProperty, isInMaskedState }: ValueAnswer): void {
    this.isMaskedProperty = isMaskedProperty === true;
    this.isInMaskedState = isInMaskedState === true;
  }

  renderMaskButton(): unknown {
    const { control, isMaskedProperty, isInMaskedState } = this;
    if (!maskableTypes.has(control.dataType)) return nothing;
    const strings = control.strings("allControls");
    const name = isInMaskedState ? strings.unmaskButtonAriaLabel : strings.maskButtonAriaLabel;
    const state = !isMaskedProperty ? "kzr-hide-mask" : isInMaskedState ? "kzr-unmask" : "";
    return html`<button
      type="button"
      id="${control.config.id}_maskButton"
      class="kzr-mask-button kzr-button-subtle ${state}"
      aria-label=${isMaskedProperty ? name : nothing}
      aria-pressed=${isMaskedProperty ? isInMaskedState : nothing}
      ?disabled=${this.#isButtonDisabled}
      @click=${isMaskedProperty ? this.#toggle : nothing}
    ></button>`;
  }

  /**
   * To be called before each edit of the text. True when the text is the mask and has to be emptied first, so that
   * no mask character becomes data.
   */
  beforeEdit(): boolean {
    this.clearAutoMaskTimer();
    if (!this.isInMaskedState || this.isTypingOver) return false;
    this.isTypingOver = true;
    void this.#send("startTypingOverMaskedValue");
    return true;
  }

  startAutoMaskTimer(): void {
    const seconds = this.control.qz5SingletonControlsHelper.commonConfig.masking?.autoMaskTimeoutSeconds;
    if (typeof seconds !== "number" || !(seconds > 0)) return;
    const { repeatHost } = this.control;
    if (repeatHost) repeatHost.startChildMaskTimer(0, seconds);
    else this.startTimer(seconds);
  }

  clearAutoMaskTimer(): void {
    this.control.repeatHost?.clearChildMaskTimer(0);
    this.stopTimer();
  }

  startTimer(seconds: number): void {
    this.stopTimer();
    this.#timer = setTimeout(() => this.#send("autoMask"), seconds * 1000);
  }

  stopTimer(): void {
    clearTimeout(this.#timer);
  }

  /** A value with an error stays readable, so that the user can correct it. */
  errorChanged(): void {
    const hasErrors = this.control.hasErrors();
    if (hasErrors) this.clearAutoMaskTimer();
    const first = this.control.repeatHost?.getChildByIndex(0);
    if (!first || first === this.control) return;
    first.mask.#isBlocked = hasErrors;
    first.update();
  }

  get #isButtonDisabled(): boolean {
    return this.control.isDisabled || this.control.hasErrors() || this.#isBlocked;
  }

  readonly #toggle = async (): Promise<void> => {
    const unmasks = this.isInMaskedState;
    this.clearAutoMaskTimer();
    await this.#send(unmasks ? "unmaskValue" : "maskValue");
    if (unmasks && !this.#isButtonDisabled && this.control.isConnected) this.startAutoMaskTimer();
  };

  #send(event: string): Promise<unknown> {
    return this.control.sendMessage({ type: "masking", event });
  }
}
