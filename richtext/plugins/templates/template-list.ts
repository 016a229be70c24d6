/*
 * Shows templates as rows of buttons and reports each click through callbacks supplied by the
 * owner. The root element stays the same for the life of the list and only its children are
 * swapped, so it can be put into one popup after another. Storage is neither read nor written
 * here: after a change, the owner has to call setTemplates again.
 */
import editIcon from "@phosphor-icons/core/regular/pencil-simple.svg?raw";
import deleteIcon from "@phosphor-icons/core/regular/trash.svg?raw";
import type { HtmlEditor } from "#richtext/core";
import { createButtonElement, createDivElement, createSpanElement, createToolbarButton } from "#richtext/ui";
import type { Template } from "./template-manager.ts";

type TemplateActions = Record<"onSelect" | "onEdit" | "onDelete", (template: Template) => void>;

/** The templates with their ages, each with buttons to edit and delete it. */
export class TemplateList {
  readonly #element = createDivElement("template-list");

  constructor(
    private readonly editor: HtmlEditor,
    private readonly actions: TemplateActions,
  ) {}

  getElement(): HTMLElement {
    return this.#element;
  }

  setTemplates(templates: Template[]): void {
    // With no templates this call has no arguments and just empties the element, so old rows or an
    // old hint never remain.
    this.#element.replaceChildren(...templates.map((template) => this.#createItem(template)));
    if (templates.length > 0) return;
    const hint = this.editor.t('No templates yet. Click "New Template" to create one.');
    this.#element.append(createDivElement("p-4 text-center text-gray-500", hint));
  }

  #createItem(template: Template): HTMLElement {
    const { editor, actions } = this;
    const label = createButtonElement(template.name, () => actions.onSelect(template));
    label.className = "template-label";
    const age = `${editor.t("Updated")} ${this.#describeAge(template.updatedAt)}`;
    label.append(createSpanElement("block text-xs text-gray-500", age));
    // Assigning className replaces the classes that the button came with instead of adding to
    // them.
    const createIconButton = (className: string, icon: string, title: string, onClick: () => void) =>
      Object.assign(createToolbarButton({ icon, title, onClick }), { className });
    const item = createDivElement("template-item");
    item.dataset.templateId = template.id;
    item.append(
      label,
      createIconButton("edit-button", editIcon, editor.t("Edit"), () => actions.onEdit(template)),
      createIconButton("delete-button", deleteIcon, editor.t("Delete"), () => actions.onDelete(template)),
    );
    return item;
  }

  #describeAge(time: number): string {
    const { editor } = this;
    // Units are cut off, not rounded: 119 minutes give 1 hour and 0 days, so "1h ago". A time in
    // the future gives negative minutes and reads "just now".
    const minutes = Math.floor((Date.now() - time) / 60_000);
    const hours = Math.floor(minutes / 60);
    const days = Math.floor(hours / 24);
    if (minutes < 1) return editor.t("just now");
    if (hours < 1) return editor.t("{{count}}m ago", { count: minutes });
    if (days < 1) return editor.t("{{count}}h ago", { count: hours });
    if (days < 7) return editor.t("{{count}}d ago", { count: days });
    return new Date(time).toLocaleDateString();
  }
}
