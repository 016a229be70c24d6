import type { HtmlEditor } from "#richtext/core";
import {
  createInputElement,
  createLabelElement,
  createTaggedElement,
  createTextareaElement,
} from "#richtext/ui";
import type { TemplateFields } from "./template-manager.ts";

/** The name and the content of a new or an existing template. */
export class TemplateForm {
  readonly #form = createTaggedElement("form", "space-y-4");
  readonly getFields: () => TemplateFields;

  constructor(editor: HtmlEditor, onSubmit: (fields: TemplateFields) => void, template?: TemplateFields) {
    const name = createInputElement("text", editor.t("Template Name"), template?.name);
    const content = createTextareaElement(editor.t("Content"), template?.content);
    this.#addField(editor.t("Name"), name, "template-name");
    this.#addField(editor.t("Content"), content, "template-content");
    this.getFields = () => ({ name: name.value, content: content.value });
    this.#form.addEventListener("submit", (event) => {
      event.preventDefault();
      // A form of the host may lie around the editor.
      event.stopPropagation();
      onSubmit(this.getFields());
    });
  }

  getElement(): HTMLElement {
    return this.#form;
  }

  /** Submits without the check for empty fields, which Enter in the name applies. */
  submit(): void {
    this.#form.dispatchEvent(new Event("submit", { bubbles: true, cancelable: true }));
  }

  #addField(text: string, field: HTMLInputElement | HTMLTextAreaElement, className: string): void {
    field.classList.add(className);
    field.required = true;
    this.#form.appendChild(createLabelElement(text)).append(field);
  }
}
