import { html, nothing } from "lit-html";
import { classNames } from "#base/class-names";
import { readRecord } from "#base/json";
import { stripAllTags } from "#base/sanitize";
import { type ConfigOf, ContainerElement } from "../core/index.ts";
import { buttonDefaults, ImageButton } from "../display/index.ts";
import bar from "./action-bar.css?inline";
import button from "./action-bar-button.css?inline";

const barDefaults = () => ({ border: "", borderRadius: "", title: "" as unknown });

const actionButtonDefaults = () => ({
  ...buttonDefaults(),
  /** Of the buttons of a bar that share this name, one is on. */
  groupName: "",
  isToggledOn: false,
  /** "none" hides the button. */
  display: "",
  gridRowEnd: 1,
});

/** A row of buttons and other controls. */
export class ActionBar extends ContainerElement<ConfigOf<typeof barDefaults>> {
  static override styles = [{ base: bar }];
  static override defaults = barDefaults;

  /** Switches a button on, and the others of its group off. */
  selectButton(chosen: ActionBarButton): void {
    for (const control of this.getAllControls()) {
      if (control instanceof ActionBarButton)
        control.setStateSelected(control === chosen, chosen.config.groupName);
    }
  }

  protected override render(): unknown {
    const { config, qz5SingletonControlsRenderHelper: renderer } = this;
    const title = stripAllTags(readRecord(config.title).text ?? config.title);
    return html`<div
      class="kzr-action-bar"
      role="group"
      aria-label=${title || nothing}
      .style=${renderer.getFrameStyle(config)}
    >${config.controls.map((_, index) => this.renderContent(index))}</div>`;
  }
}

/** An icon button that can be on. Its label text selects the icon and, unless it has a `name`, names the action. */
export class ActionBarButton extends ImageButton<ConfigOf<typeof actionButtonDefaults>> {
  static override styles = [...ImageButton.styles, { base: button }];
  static override defaults = actionButtonDefaults;

  get actionButton(): HTMLButtonElement | undefined {
    return this.button;
  }

  setFocus(): void {
    this.focus();
  }

  /** Only the button's own group switches it off. */
  setStateSelected(isSelected: boolean, groupName?: string): void {
    if (!isSelected && groupName !== this.config.groupName) return;
    this.config.isToggledOn = isSelected;
    this.update();
  }

  protected override async press(): Promise<void> {
    const { groupName, name } = this.config;
    const host = this.getParentHost();
    if (groupName && host instanceof ActionBar) host.selectButton(this);
    await this.sendMessage({ event: "action-clicked", actionName: name || this.getAriaLabel(), groupName });
  }

  protected override render(): unknown {
    const { config } = this;
    const isOn = config.isToggledOn === true;
    const classes = classNames(
      isOn && "kzr-action-button-on",
      "kzr-action-bar-button kzr-control-image-button",
      this.getAriaLabel(),
      "kzr-button-subtle kzr-has-tooltip",
      this.isReadOnly && "kzr-readonly",
      this.isDisabled && "kzr-disabled",
    );
    return html`<button
      type="button"
      class=${classes}
      part="kzr-image-button-button-css-part"
      .style=${this.buttonStyle}
      aria-label=${stripAllTags(config.tooltip) || this.getAriaLabel()}
      aria-pressed=${config.groupName || isOn ? isOn : nothing}
      ?disabled=${!this.isEditable}
      @click=${this.clicked}
      @keydown=${this.keyDown}
    ></button>`;
  }

  protected override updated(): void {
    this.classList.toggle("kzr-height-hundred-percent", this.config.gridRowEnd > 1);
    if (this.config.display === "none") this.hide();
  }
}
