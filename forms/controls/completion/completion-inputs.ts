/*
 * Adds a completion list to the text box and the text area through one function that extends
 * either class. The layer object does the work, while the class calls it at the right points: on
 * connection, in rendering and after each update.
 */
import { html, type TemplateResult } from "lit-html";
import { TextArea, TextBox, type TextEntryConfig } from "../text/index.ts";
import base from "./completion.css?inline";
import { IntellisenseLayer } from "./intellisense-layer.ts";

/** An entry control with the completion layer over it. */
function withIntellisense(Entry: typeof TextBox | typeof TextArea): typeof TextArea<TextEntryConfig> {
  // A base class needs one type; the members used here are the same in both.
  return class extends (Entry as typeof TextArea<TextEntryConfig>) {
    static override styles = [...Entry.styles, { base }];

    readonly intellisense: IntellisenseLayer = new IntellisenseLayer(this);

    override connectedCallback(): void {
      // The base class connects first, and the layer is then given the element's `signal`.
      super.connectedCallback();
      this.intellisense.configureIntellisense(this.signal);
    }

    override openDrop(): void {
      this.intellisense.openDrop();
    }

    protected override renderInput(): TemplateResult {
      // The list is rendered beside the field, as part of the same template.
      return html`${super.renderInput()}${this.intellisense.renderList()}`;
    }

    protected override updated(): void {
      // A control can stop being editable while its list is open, so the list is hidden before the
      // field is brought up to date.
      if (!this.isEditable) this.intellisense.hideIntellisense();
      this.intellisense.updateField();
    }
  };
}

export class TextBoxWithIntellisense extends withIntellisense(TextBox) {}

export class TextAreaWithIntellisense extends withIntellisense(TextArea) {}
