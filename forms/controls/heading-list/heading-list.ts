/*
 * Renders a collapsible heading over a list box of entries, or over the controls of a form.
 * getInitialData requests the rows, drops duplicates and sorts them; render then splits them into
 * entries and folders, and a folder is drawn as a nested list whose configuration derives from
 * this one. The search text and the facets that count are those of the outermost list, so after a
 * change the whole tree below it has to be redrawn. Selection, ranges and the walk through the
 * tree come from SelectableList.
 */
import { html, nothing } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { repeat } from "lit-html/directives/repeat.js";
import { classNames } from "#base/class-names";
import { readText } from "#base/json";
import { type ReadOnlyRow, ROW_ID } from "#forms/protocol";
import { type ConfigOf, type ControlElement, cssLength, declaration } from "../core/index.ts";
import type { Facet, FacetedFilter } from "../facets/index.ts";
import {
  filterEntries,
  getEntryImage,
  getEntryText,
  getEntryValue,
  isFolder,
  sortOptions,
} from "./entries.ts";
import base from "./heading-list.css?inline";
import { hasModifier, SelectableList } from "./selectable-list.ts";

const defaults = () => ({
  /** The heading shows the text whatever `show` says. */
  label: { show: true, text: "" },
  /** "list", "grid", or "form" for a section around `controls`. */
  display: "list",
  isCollapsible: false,
  collapsedByDefault: false,
  allowSearch: true,
  allowFacetedFiltering: false,
  sort: "",
  headerStyle: "",
  listItemStyle: "",
  imageStyle: "",
  border: "",
  customData: undefined as unknown,
});

/** The only theme that has a search box. */
const searchTheme = "RODevezoz";

/** Entries under a heading that collapses them. An entry that is a folder shows as a list of its own. */
export class HeadingList extends SelectableList<ConfigOf<typeof defaults>> {
  static override styles = [{ base }];
  static override defaults = defaults;

  /** All entries, sorted. */
  options: ReadOnlyRow[] = [];
  /**
   * Filtering reads the facets of the outermost list, so facets set on a nested folder don't
   * change what shows.
   */
  facets: Facet[] = [];
  resizeObserver: ResizeObserver | undefined;

  /** What the user has chosen; until then `collapsedByDefault` holds. */
  #isExpanded: boolean | undefined;
  #isFilterShown = false;
  #isSearchClosed = false;
  #searchText = "";
  /**
   * Set by an entry's focus and cleared by its blur; it decides which entry has tabindex 0.
   */
  #focusedId: string | undefined;
  #latestLoad = 0;

  get header(): HTMLElement | undefined {
    return this.find(".kzr-list-heading");
  }

  get expandCollapseButton(): HTMLElement | undefined {
    return this.find(".kzr-list-expand-button");
  }

  get list(): HTMLElement | undefined {
    return this.find(".kzr-list");
  }

  get searchInput(): HTMLInputElement | undefined {
    return this.find<HTMLInputElement>(".kzr-input-search");
  }

  get facetedFilter(): FacetedFilter | undefined {
    return this.find<FacetedFilter>("qz5mc-faceted-filter");
  }

  /** The form that the form display holds. */
  get listForm(): ControlElement | undefined {
    return this.getChild(0);
  }

  /** A list that can't be expanded never starts collapsed. */
  get isExpanded(): boolean {
    // With collapsedByDefault true and no choice yet, the result is false; once the user has
    // toggled, the stored choice wins over the default.
    return this.config.isCollapsible !== true || (this.#isExpanded ?? !this.config.collapsedByDefault);
  }

  protected get shownEntries(): ReadOnlyRow[] {
    // Folders are drawn with their own search and filter off, so the outermost list supplies both.
    // While its search box is closed the typed text doesn't filter, but it is kept and applies
    // again on reopening.
    const top = this.outermostList;
    const entries = this.options.filter((entry) => !isFolder(entry));
    return filterEntries(this, entries, top.#showsSearch ? top.#searchText : "", top.facets);
  }

  get #hasSearch(): boolean {
    return (
      this.config.allowSearch !== false && this.dataTheme === searchTheme && this.config.display !== "form"
    );
  }

  get #showsSearch(): boolean {
    return this.#hasSearch && !this.#isSearchClosed;
  }

  override focus(options?: FocusOptions): void {
    // Without an expand button the focus goes to the form, else to an entry; with none of them the
    // call does nothing.
    (this.expandCollapseButton ?? this.listForm ?? this.find(".kzr-list-item"))?.focus(options);
  }

