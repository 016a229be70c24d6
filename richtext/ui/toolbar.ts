import { markStyleScope, toolbarStyles } from "#richtext/styles";
import { BasePlugin } from "./base-plugin.ts";
import { createDivElement } from "./elements.ts";
import { addRovingTabStop } from "./focus.ts";

const dividerIcon =
  '<svg width="2" height="24" viewBox="0 0 2 24"><path d="M1 2v20" stroke="currentColor" stroke-linecap="round"/></svg>';

/** The bar above the content: one Tab stop, with arrow keys inside. Use it before the plugins that add buttons. */
export class ToolbarPlugin extends BasePlugin {
  readonly name = "toolbar";
  #toolbar: HTMLElement | null = null;

  getToolbar(): HTMLElement | null {
    return this.#toolbar;
  }

  protected setUp(): void {
    this.addStyles(toolbarStyles);
    this.#toolbar = this.own(this.#createToolbar());
    this.onDestroy(() => {
      this.#toolbar = null;
    });
  }

  #createToolbar(): HTMLElement {
    const toolbar = markStyleScope(createDivElement("editor-toolbar"));
    toolbar.role = "toolbar";
    toolbar.ariaLabel = this.t("Formatting");
    addRovingTabStop(toolbar, this.signal);
    this.editor.getContainer().before(toolbar);
    return toolbar;
  }
}

let dividerCount = 0;

/** A line between the buttons of the plugins used before and after it. */
export class ToolbarDividerPlugin extends BasePlugin {
  readonly name = `toolbar-divider-${dividerCount++}`;

  protected setUp(): void {
    const divider = this.addButton({ icon: dividerIcon, disabled: true });
    divider.classList.add("toolbar-divider");
    divider.ariaHidden = "true";
  }
}
