/*
 * A radio group whose options come from the shared single-choice base, which also handles clicks
 * and keys. This class adds the direction of the list, the look of an option, and a warning for a
 * value that matches none of them.
 */
import { html, nothing } from "lit-html";
import { classNames } from "#base/class-names";
import { type ConfigOf, inputDefaults } from "../core/index.ts";
import classic from "./radio-group.classic.css?inline";
import base from "./radio-group.css?inline";
import { SingleChoice } from "./single-choice.ts";

/**
 * A function, so that each call gives a fresh object; its return type also types the
 * configuration.
 */
const defaults = () => ({ ...inputDefaults(), showHorizontal: false });

export class RadioGroup extends SingleChoice<ConfigOf<typeof defaults>> {
  static override styles = [{ base, classic }];
  static override defaults = defaults;

  protected override render(): unknown {
    const { showHorizontal, textStyle } = this.config;
    const group = this.renderGroup(
      classNames("kzr-radio-group-container", showHorizontal && "kzr-radio-group-container-horizontal"),
      () => "kzr-radio-group-option",
      ({ text }) =>
        html`<span class="kzr-radio"></span><span class="kzr-radio-label" .style=${textStyle}>${text}</span>`,
    );
    // While loading, the options may not be there yet and a good value would seem unknown. Once
    // loaded, "Meteor" among "Water" and "Fire" gives the index -1 and counts as unknown, but an
    // empty value doesn't.
    const isUnknown =
      !this.isLoading && this.chosenIndex < 0 && !this.qz5SingletonControlsHelper.isEmptyField(this.value);
    const warning = html`<div class="kzr-warning">${this.strings("allControls").invalidSelection}</div>`;
    return this.renderOuterHTML(
      html`<div class="kzr-input-container">${group}</div>${isUnknown && !this.hasErrors() ? warning : nothing}`,
      "kzr-radio-group-control-container",
    );
  }
}