  override async getInitialData(isRebind: boolean): Promise<void> {
    // Overlapping loads are told apart by number: if load 2 starts while load 1 waits, the answer
    // to load 1 finds 2 in the field and is dropped, so old rows can't replace newer ones.
    const load = ++this.#latestLoad;
    await this.loadRuleResults(isRebind);
    // Rule results are loaded even where no rows are needed, as in the form display.
    if (!this.config.propertyPath || this.config.display === "form") return;
    const answer = await this.sendMessage({ event: "pre-render", type: "getRows", isRebind });
    if (load !== this.#latestLoad || answer?.action !== "setRows") return;
    // A model that the list refers to twice shows once.
    this.options = [...new Map(answer.value.map((entry) => [entry[ROW_ID], entry])).values()];
    // For rows A, B, A the map keeps the first A's place and the last A's data. The sort works in
    // place, so it has to come before the update that draws the options.
    sortOptions(this.options, this.config.sort, this.collator);
    this.update();
    this.addResizeObserver();
  }

  /** The options that are selected in the facets filter the entries at once. */
  setFacets(facets: Facet[]): void {
    // The facets must be stored before the redraw, which filters by them. If no filter control is
    // found, clickFilter hands them over when the filter is opened.
    this.facets = facets;
    this.facetedFilter?.setFacets(facets);
    this.#filterChanged();
  }

  setAriaExpanded(): void {
    if (!this.isEditable || this.config.isCollapsible !== true) return;
    // Negates the effective state, not the stored field, so the first toggle of a list that is
    // collapsed by default opens it.
    this.#isExpanded = !this.isExpanded;
    this.update();
    // The event doesn't bubble, so a listener has to sit on this element. It fires after the
    // redraw.
    this.dispatchEvent(new Event("qz5mc-onchange-expanded"));
  }

  clickFilter(): void {
    const isVisible = !this.#isFilterShown;
    this.#isFilterShown = isVisible;
    this.update();
    if (isVisible) this.facetedFilter?.setFacets(this.facets);
    this.dispatchEvent(new CustomEvent("qz5mc-onchange-filter-display", { detail: { isVisible } }));
  }

  /** Observing anew reports the present size, so new entries are fitted too. */
  protected addResizeObserver(): void {
    this.resizeObserver?.disconnect();
    const { list } = this;
    if (!list || !this.isConnected || this.config.display !== "grid") return;
    // Fitting changes the display of entries and so perhaps the size of the list. Waiting for the
    // next frame keeps that change out of the observer's own callback, where it could cause a
    // resize loop error. The observer is created once and reused after a disconnect.
    this.resizeObserver ??= new ResizeObserver(() => requestAnimationFrame(() => this.#fitEntries()));
    this.resizeObserver.observe(list);
  }

  protected override itemChanged(): void {
    // The base class clears the selection and the anchor; the rows go too, since they belong to
    // the previous item.
    super.itemChanged();
    this.options = [];
  }

  protected override detached(): void {
    this.resizeObserver?.disconnect();
  }

  protected override render(): unknown {
    const { config, qz5SingletonControlsRenderHelper: renderer } = this;
    const content =
      config.display === "form"
        ? config.controls.map((_, index) => this.renderContent(index))
        : [this.#renderEntries(), this.#renderFolders()];
    // Collapsing only hides the body. Its elements stay in the page, so nested folders are still
    // found by listTree and keep their state.
    return html`<div class=${classNames("kzr-list-section", this.shownError && "kzr-feedback-error")} .style=${renderer.getBackgroundColor(config) + renderer.getBorder(config)}>
      ${this.#renderHeading()}
      <div class="kzr-list-body" ?hidden=${!this.isExpanded} @qz5mc-onchange-facets=${this.#filterChanged}>
        ${this.addSearchBox()}
        ${config.allowFacetedFiltering ? this.#renderFilter() : nothing}
        <div class="kzr-list-content">${content}</div>
      </div>
      <div class="kzr-error" role="alert" id="${this.id}_Error">${this.shownError}</div>
    </div>`;
  }

  protected addSearchBox(): unknown {
    const strings = this.strings("ul-list");
    // The box is hidden by a class rather than left out, so searchInput exists as soon as the
    // search is opened. live() compares with what the input really holds, since typing changes
    // that without a render.
    return html`<div class=${classNames("kzr-search-box", !this.#showsSearch && "hide")}>
      ${renderButton("kzr-search-close", strings.closeSearch, () => this.#setSearchClosed(true))}
      <input
        class="kzr-input kzr-input-search"
        id="${this.id}_search"
        autocomplete="off"
        aria-label=${strings.searchPlaceholder}
        placeholder=${strings.searchPlaceholder}
        ?disabled=${this.isDisabled}
        .value=${live(this.#searchText)}
        @input=${() => this.#search(this.searchInput?.value ?? "")}
      />
      <div class="kzr-vertical-line"></div>
      ${renderButton("kzr-search-clear", strings.clearSearch, () => this.#search(""))}
    </div>`;
  }

  protected keyDown(event: KeyboardEvent, id: string): void {
    // The element that holds the handler, even if the key event comes from a child. It can also be
    // the heading, whose siblings focusEntry ignores.
    const entry = event.currentTarget as HTMLElement;
    if (event.key === "Enter" || event.key === " ") this.handleEnterKey(event, id);
    else if (event.key === "ArrowDown") focusEntry(entry.nextElementSibling);
    else if (event.key === "ArrowUp") focusEntry(entry.previousElementSibling);
    else return;
    // Keeps Space and the arrows from scrolling the page. Other keys have returned above and keep
    // their default action.
    event.preventDefault();
  }

  protected handleEnterKey(event: KeyboardEvent, id: string): void {
    // On the heading of an outermost list setAriaSelected returns without effect, since only a
    // folder's heading can be selected.
    if (this.config.display === "form") this.setAriaExpanded();
    else this.setAriaSelected(event, id);
  }

  override getTooltipText(element: Element): string {
    const id = element.getAttribute("data-item-id");
    // The heading carries no data-item-id, so it finds no entry and gets the tooltip of the base
    // class.
    const entry = this.options.find((option) => option[ROW_ID] === id);
    return entry ? readText(getEntryValue(entry, "tooltip")) : super.getTooltipText(element);
  }

  #renderHeading(): unknown {
    const { config, itemId, isExpanded, isHeadingSelectable } = this;
    const { collapse, expand } = this.strings("allControls");
    const { search, filter } = this.strings("ul-list");
    const isSelected = this.selection.has(itemId);
    // A plain press on an unselected folder heading selects it at mousedown, and the click then
    // toggles the folder. With a modifier, mousedown does nothing and the click changes the
    // selection instead.
    const toggle = () => this.setAriaExpanded();
    return html`<div class=${this.parentList ? "kzr-list-section-nested" : "kzr-list-section-top"} .style=${config.headerStyle}>
      ${config.isCollapsible === true ? renderButton("kzr-list-expand-button", isExpanded ? collapse : expand, toggle, isExpanded) : nothing}
      <div
        class="kzr-list-heading kzr-has-tooltip"
        role="button"
        tabindex=${isHeadingSelectable && !this.isDisabled ? 0 : -1}
        aria-disabled=${!this.isEditable || !(config.isCollapsible || isHeadingSelectable)}
        aria-pressed=${isHeadingSelectable ? isSelected : nothing}
        aria-expanded=${isExpanded}
        data-selected=${isSelected}
        @mousedown=${(event: MouseEvent) => this.mouseDownSelectItem(event, itemId)}
        @click=${(event: MouseEvent) => (hasModifier(event) ? this.setAriaSelected(event, itemId) : toggle())}
        @keydown=${(event: KeyboardEvent) => this.keyDown(event, itemId)}
      >${this.getAriaLabel()}</div>
      ${this.#hasSearch && isExpanded ? renderButton("kzr-list-search-button", search, () => this.#setSearchClosed(false)) : nothing}
      ${config.allowFacetedFiltering && isExpanded ? renderButton("kzr-control-table-filter", filter, () => this.clickFilter(), this.#isFilterShown) : nothing}
    </div>`;
  }

  #renderFilter(): unknown {
    // Hidden by style and not removed, so the control can take facets while it isn't visible.
    const style = `display: ${this.#isFilterShown ? "block" : "none"}`;
    return this.renderControl({
      tag: "qz5mc-faceted-filter",
      definition: {},
      key: this,
      attributes: { style },
    });
  }

  #renderEntries(): unknown {
    const entries = this.shownEntries;
    // Tab enters at the first entry, and leaves from the focused one.
    const tabStop = entries.find((entry) => entry[ROW_ID] === this.#focusedId) ?? entries[0];
    return html`<div
      class=${classNames("kzr-list", this.config.display === "grid" && "kzr-list-grid")}
      role="listbox"
      aria-multiselectable="true"
      aria-label=${this.getAriaLabel() || nothing}
      aria-disabled=${this.isDisabled}
      ?hidden=${entries.length === 0}
    >${repeat(
      entries,
      (entry) => entry[ROW_ID],
      (entry) => this.#renderEntry(entry, entry === tabStop),
    )}</div>`;
  }

  #renderEntry(entry: ReadOnlyRow, isTabStop: boolean): unknown {
    const { listItemStyle, imageStyle } = this.config;
    const id = entry[ROW_ID];
    const image = getEntryImage(entry);
    const width =
      this.config.display === "grid" ? declaration("width", cssLength(getEntryValue(entry, "width"))) : "";
    // With three entries selected, a plain press on one of them keeps all three for a drag; if a
    // click follows, it clears the tree and leaves just this one.
    return html`<div
      class="kzr-list-item kzr-has-tooltip"
      .style=${width + listItemStyle}
      role="option"
      tabindex=${isTabStop && !this.isDisabled ? 0 : -1}
      aria-selected=${this.selection.has(id)}
      aria-description=${readText(getEntryValue(entry, "tooltip")) || nothing}
      data-item-id=${id}
      @mousedown=${(event: MouseEvent) => this.mouseDownSelectItem(event, id)}
      @click=${(event: MouseEvent) => this.setAriaSelected(event, id)}
      @keydown=${(event: KeyboardEvent) => this.keyDown(event, id)}
      @focus=${() => this.#setFocusedId(id)}
      @blur=${() => this.#setFocusedId(undefined)}
    >${image ? html`<span class="kzr-list-item-image" .style=${image + imageStyle}></span>` : nothing}<span class="kzr-list-item-text">${getEntryText(entry)}</span></div>`;
  }

  /** They follow the entries, since a list box holds only options. A folder that contains itself shows once. */
  #renderFolders(): unknown {
    // The check goes up through all enclosing lists: if A holds B and B holds A, the list of B
    // leaves A out, which ends the recursion.
    const folders = this.options.filter((entry) => isFolder(entry) && !this.isInsideFolder(entry[ROW_ID]));
    const own = {
      allowSearch: false,
      allowFacetedFiltering: false,
      isCollapsible: true,
      border: "",
      headerStyle: "",
    };
    // The display, sort order, property path and entry styles carry over from this list. The id
    // joins both ids, so folder "7" of list "x" becomes "x_7", and the folder starts expanded.
    const renderFolder = (folder: ReadOnlyRow) => {
      const [id, text] = [folder[ROW_ID], getEntryText(folder)];
      return this.renderControl({
        definition: {
          ...this.config,
          ...own,
          id: `${this.config.id}_${id}`,
          label: { text },
          collapsedByDefault: false,
        },
        key: text,
        attributes: { "data-item-id": id, "data-folder": "" },
      });
    };
    return repeat(folders, (folder) => folder[ROW_ID], renderFolder);
  }

