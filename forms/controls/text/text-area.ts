import { html, type TemplateResult } from "lit-html";
import { literal } from "lit-html/static.js";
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
    return this.renderEntry(literal`textarea`, "kzr-textarea kzr-textarea-input kzr-has-tooltip");
  }
}
