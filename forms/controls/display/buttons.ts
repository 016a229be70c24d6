/*
 * Draws text buttons and image buttons on one shared base, and turns a press into a message to the
 * host. A click runs through `clicked` to `buttonClickEventHandler`, which calls `press` unless an
 * owner has put its own handler there, as the dialog does for its footer. The subclasses differ
 * only in template and styles.
 */
import { html, nothing } from "lit-html";
import { classNames } from "#base/class-names";
import { stripAllTags } from "#base/sanitize";
import { type ConfigOf, ControlElement, inputDefaults } from "../core/index.ts";
import colors from "./button-colors.css?inline";
import imageButtonClassic from "./image-button.classic.css?inline";
import imageButton from "./image-button.css?inline";
import imageButtonYelq from "./image-button.yelq.css?inline";
import textButton from "./text-button.css?inline";
import textButtonYelq from "./text-button.yelq.css?inline";

/** For every control that draws buttons in the four styles. */
export const buttonColors = { base: colors };

/**
 * A function, so each call builds a new object. The config type below is derived from it, so an
 * option added here is typed as well.
 */
export const buttonDefaults = () => ({
  ...inputDefaults(),
  /** Tells the host which button was pressed. */
  name: "",
  /** Size and style classes, such as "kzr-button-secondary". */
  class: "",
  border: "",
  borderRadius: "",
  /** Asks the host to add a row to a relation. */
  openPopup: false,
  /** For an image button: the class of a built-in icon, or else the address of a picture. */
  backgroundImage: "",
  imageData: "",
});

export type ButtonConfig = ConfigOf<typeof buttonDefaults>;

/** Tells the item manager of a press. */
abstract class Button<Config extends ButtonConfig> extends ControlElement<Config> {
  /**
   * The wide type lets a subclass put a defaults function with other options in its place.
   */
  static override defaults: () => object = buttonDefaults;

  /** An owner replaces this to handle presses itself. */
  buttonClickEventHandler: (event: Event) => unknown = () => this.press();
  keydownEventHandler: ((event: KeyboardEvent) => unknown) | undefined;

  protected get button(): HTMLButtonElement | undefined {
    return this.find("button");
  }

  protected get buttonStyle(): string {
    return this.qz5SingletonControlsRenderHelper.getFrameStyle(this.config);
  }

  override focus(options?: FocusOptions): void {
    this.button?.focus(options);
  }

  /**
   * A button has no value of its own to fetch, so only the rule results are loaded.
   */
  override getInitialData(isRebind: boolean): Promise<void> {
    return this.loadRuleResults(isRebind);
  }

  /**
   * Picks one of three messages, and the order counts: `openPopup` wins even if the path ends in
   * "delete-action". That ending must be a whole segment, so "rows.delete-action" matches and
   * "rows.undelete-action" does not. Any other press is reported with the button's name.
   */
  protected async press(): Promise<void> {
    const { propertyPath, openPopup, name } = this.config;
    if (openPopup) {
      await this.sendMessage({ event: "click", openPopup });
    } else if (/(^|\.)delete-action$/.test(propertyPath)) {
      // The grid is looked up before the wait, so the result does not depend on where this button
      // is when the answer comes.
      const grid = this.getParentHost();
      const answer = await this.sendMessage({ event: "click" });
      // Without an answer, or with another action, the grid keeps its row.
      if (answer?.action === "deleteRow") await grid?.deleteRow?.(answer.value);
    } else {
      await this.sendMessage({ event: "afterPressCallback", name, tagName: this.tagName });
    }
  }

  /**
   * The template binds this method, not the handler, so a handler that is replaced later works
   * without a new render.
   */
  protected clicked(event: Event): void {
    this.buttonClickEventHandler(event);
  }

  protected keyDown(event: KeyboardEvent): void {
    this.keydownEventHandler?.(event);
  }
}

export class TextButton<Config extends ButtonConfig = ButtonConfig> extends Button<Config> {
  static override styles = [buttonColors, { base: textButton, yelq: textButtonYelq }];

  get textButton(): HTMLButtonElement | undefined {
    return this.button;
  }

  protected override render(): unknown {
    const { config } = this;
    // The accessible name is the label, or else the tooltip without its tags. With neither, the
    // attribute is left out.
    return html`<button
      type="button"
      class="kzr-button kzr-has-tooltip ${config.class}"
      part="qz5mc-text-button-css-part"
      id="${this.id}_input"
      .style=${this.buttonStyle}
      aria-label=${this.getAriaLabel() || stripAllTags(config.tooltip) || nothing}
      ?disabled=${!this.isEditable}
      @click=${this.clicked}
      @keydown=${this.keyDown}
    ><label class="kzr-button-label" part="qz5mc-text-button-label-css-part" .style=${config.labelStyle}>${this.getAriaLabel()}</label></button>`;
  }
}

export class ImageButton<Config extends ButtonConfig = ButtonConfig> extends Button<Config> {
  static override styles = [
    buttonColors,
    { base: imageButton, yelq: imageButtonYelq, classic: imageButtonClassic },
  ];

  get imageButton(): HTMLButtonElement | undefined {
    return this.button;
  }

  protected override render(): unknown {
    const { config, isInGrid } = this;
    const text = this.getAriaLabel();
    // In a grid only the picture shows, but the text stays in `aria-label`, so a button labelled
    // "Search" keeps that name for screen readers.
    const showsText = config.label.show && text !== "" && !isInGrid;
    return html`<button
      type="button"
      class=${classNames("kzr-control-image-button kzr-has-tooltip", config.class, isInGrid && "kzr-button-subtle", !this.isEditable && "kzr-disabled")}
      id="${this.id}_input"
      .style=${this.buttonStyle}
      aria-label=${text || stripAllTags(config.tooltip) || nothing}
      ?disabled=${!this.isEditable}
      @click=${this.clicked}
      @keydown=${this.keyDown}
    >
      ${config.imageData ? html`<img class="kzr-image-button-image" src=${config.imageData} alt="" />` : html`<span class="kzr-image-button-image ${config.backgroundImage}"></span>`}
      ${showsText ? html`<span class="kzr-image-button-label" .style=${config.labelStyle}>${text}</span>` : nothing}
    </button>`;
  }
}
