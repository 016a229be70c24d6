/*
 * Shows the child panes under a row of tabs, either one at a time or stacked in a scrolling area.
 * The active pane is held by id on the element. Clicks, keys and `openPane` go through
 * `tabClicked`, which selects a tab and scrolls to its pane; in the stacked form, scrolling by
 * hand selects the tab in turn. A flag keeps these two directions from working against each other
 * while a click's smooth scroll is running.
 */
import { html, nothing } from "lit-html";
import { repeat } from "lit-html/directives/repeat.js";
import { classNames } from "#base/class-names";
import { inlineKey } from "#base/keys";
import { TabControl, TabScroller } from "#forms/controls";
import type { DesignControl } from "#forms/definition";
import type { DesignTimeContainer } from "../base/design-time-container.ts";
import { getTitle, MultiPaneContainer, withRuntimeStyles } from "./pane-container.ts";

/** Panes on tabs, or one below the other with the tabs as links to them. */
export class DesignTimeTabControl extends MultiPaneContainer {
  static override styles = withRuntimeStyles(TabControl.styles);

  /**
   * Kept as an id, so the same pane stays active when panes are reordered.
   */
  #activeId: string | undefined;
  #isScrollingToPane = false;
  readonly #scroller = new TabScroller(this, () => {
    const { navigateLeft, navigateRight } = this.context.strings.getLocalisationsForControl("tabs");
    return { scrollLeft: navigateLeft, scrollRight: navigateRight };
  });

  get activeTabIndex(): number {
    // Before any choice, or once the active pane is gone, the search gives -1, which becomes the
    // first tab.
    return Math.max(
      0,
      this.getChildControls().findIndex(({ id }) => id === this.#activeId),
    );
  }

  get tabContainers(): HTMLElement[] {
    return [...this.shadowRoot.querySelectorAll<HTMLElement>('[role="tab"]')];
  }

  get formControls(): DesignTimeContainer[] {
    return [...this.shadowRoot.querySelectorAll<DesignTimeContainer>(".kzrd-form-control")];
  }

  override get dropContainer() {
    return this.formControls[this.activeTabIndex]?.dropContainer;
  }

  tabClicked(index: number): void {
    this.#select(index);
    const area = this.find(".kzr-tab-sections");
    const top = this.formControls[index]?.parentElement?.offsetTop;
    if (!area || top === undefined) return;
    // The flag may be set only if the area will really move, since without movement no `scrollend`
    // comes to clear it. With a content height of 1000, a visible height of 400 and a pane at 800,
    // the furthest position is 600; if the area is already there, the flag stays false.
    this.#isScrollingToPane =
      Math.abs(Math.min(top, area.scrollHeight - area.clientHeight) - area.scrollTop) >= 1;
    area.scrollTo({ top, behavior: "smooth" });
  }

  openPane(paneId: string): void {
    this.tabClicked(this.getChildControls().findIndex(({ id }) => id === paneId));
  }

  /** The click also makes the pane the designer's selection. */
  protected setTabFocus(event: KeyboardEvent): void {
    // Headers with a hidden title are left out, so the arrow keys step over them.
    const headers = this.tabContainers.filter((header) => header.ariaHidden !== "true");
    // The position in the list becomes the step: -1, 0 for Enter, or 1. Another key gives -2 and
    // keeps its default action.
    const step = ["ArrowLeft", "Enter", "ArrowRight"].indexOf(inlineKey(event)) - 1;
    if (step < -1) return;
    event.preventDefault();
    // The remainder wraps at the end and `at` accepts a negative index at the start. Of three
    // headers, a step back from the first gives -1, the last one; a step on from the last gives 0.
    const next = headers.at((headers.indexOf(event.target as HTMLElement) + step) % headers.length);
    next?.focus({ preventScroll: true });
    next?.click();
  }

  protected override render(): unknown {
    const panes = this.getChildControls();
    const active = panes[this.activeTabIndex];
    const { scrollToSection, autoHeight } = this.config.runtime;
    const byId = ({ id }: DesignControl) => id;
    const headers = repeat(panes, byId, (pane, index) => this.#renderHeader(pane, index, pane === active));
    // Every pane is rendered, and outside the stacked form the inactive ones are hidden by a
    // class. This keeps `formControls` in step with the child list, so one index serves both.
    const content = repeat(
      panes,
      byId,
      (
        pane,
      ) => html`<div class=${classNames("kzrd-tab-pane", !scrollToSection && pane !== active && "kzrd-tab-hidden")}>
        ${this.renderPane(pane, scrollToSection === true || autoHeight === true)}
      </div>`,
    );
    return html`<div class="kzr-control-tab-container" .style=${this.frameStyle}>
      ${this.#scroller.render(html`<div class="kzr-vertical-tab" role="tablist" @keydown=${this.setTabFocus}>${headers}</div>`)}
      <div
        class=${classNames("kzr-tab-content", scrollToSection === true && "kzr-tab-sections")}
        @scroll=${scrollToSection ? this.#followScrolling : nothing}
        @scrollend=${this.#stopScrolling}
      >${content}</div>
    </div>`;
  }

  protected override updated(): void {
    this.#scroller.observe(this.signal);
  }

  #renderHeader(pane: DesignControl, index: number, isActive: boolean): unknown {
    const isHidden = pane.runtime.title?.show === false;
    // Only the active header is in the tab order, so the Tab key enters the row once and the arrow
    // keys move within it.
    return html`<div
      class="kzr-vertical-tab-header-container"
      id="${pane.id}_tab_header"
      role="tab"
      aria-controls=${pane.id}
      aria-selected=${isActive}
      aria-hidden=${isHidden}
      tabindex=${isActive && !isHidden ? 0 : -1}
      tab-control-index=${index}
      data-element-id=${pane.id}
      data-pane-header=${pane.id}
      data-is-selectable="true"
      data-is-resizable="false"
      @click=${() => this.tabClicked(index)}
    ><div class="kzr-vertical-tab-header">${getTitle(pane)}</div></div>`;
  }

  #select(index: number): void {
    this.#activeId = this.getChildControls()[index]?.id;
    this.update();
    this.#scroller.reveal(this.tabContainers[index]);
  }

  /** Selects the pane at the top. A chosen tab stays, also when its pane can't reach the top. */
  #followScrolling({ target }: Event): void {
    const top = (target as HTMLElement).getBoundingClientRect().top;
    // The last pane whose top has reached the top of the area counts as current, with one pixel of
    // tolerance for fractional positions. Offsets of -300, 0.5 and 280 select the second pane.
    const index = this.formControls.findLastIndex((pane) => pane.getBoundingClientRect().top - top <= 1);
    // During a click's scroll the panes passed on the way would otherwise be selected one after
    // another. Skipping the tab that is already active avoids a redraw at each scroll event.
    if (!this.#isScrollingToPane && index >= 0 && index !== this.activeTabIndex) this.#select(index);
  }

  #stopScrolling(): void {
    this.#isScrollingToPane = false;
  }
}
