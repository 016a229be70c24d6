import { html, nothing } from "lit-html";
import { repeat } from "lit-html/directives/repeat.js";
import { classNames } from "#base/class-names";
import type { ControlDefinition } from "#forms/protocol";
import { CheckBox } from "../choices/index.ts";
import { ControlElement } from "../core/index.ts";
import type { Facet, FacetOption } from "./facet.ts";
import base from "./facet-multi.css?inline";
import yelq from "./facet-multi.yelq.css?inline";
import type { FacetedFilter } from "./faceted-filter.ts";

/** Options that show before the user asks for more. */
const shortListLength = 5;
/** A facet with more options than this has a search box. */
const searchThreshold = 7;

/** The options of one facet, with their counts. */
export class FacetMulti extends ControlElement {
  static override styles = [{ base, yelq }];

  /** The facet's position in the faceted filter's `facets`. */
  facetIndex = 0;
  /** The definitions of the shown options' check boxes. */
  checkConfigs: ControlDefinition[] = [];

  #searchText = "";
  #showsMore = false;
  #matchCount = 0;
  #shownOptions: FacetOption[] = [];

  get facet(): Facet | undefined {
    return this.#filter?.facets[this.facetIndex];
  }

  override async getInitialData(): Promise<void> {
    this.reloadFacetList();
  }

  /** Lists the options that contain the search text. */
  reloadFacetList(): void {
    const search = this.toLowerCase(this.#searchText);
    const matches = this.facet?.options.filter(({ text }) => this.toLowerCase(text).includes(search)) ?? [];
    this.#matchCount = matches.length;
    this.#showsMore &&= matches.length > shortListLength;
    this.#shownOptions = this.#showsMore ? matches : matches.slice(0, shortListLength);
    this.checkConfigs = this.#shownOptions.map(({ text }) => ({ type: "check-box", label: { text } }));
    this.update();
  }

  /** Inverts the selection of the option with this text. */
  setFacetIsSelected(text: string): void {
    const option = this.facet?.options.find((option) => option.text === text);
    if (option) option.isSelected = !option.isSelected;
    this.update();
  }

  notifyFacetedList(): void {
    this.#filter?.filterDataByFacets();
  }

  protected override render(): unknown {
    const strings = this.strings("faceted-multi");
    const hasSearch = (this.facet?.options.length ?? 0) > searchThreshold;
    return html`<div class="kzr-facet-container" @keydown=${this.keyDown}>
      <div class=${classNames("kzr-facet-search-icon", this.#searchText && "kzr-search-box-with-content")} ?hidden=${!hasSearch}></div>
      <input class="kzr-input kzr-facet-search" size="1" aria-label=${strings.search} ?hidden=${!hasSearch} @input=${this.#search} />
      <div class="kzr-facet-list">${this.buildFacetHTML(this.#shownOptions, hasSearch)}</div>
      ${this.#matchCount > shortListLength ? this.#renderShowMoreButton() : nothing}
    </div>`;
  }

  /** Tab leads from the search box to the options; without one, the first option is a tab stop itself. */
  protected buildFacetHTML(options: FacetOption[], hasSearch: boolean): unknown {
    const renderOption = (option: FacetOption, index: number) => {
      const checkBox = this.renderControl({
        tag: "qz5mc-facet-filtering-check-box",
        definition: this.checkConfigs[index] ?? {},
        key: option.text,
        bindings: { config: `checkConfigs[${index}]` },
        attributes: {
          class: "kzr-facet-multi-check",
          value: String(option.isSelected === true),
          "data-tab-index": index === 0 && !hasSearch ? "0" : "-1",
        },
      });
      return html`<div class="kzr-facet-multi">${checkBox}<label class="kzr-facet-option-count">${option.count}</label></div>`;
    };
    // By text, so that a check box keeps the focus when the options are counted again.
    return repeat(options, ({ text }) => text, renderOption);
  }

  protected keyDown(event: KeyboardEvent): void {
    const next = this.#getNextFocus(event);
    if (next || event.key === "ArrowUp" || event.key === "ArrowDown") event.preventDefault();
    next?.focus();
  }

  get #filter(): FacetedFilter | undefined {
    return this.getParentHost() as FacetedFilter | undefined;
  }

  #renderShowMoreButton(): unknown {
    const { showLess, showMore } = this.strings("faceted-multi");
    return html`<button
      type="button"
      class=${classNames("kzr-facet-show-more-button", this.#showsMore && "kzr-more-shown")}
      aria-expanded=${this.#showsMore}
      @click=${this.#toggleMore}
    ><label class="kzr-facet-show-more-button-label">${this.#showsMore ? showLess : showMore}</label><div></div></button>`;
  }

  #search({ target }: Event): void {
    this.#searchText = (target as HTMLInputElement).value;
    this.reloadFacetList();
  }

  #toggleMore(): void {
    this.#showsMore = !this.#showsMore;
    this.reloadFacetList();
  }

  #getNextFocus({ key, shiftKey, target }: KeyboardEvent): HTMLElement | null | undefined {
    const boxes = [...this.shadowRoot.querySelectorAll<HTMLElement>(".kzr-facet-multi-check")];
    const index = boxes.indexOf(target as HTMLElement);
    const step = key === "ArrowDown" ? 1 : key === "ArrowUp" ? -1 : 0;
    if (index >= 0) return step === 0 ? undefined : boxes[index + step];
    if (target instanceof HTMLInputElement) return key === "Tab" && !shiftKey ? boxes[0] : undefined;
    if (key === "Tab" && shiftKey) return boxes.at(-1);
    // From the show-more button of the last facet to the entries of the list that is filtered.
    const leavesFilter = step === 1 && !this.parentElement?.nextElementSibling;
    return leavesFilter
      ? this.#filter?.nextElementSibling?.querySelector<HTMLElement>(".kzr-list-item")
      : undefined;
  }
}

/** The check box of one facet option. */
export class FacetFilteringCheckbox extends CheckBox {
  static override styles = [
    ...CheckBox.styles,
    { base: ".kzr-control-container > .kzr-label-container > .kzr-label.kzr-label { white-space: nowrap; }" },
  ];

  /** The text is a value of the data, so what looks like markup stays. */
  override getAriaLabel(): string {
    return this.config.label.text;
  }

  override async changeState(): Promise<void> {
    const list = this.getParentHost() as FacetMulti | undefined;
    list?.setFacetIsSelected(this.getAriaLabel());
    list?.notifyFacetedList();
  }
}
