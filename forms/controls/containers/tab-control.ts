/*
 * Shows panes behind tabs, or all of them in one scrolling area with the tabs as links. Clicks,
 * arrow keys and `openPane` go through `tabClicked`, which selects the tab and scrolls to its
 * section. In the scrolling form, the user's own scrolling selects tabs too, and a flag keeps that
 * from interfering with a scroll that a tab has started. Error events from the panes are counted
 * by tab and shown in the headers. Tabs, panes and error counts share the index of the control in
 * the configuration.
 */
import { html, nothing } from "lit-html";
import { literal, html as staticHtml } from "lit-html/static.js";
import { classNames } from "#base/class-names";
import { readRecord } from "#base/json";
import { inlineKey } from "#base/keys";
import { type ConfigOf, ERRORS_CHANGED_EVENT, type ErrorsChangedDetail } from "../core/index.ts";
import { getTitle, PaneContainer, paneContainerDefaults } from "./pane-container.ts";
import base from "./tab-control.css?inline";
import { TabScroller } from "./tab-scroller.ts";

const defaults = () => ({ ...paneContainerDefaults(), scrollToSection: false });

/** Panes on tabs, or one below the other with the tabs as links to them. Each tab counts the errors in its pane. */
export class TabControl extends PaneContainer<ConfigOf<typeof defaults>> {
  static override styles = [...PaneContainer.styles, { base }];
  static override defaults = defaults;

  /** For each tab's index, the error counts of its controls by their ids. */
  readonly errors = new Map<number, Map<string, number>>();

  /**
   * Undefined until a tab is selected, so that the default follows the configuration until then.
   */
  #chosenIndex: number | undefined;
  /**
   * True from the start of a smooth scroll to a chosen section until its `scrollend`.
   */
  #isScrollingToTab = false;
  readonly #scroller = new TabScroller(this, () => this.strings("tabs"));

  constructor() {
    super();
    this.shadowRoot.addEventListener(ERRORS_CHANGED_EVENT, (event) =>
      this.childrenInErrorChanged(event as CustomEvent),
    );
  }

  /** At first, the first tab that has a header. */
  get activeTabIndex(): number {
    return this.#chosenIndex ?? this.#shownIndexes[0] ?? 0;
  }

  get tabContainers(): HTMLElement[] {
    return [...this.shadowRoot.querySelectorAll<HTMLElement>(".kzr-vertical-tab-header-container")];
  }

  get formControls(): HTMLElement[] {
    // Each tab has its pane here, closed ones included, in the order of `config.controls`, so a
    // position in this list is a tab index.
    return [...this.shadowRoot.querySelectorAll<HTMLElement>("qz5mc-form-control")];
  }

  get tabContentContainer(): HTMLElement | undefined {
    return this.find(".kzr-tab-content");
  }

  /** The sections scroll inside a fixed height. */
  protected override get hasAutoHeight(): boolean {
    return super.hasAutoHeight || this.config.scrollToSection;
  }

  override focus(options?: FocusOptions): void {
    this.tabContainers[this.activeTabIndex]?.focus(options);
  }

  /** Selects a tab. Only a user's event is reported to the item manager. */
  async tabClicked(event: Event | undefined, index: number): Promise<void> {
    // Also stops the -1 that `openPane` passes for an element that is not one of the panes.
    if (!this.config.controls[index]) return;
    event?.preventDefault();
    this.#select(index);
    this.#scrollToSection(index);
    if (event) await this.sendMessage({ event: "tab-changed" });
  }

  override openPane(child: Element): void {
    void this.tabClicked(undefined, this.formControls.indexOf(child as HTMLElement));
  }

  calcTabErrors(index: number): number {
    return [...(this.errors.get(index)?.values() ?? [])].reduce((sum, count) => sum + count, 0);
  }

  protected childrenInErrorChanged(event: CustomEvent<ErrorsChangedDetail>): void {
    // An event that crosses a shadow boundary is retargeted, so what arrives here names the pane
    // and not the control deep inside it.
    const index = this.formControls.indexOf(event.target as HTMLElement);
    const { id, errorCount } = event.detail;
    const counts = this.errors.get(index) ?? new Map<string, number>();
    // An unchanged count causes no update, nor does a first report of 0 errors. Later a 0
    // overwrites the old count and adds nothing to the sum.
    if (index < 0 || (counts.get(id) ?? 0) === errorCount) return;
    this.errors.set(index, counts.set(id, errorCount));
    this.update();
  }

  protected setTabFocus(event: KeyboardEvent): void {
    const key = inlineKey(event);
    if (key !== "ArrowRight" && key !== "ArrowLeft") return;
    event.preventDefault();
    const shown = this.#shownIndexes;
    // `at` counts a negative position from the end, so the keys wrap around. With tabs 0, 2 and 3
    // shown, left from 0 gives position -1, which is tab 3, and right from 3 gives position 0.
    // With none shown, the remainder is NaN and the result undefined.
    const next = shown.at(
      (shown.indexOf(this.activeTabIndex) + (key === "ArrowRight" ? 1 : -1)) % shown.length,
    );
    if (next === undefined) return;
    void this.tabClicked(undefined, next);
    // `tabClicked` selects before its first `await`, so the focus already goes to the new tab.
    this.focus();
  }