  #setFocusedId(id: string | undefined): void {
    // Moving between entries runs this twice: blur clears the id, then focus sets the new one.
    // Each redraw moves the tab stop.
    this.#focusedId = id;
    this.update();
  }

  #setSearchClosed(isClosed: boolean): void {
    this.#isSearchClosed = isClosed;
    // The redraw has to come before the focus call, because the target may be hidden or not yet
    // drawn until then.
    this.#filterChanged();
    (isClosed ? this.find(".kzr-list-search-button") : this.searchInput)?.focus();
  }

  #search(text: string): void {
    this.#searchText = text;
    this.#filterChanged();
  }

  #filterChanged(): void {
    // Nested lists filter by the outermost list's state but draw themselves, so each needs its own
    // update. Called on a folder, this reaches only the folder and what it contains.
    for (const list of this.listTree) {
      list.update();
      list.addResizeObserver();
    }
  }

  /** A box that clamps lines can't end a word that is too wide in an ellipsis; plain text can. */
  #fitEntries(): void {
    const entries = [...this.shadowRoot.querySelectorAll<HTMLElement>(".kzr-list-grid > .kzr-list-item")];
    // All widths are read before any style is written, so the writes can't affect later
    // measurements. One pixel is tolerated: a scroll width of 101 in a client width of 100 fits,
    // 102 doesn't.
    const overflowing = new Set(entries.filter((entry) => entry.scrollWidth > entry.clientWidth + 1));
    // Set on the element directly. A render leaves it alone while the entry's style string is
    // unchanged, as lit writes a binding only when its value changes.
    for (const entry of entries) entry.style.display = overflowing.has(entry) ? "inline" : "-webkit-box";
  }
}

function renderButton(className: string, label: string, onClick: () => void, isExpanded?: boolean): unknown {
  // Without isExpanded the aria-expanded attribute is left out, so a plain action button isn't
  // announced as expandable.
  return html`<button
    type="button"
    class="${className} kzr-button-subtle"
    aria-label=${label}
    aria-expanded=${isExpanded ?? nothing}
    @click=${onClick}
  ></button>`;
}

function focusEntry(element: Element | null): void {
  // At either end of the list the sibling is null, and the focus stays where it is.
  if (element instanceof HTMLElement && element.matches(".kzr-list-item")) element.focus();
}
