/*
 * Draws each child pane as a header above a body and keeps the open panes in a list of ids on the
 * element, outside the design's stored record. Header clicks and `openPane` both end in `toggle`,
 * which replaces that list and redraws; `render` then marks each pane open or closed from it.
 * Closed panes are rendered too, so their content stays in the tree and only the class on the
 * wrapper differs.
 */
import { html } from "lit-html";
import { repeat } from "lit-html/directives/repeat.js";
import { classNames } from "#base/class-names";
import { Accordion } from "#forms/controls";
import type { DesignControl } from "#forms/definition";
import type { ValueChange } from "#forms/items";
import type { DesignTimeContainer } from "../base/design-time-container.ts";
import { getTitle, MultiPaneContainer, withRuntimeStyles } from "./pane-container.ts";

/** Panes under headers that open and close them. */
export class DesignTimeAccordion extends MultiPaneContainer {
  static override styles = withRuntimeStyles(Accordion.styles);

  /** Until the user has chosen, the first pane is open. */
  #chosenIds: string[] | undefined;

  /**
   * With several panes open, the topmost open one takes the paste. With none open, the inherited
   * lookup takes the first pane, although it is closed.
   */
  override get dropContainer() {
    return (
      this.find<DesignTimeContainer>(".kzr-active-accordion-pane .kzrd-form-control")?.dropContainer ??
      super.dropContainer
    );
  }

  toggle(paneId: string): void {
    // Reading the getter, not the field, lets the first click count from the default. With panes a
    // and b untouched, a click on a stores an empty list, and a click on b stores b alone, or a
    // and b when several may be open.
    const open = this.#openIds;
    if (open.includes(paneId)) this.#chosenIds = open.filter((id) => id !== paneId);
    else this.#chosenIds = this.config.runtime.allowMultiExpand === true ? [...open, paneId] : [paneId];
    this.update();
  }

  openPane(paneId: string): void {
    if (!this.#openIds.includes(paneId)) this.toggle(paneId);
  }

  override propertyChanged(...change: ValueChange): Promise<void> {
    const [path, , value] = change;
    // Several panes may be open when this setting is turned off, so the choice is dropped and the
    // first pane is open again. It happens before the inherited call because that one redraws, and
    // it also applies to undo and redo.
    if (path === "runtime.allowMultiExpand" && !value) this.#chosenIds = undefined;
    return super.propertyChanged(...change);
  }

  protected override render(): unknown {
    const open = this.#openIds;
    const panes = repeat(
      this.getChildControls(),
      ({ id }) => id,
      (pane) => this.buildAccordionPane(pane, open.includes(pane.id)),
    );
    return html`<div class="kzr-accordion-container" .style=${this.frameStyle}>${panes}</div>`;
  }

  protected buildAccordionPane(pane: DesignControl, isOpen: boolean): unknown {
    const { id } = pane;
    const { collapse, expand } = this.context.strings.getLocalisationsForControl("accordion");
    // A click on the title selects the pane and leaves it as it is.
    const toggle = ({ target }: Event) => (target as Element).localName !== "label" && this.toggle(id);
    // The button has no handler of its own: its click bubbles to the header, which toggles once.
    // The ids are built from the pane's id because `aria-controls` and `aria-labelledby` refer to
    // them.
    return html`<div class=${classNames("kzr-accordion", isOpen && "kzr-active-accordion-pane")} id="${id}_accordion">
      <div
        class="kzr-accordion-header"
        id="${id}_accordion_header"
        data-pane-header=${id}
        @click=${toggle}
      >
        <label
          class="kzr-accordion-title"
          id="${id}_label"
          tabindex="0"
          data-element-id=${id}
          data-is-selectable="true"
          data-is-resizable="false"
        >${getTitle(pane)}</label>
        <button
          type="button"
          class="kzr-accordion-button kzrd-cannot-initiate-move"
          id="${id}_button"
          name=${isOpen ? collapse : expand}
          aria-label=${getTitle(pane)}
          aria-expanded=${isOpen}
          aria-controls="${id}_pane"
          data-element-id=${id}
          data-is-selectable="true"
          data-is-resizable="false"
        ></button>
      </div>
      <div class="kzr-accordion-pane" id="${id}_pane" role="region" aria-labelledby="${id}_label">${this.renderPane(pane)}</div>
    </div>`;
  }

  get #openIds(): string[] {
    // An empty list is a choice as well, with everything closed, so only undefined falls back to
    // the first pane.
    return (
      this.#chosenIds ??
      this.getChildControls()
        .slice(0, 1)
        .map(({ id }) => id)
    );
  }
}