  protected override render(): unknown {
    const { controls, scrollToSection } = this.config;
    const headers = controls.map((_, index) => this.renderTabHeaders(index));
    return html`<div class="kzr-control-tab-container" .style=${this.frameStyle}>
      ${this.#scroller.render(html`<div class="kzr-vertical-tab" role="tablist" @keydown=${this.setTabFocus}>${headers}</div>`)}
      <div
        class=${classNames("kzr-tab-content", scrollToSection && "kzr-tab-sections")}
        tabindex=${scrollToSection ? 0 : nothing}
        @scroll=${scrollToSection ? this.#followScrolling : nothing}
        @scrollend=${this.#followScrolling}
      >${controls.map((_, index) => this.renderTabContent(index))}</div>
    </div>`;
  }

  protected renderTabHeaders(index: number): unknown {
    const id = this.#getTabId(index);
    // Only the active tab is a stop for the Tab key; the arrow keys reach the others.
    const isActive = index === this.activeTabIndex;
    const errorCount = this.calcTabErrors(index);
    // An ordinary template can't take a tag name as a value, hence the static one. A link carries
    // the address of its section; a button has no `href`.
    const tag = this.config.scrollToSection ? literal`a` : literal`button`;
    return staticHtml`<${tag}
      class=${classNames("kzr-vertical-tab-header-container", !this.#shownIndexes.includes(index) && "kzr-vertical-tab-header-container-hidden")}
      id="${id}_tab_header_container"
      role="tab"
      href=${this.config.scrollToSection ? `#${id}` : nothing}
      aria-controls=${id}
      aria-selected=${isActive}
      aria-description=${errorCount > 0 ? `${this.strings("tabs").errors}: ${errorCount}` : nothing}
      tab-control-index=${index}
      tabindex=${isActive ? 0 : -1}
      @click=${(event: Event) => this.tabClicked(event, index)}
    >
      <div class="kzr-vertical-tab-header" id="${id}_tab_header">
        <div class="kzr-tab-title">${getTitle(this.config.controls[index])}</div>
        <div class=${classNames("kzr-tab-error-count", errorCount === 0 && "kzr-tab-error-count-hidden")} aria-hidden="true">${errorCount || ""}</div>
      </div>
      <div class="kzr-tab-border"></div>
    </${tag}>`;
  }

  protected renderTabContent(index: number): unknown {
    const id = this.#getTabId(index);
    const isPrinted = this.#shownIndexes.includes(index);
    // Closed panes are rendered and merely hidden, so their controls exist and can report errors.
    // Printing opens the panes that have a header.
    const isOpen =
      this.config.scrollToSection || index === this.activeTabIndex || (this.isPrinting && isPrinted);
    const className = classNames(
      "kzr-form-control error-container kzr-hide-scrollbar",
      isPrinted && "kzr-printed-pane",
    );
    return this.renderPane(index, className, {
      id,
      role: "tabpanel",
      "aria-labelledby": `${id}_tab_header`,
      hidden: isOpen ? undefined : "",
    });
  }

  protected override updated(): void {
    this.#scroller.observe(this.signal);
  }

  /**
   * Only an explicit `false` hides a header. The result holds indexes into `config.controls`, not
   * positions among the visible headers.
   */
  get #shownIndexes(): number[] {
    return this.config.controls.flatMap((tab, index) =>
      readRecord(tab.title).show === false ? [] : [index],
    );
  }

  /**
   * Header and pane both take the id from here, so that `href`, `aria-controls` and
   * `aria-labelledby` find their targets.
   */
  #getTabId(index: number): string {
    return this.config.controls[index]?.id || `${this.id}_tab${index}`;
  }

  #select(index: number): void {
    this.#chosenIndex = index;
    this.update();
    this.#scroller.reveal(this.tabContainers[index]);
  }

  #scrollToSection(index: number): void {
    const area = this.tabContentContainer;
    if (!this.config.scrollToSection || !area) return;
    // The area can't scroll past its end: a section at 900 in 1000 pixels of content with 300
    // visible gives 700.
    const top = Math.min(this.formControls[index]?.offsetTop ?? 0, area.scrollHeight - area.clientHeight);
    // Without a real movement no `scrollend` would follow, and a flag set here would keep the tabs
    // from following the user's scrolling.
    this.#isScrollingToTab = Math.abs(top - area.scrollTop) >= 1;
    area.scrollTo({ top, behavior: "smooth" });
  }

  /** Selects the section at the top of the area. A chosen tab stays, also when its section can't reach the top. */
  readonly #followScrolling = ({ type, target }: Event): void => {
    if (type === "scrollend") this.#isScrollingToTab = false;
    if (type === "scrollend" || this.#isScrollingToTab) return;
    const { scrollTop } = target as HTMLElement;
    // Takes the last section that begins at or above the top edge. The extra pixel allows for
    // fractional scroll positions: at 399.5, a section at 400 already counts.
    const index = this.formControls.findLastIndex((section) => section.offsetTop <= scrollTop + 1);
    if (index >= 0 && index !== this.activeTabIndex) this.#select(index);
  };
}
