import { html, nothing, type TemplateResult } from "lit-html";
import { live } from "lit-html/directives/live.js";
import base from "./text-area.css?inline";
import { TextEntry, type TextEntryConfig } from "./text-entry.ts";

/** Text over several lines. */
export class TextArea<Config extends TextEntryConfig = TextEntryConfig> extends TextEntry<Config> {
  static override styles = [{ base }];

  get textArea(): HTMLTextAreaElement | undefined {
    return this.find(".kzr-textarea-input");
  }

  protected override render(): unknown {
    const content = html`<div class="kzr-input-container">${this.renderInput()}</div>`;
    return this.renderOuterHTML(content, "kzr-textarea-control-container");
  }

  protected renderInput(): TemplateResult {
    const { config, id } = this;
    return html`<textarea
        class="kzr-textarea kzr-textarea-input kzr-has-tooltip"
        id="${id}_input"
        .style=${config.textStyle}
        placeholder=${this.placeholder || nothing}
        autocomplete=${config.autoComplete || "off"}
        aria-label=${this.getAriaLabel() || nothing}
        aria-required=${config.required}
        aria-invalid=${this.hasErrors()}
        aria-errormessage="${id}_Error"
        ?readonly=${this.isReadOnly}
        ?disabled=${this.isDisabled}
        .value=${live(this.text)}
        @beforeinput=${this.beforeInput}
        @input=${this.inputHandle}
        @change=${this.changeState}
        @blur=${this.handleBlur}
        @keydown=${this.keyDown}
      ></textarea>${this.mask.renderMaskButton()}`;
  }
}
