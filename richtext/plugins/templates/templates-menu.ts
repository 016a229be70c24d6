import { messageOf } from "#base/result";
import type { HtmlEditor } from "#richtext/core";
import { EditorPopup, type PopupFooterButton } from "#richtext/ui";
import { TemplateForm } from "./template-form.ts";
import { TemplateList } from "./template-list.ts";
import type { Template, TemplateFields, TemplateManager } from "./template-manager.ts";

/** One popup at a time: the list of templates, or the form for one of them. */
export class TemplatesMenu {
  readonly #list: TemplateList;
  #popup: EditorPopup | undefined;
  /** Whether the popup is a form with entries that aren't stored. */
  #hasEntries = () => false;
  #onSelect: ((template: Template) => void) | undefined;

  constructor(
    private readonly manager: TemplateManager,
    private readonly editor: HtmlEditor,
  ) {
    this.#list = new TemplateList(editor, {
      onSelect: (template) => {
        this.#popup?.hide();
        this.#onSelect?.(template);
      },
      onEdit: (template) => this.#showForm(template),
      onDelete: (template) => this.#delete(template),
    });
  }

  /** A form that was closed by Escape or a click beside it comes back with what was typed. */
  show(onSelect: (template: Template) => void): void {
    this.#onSelect = onSelect;
    if (this.#hasEntries()) this.#popup?.show();
    else this.#showList();
  }

  destroy(): void {
    this.#popup?.destroy();
    this.#onSelect = undefined;
  }

  /** Makes the change first. If the storage fails, the present popup stays, with what was typed. */
  #showList(change?: () => void): void {
    try {
      change?.();
      this.#list.setTemplates(this.manager.getTemplates());
    } catch (error) {
      const reason = messageOf(error);
      this.editor.showErrorNotification(
        this.editor.t("Failed to read or save templates: {{reason}}", { reason }),
      );
      return;
    }
    this.#hasEntries = () => false;
    this.#replacePopup(this.editor.t("Templates"), this.#list.getElement(), [
      { label: this.editor.t("New Template"), variant: "primary", onClick: () => this.#showForm() },
    ]);
  }

  #showForm(template?: Template): void {
    const { editor, manager } = this;
    const store = (fields: TemplateFields) =>
      template
        ? manager.updateTemplate(template.id, changesOf(template, fields))
        : manager.saveTemplate(fields);
    const form = new TemplateForm(editor, (fields) => this.#showList(() => store(fields)), template);
    const [title, label] = template
      ? [editor.t("Edit Template"), editor.t("Update")]
      : [editor.t("New Template"), editor.t("Save")];
    this.#replacePopup(title, form.getElement(), [
      { label: editor.t("Cancel"), variant: "secondary", onClick: () => this.#showList() },
      { label, variant: "primary", onClick: () => form.submit() },
    ]);
    const stored = template ?? { name: "", content: "" };
    this.#hasEntries = () => Object.keys(changesOf(stored, form.getFields())).length > 0;
    form.getElement().querySelector("input")?.focus();
  }

  #delete({ id }: Template): void {
    if (confirm(this.editor.t("Are you sure you want to delete this template?")))
      this.#showList(() => this.manager.deleteTemplate(id));
  }

  #replacePopup(title: string, content: HTMLElement, buttons: PopupFooterButton[]): void {
    this.#popup?.destroy();
    this.#popup = new EditorPopup(this.editor, {
      title,
      className: "templates-menu",
      items: [{ type: "custom", content }],
      buttons,
    });
    this.#popup.show();
  }
}

/** What was left alone may have changed in another window since. */
const changesOf = (template: TemplateFields, { name, content }: TemplateFields): Partial<TemplateFields> => ({
  ...(name !== template.name && { name }),
  ...(content !== template.content && { content }),
});
