/*
 * Builds a popup with two tabs over one source: a highlighted view to read and copy, and a
 * textarea that holds a draft. The code element keeps the source last shown, and the copy button,
 * the comparison on opening and the edit tab read from it. Opening brings in the HTML it is given,
 * choosing the edit tab refills the draft from the code element, and saving sends the draft to the
 * code element and then to the editor.
 */
import copyIcon from "@phosphor-icons/core/regular/copy.svg?raw";
import saveIcon from "@phosphor-icons/core/regular/download-simple.svg?raw";
import type { HtmlEditor } from "#richtext/core";
import { createCopyButton } from "#richtext/plugins/copy-button";
import {
  createButtonElement,
  createCodeElement,
  createDivElement,
  createPreElement,
  createTaggedElement,
  createTextareaElement,
  EditorPopup,
} from "#richtext/ui";
import { HtmlSourceHighlighter } from "./html-source-highlighter.ts";

type TabName = "view" | "edit";

interface Tab {
  button: HTMLElement;
  /** What is shown only on this tab. */
  parts: HTMLElement[];
}

/** A popup with the document's source, to read and copy on one tab and to edit on the other. */
export class HtmlViewerModal {
  readonly #highlighter = new HtmlSourceHighlighter();
  readonly #code = createCodeElement("html-content");
  readonly #textarea = createTextareaElement();
  readonly #tabs: Record<TabName, Tab>;
  readonly #popup: EditorPopup;

  constructor(private readonly editor: HtmlEditor) {
    const title = editor.t("HTML Source");
    // The text is read through a function because the code element is still empty here and gets
    // new text with every opening and save.
    const copy = createCopyButton(editor, () => this.#code.textContent, "copy-button", copyIcon);
    const save = createButtonElement(editor.t("Save"), () => this.#save());
    save.classList.add("save-button");
    save.insertAdjacentHTML("afterbegin", saveIcon);
    const header = createDivElement("modal-header");
    header.append(createTaggedElement("h3", "popup-header-title", title), copy, save);

    const view = createDivElement("view-container");
    // The focus lets the keyboard scroll it.
    view.appendChild(Object.assign(createPreElement(), { tabIndex: 0 })).append(this.#code);
    const edit = createDivElement("edit-container");
    edit.append(Object.assign(this.#textarea, { rows: 10, ariaLabel: title, spellcheck: false }));
    this.#textarea.classList.add("html-edit");
    const body = createDivElement("modal-body");
    body.append(view, edit);

    // The copy and save buttons sit in the header that both tabs share, so each is listed among
    // the parts of its own tab to be hidden along with it.
    this.#tabs = {
      view: { button: this.#createTabButton("view", editor.t("View")), parts: [view, copy] },
      edit: { button: this.#createTabButton("edit", editor.t("Edit")), parts: [edit, save] },
    };
    const tabBar = Object.assign(createDivElement("tabs"), { role: "tablist" });
    tabBar.append(this.#tabs.view.button, this.#tabs.edit.button);

    const content = createDivElement();
    content.append(header, tabBar, body);
    this.#popup = new EditorPopup(editor, {
      className: "html-viewer-modal",
      items: [{ type: "custom", id: "html-viewer-content", content }],
    });
    this.#popup.getElement().ariaLabel = title;
    // Has to come after the tabs and the popup are assigned, since switchTab reads both.
    this.switchTab("view");
  }

  /** Opens on the tab last chosen. A draft is kept unless the document has changed, which saving it would undo. */
  show(html: string): void {
    // The comparison must run before the next line overwrites the code element, which still holds
    // the source of the last opening or save.
    if (html !== this.#code.textContent) this.#textarea.value = html;
    this.#showSource(html);
    this.#popup.show();
  }

  hide(): void {
    this.#popup.hide();
  }

  switchTab(chosen: TabName): void {
    // Read before the parts are hidden, because an element loses the focus when it disappears. The
    // chosen tab's button then takes it, so keyboard use goes on inside the popup.
    const hadFocus = this.#popup.getElement().matches(":focus-within");
    for (const [name, { button, parts }] of Object.entries(this.#tabs)) {
      button.classList.toggle("active", name === chosen);
      button.ariaSelected = String(name === chosen);
      for (const part of parts) part.style.display = name === chosen ? "" : "none";
    }
    if (chosen === "edit") this.#textarea.value = this.#code.textContent;
    if (hadFocus) this.#tabs[chosen].button.focus();
  }

  destroy(): void {
    this.#popup.destroy();
  }

  #createTabButton(name: TabName, label: string): HTMLElement {
    const button = createButtonElement(label, () => this.switchTab(name));
    return Object.assign(button, { className: "tab", role: "tab" });
  }

  #showSource(html: string): void {
    // Setting the text drops the spans of the earlier coloring, and the source goes in as text, so
    // its tags don't become elements.
    this.#code.textContent = html;
    this.#highlighter.highlight(this.#code);
  }

  /**
   * The draft is shown first, so the view tab has it without waiting for setHtml. The editor's own
   * form of the HTML comes in at the next opening.
   */
  #save(): void {
    this.#showSource(this.#textarea.value);
    void this.editor.setHtml(this.#textarea.value);
    this.switchTab("view");
  }
}
