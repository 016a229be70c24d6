import { type InputConfig, InputControlElement, inputDefaults } from "../core/index.ts";

/** A control with two states: the check box and the toggle switch. */
export abstract class BooleanControl extends InputControlElement<InputConfig> {
  static override defaults: () => object = () => inputDefaults("row-reverse");

  /** An owner binds this to decide itself what a click does. */
  changeStateEventHandler: ((event: Event) => unknown) | undefined;
  /** An owner binds this to decide itself what a key does. */
  keyDownEventHandler: ((event: KeyboardEvent) => unknown) | undefined;

  getBooleanValue(): boolean {
    return this.value === true || this.value === "true";
  }

  /** Shows the value without sending it. */
  setBooleanValue(flag: boolean): void {
    this.value = flag;
    this.update();
  }

  async changeState(_event?: Event): Promise<void> {
    await this.commit(!this.getBooleanValue());
  }

  protected clicked(event: Event): void {
    if (!this.isEditable) return;
    if (this.changeStateEventHandler) this.changeStateEventHandler(event);
    else void this.changeState(event);
  }

  protected keyDown(event: KeyboardEvent): void {
    const toggles = event.key === "Enter" || event.key === " ";
    // The button would follow the key with a click.
    if (toggles) event.preventDefault();
    if (!this.isEditable) return;
    if (this.keyDownEventHandler) this.keyDownEventHandler(event);
    else if (toggles && !event.repeat) this.clicked(event);
  }
}
