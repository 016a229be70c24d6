/*
 * Draws one pane under a header whose button collapses it, with the pane's height taken from the
 * rows to display. The collapsed state lives on the element, so `collapse` and `expand` just set
 * it and redraw. The button's labels follow the form's locale: they load asynchronously, and the
 * general strings stand in until they arrive.
 */
import { html, nothing } from "lit-html";
import { classNames } from "#base/class-names";
import { Section } from "#forms/controls";
import type { ValueChange } from "#forms/items";
import type { DesignerStrings } from "../../services/index.ts";
import { PaneContainer, withRuntimeStyles } from "./pane-container.ts";

/** A titled box that collapses. It takes one row of its grid, and is as high as its rows to display. */
export class DesignTimeSection extends PaneContainer {
  static override styles = withRuntimeStyles(Section.styles);

  /** The state on the canvas, which isn't stored. */
  isCollapsed = false;

  #localeData: DesignerStrings["section"] | undefined;

  collapse(): void {
    this.isCollapsed = true;
    this.update();
  }

  expand(): void {
    this.isCollapsed = false;
    this.update();
  }

  override propertyChanged(...change: ValueChange): Promise<void> {
    // Both settings affect the size of the open box, so a change to either opens it. The flag is
    // set before the inherited call, whose redraw then shows the section open; undo and redo open
    // it too.
    if (["runtime.section.rowsToDisplay", "runtime.border.width.value"].includes(change[0]))
      this.isCollapsed = false;
    return super.propertyChanged(...change);
  }

  protected override async changeLocale(): Promise<void> {
    const { strings, formClientAPIService: service } = this.context;
    const locale = this.dataCurrentFormLocale;
    const { section } = await strings.getAdhocLocalisationFile(locale, service.getDefaultLocale());
    // The form locale may have changed while the file was loading. The late result is then
    // dropped, as the call for the newer locale brings its own labels.
    if (locale !== this.dataCurrentFormLocale) return;
    this.#localeData = section;
    this.update();
  }

  protected override render(): unknown {
    const { title, parentId } = this.config.runtime;
    // A section without a parent is drawn closed whatever the flag says.
    const isClosed = this.isCollapsed || !parentId;
    const labels = this.#localeData ?? this.context.strings.getLocalisationsForControl("section");
    const height = this.getContainerHeight();
    const [pane] = this.getChildControls();
    const header = html`<div class="kzr-section-header kzrd-drop-not-allowed">
      ${this.renderTitle("kzr-section-title")}
      <button
        type="button"
        class="kzr-section-button kzrd-cannot-initiate-move"
        aria-label=${isClosed ? labels.sectionButtonExpandAriaLabel : labels.sectionButtonCollapseAriaLabel}
        aria-expanded=${!isClosed}
        @click=${isClosed ? this.expand : this.collapse}
      ></button>
    </div>`;
    // A closed section shows its header even when the title is switched off, because the header
    // holds the button that opens it. Otherwise an empty element takes the header's place, which
    // keeps the pane the second child of the box.
    return html`<div class="kzr-section-container" .style=${this.frameStyle}>
      <div class=${classNames("kzr-section", isClosed && "kzr-section-closed")}>
        ${title?.show !== false || isClosed ? header : html`<div></div>`}
        <div class="kzr-section-pane" id="${this.config.id}_pane_0">
          ${pane ? this.renderControl(pane, { style: height ? `height: ${height}px;` : "" }) : nothing}
        </div>
      </div>
    </div>`;
  }
}
