/*
 * Renders a header and a collapsible section for each facet that has options, and holds the facet
 * objects that the nested lists read. A check box inverts an option in place through its list,
 * which then calls filterDataByFacets; that renders the filter and sends the event on which the
 * entries are filtered. Selection and collapsed state live in the facet objects, so whoever passed
 * them in sees the changes without a copy.
 */
import { html, nothing } from "lit-html";
import { classNames } from "#base/class-names";
import { stripAllTags } from "#base/sanitize";
import { ControlElement } from "../core/index.ts";
import { type Facet, isFacetApplied } from "./facet.ts";
import type { FacetMulti } from "./facet-multi.ts";
import base from "./faceted-filter.css?inline";
import yelq from "./faceted-filter.yelq.css?inline";

/** The selection in `facets` has changed. The grid or list that the filter serves filters its entries. */
export const FACETS_CHANGED_EVENT = "qz5mc-onchange-facets";

/** A facet, or the header, was collapsed or expanded; `detail.facet` is its element. */
const FACET_COLLAPSE_EVENT = "qz5mc-onchange-facet-collapse";

/** Shows facets and records the user's choice in them. */
export class FacetedFilter extends ControlElement {
  static override styles = [{ base, yelq }];

  facets: Facet[] = [];
  isHeaderCollapsed = false;

  /**
   * The update comes first, so that lists for new facets exist. Each list then has to reload,
   * because it keeps its own array of shown options, which would still point into the former
   * facets.
   */
  setFacets(facets: Facet[]): void {
    this.facets = facets;
    this.update();
    for (const list of this.#lists) list.reloadFacetList();
  }

  /**
   * The options have to be changed before this call. The update refreshes the applied indicators
   * and the state of the clear button; the event is composed, so it also leaves the shadow roots
   * around the filter.
   */
  filterDataByFacets(): void {
    this.update();
    this.dispatchEvent(new CustomEvent(FACETS_CHANGED_EVENT, { bubbles: true, composed: true }));
  }

  protected override render(): unknown {
    const strings = this.strings("faceted-multi");
    const isCollapsed = this.isHeaderCollapsed;
    return html`<div class=${classNames("kzr-faceted-filter-header", isCollapsed && "kzr-header-facet-collapsed")}>
        <button type="button" class="kzr-faceted-filter-title" aria-expanded=${!isCollapsed} @click=${this.#toggleHeader}>
          ${strings.filters}
        </button>
        <button
          type="button"
          class="kzr-faceted-filter-clear"
          aria-disabled=${!this.isEditable || !this.facets.some(isFacetApplied)}
          @click=${this.#clear}
        >${strings.clearAll}</button>
      </div>
      <div class="kzr-facets" ?hidden=${isCollapsed}>${this.facets.map((facet, index) => this.#renderFacet(facet, index))}</div>`;
  }

  #renderFacet(facet: Facet, facetIndex: number): unknown {
    // An empty facet still counts in the index: with options missing in facets[0], the next list
    // gets facetIndex 1 and so finds its own facet.
    if (facet.options.length === 0) return nothing;
    const title = stripAllTags(facet.title);
    // A collapsed list is hidden, not left out, so that its search text and its longer list
    // outlast the collapse.
    const list = this.renderControl({
      tag: "qz5mc-facet-multi",
      definition: {},
      key: facet.propertyName,
      properties: { facetIndex, hidden: facet.isCollapsed === true },
    });
    return html`<div class=${classNames("kzr-facet", facet.isCollapsed && "kzr-facet-collapsed")} role="group" aria-label=${title}>
      <button
        type="button"
        class="kzr-facet-menu"
        data-propertyName=${facet.propertyName}
        aria-expanded=${!facet.isCollapsed}
        @click=${(event: Event) => this.#toggleFacet(facet, event)}
      >
        <span class="kzr-facet-title">${title}</span>
        <span class=${classNames("kzr-facet-applied-indicator", isFacetApplied(facet) && "kzr-facet-applied-indicator-selected")}></span>
      </button>
      ${list}
    </div>`;
  }

  get #lists(): Iterable<FacetMulti> {
    return this.shadowRoot.querySelectorAll<FacetMulti>("qz5mc-facet-multi");
  }

  /**
   * The button is marked with aria-disabled, which does not stop clicks, hence the check here. The
   * lists are updated one by one because their check boxes take their value from the options; the
   * event follows once for all of them.
   */
  #clear(): void {
    if (!this.isEditable) return;
    for (const option of this.facets.flatMap(({ options }) => options)) option.isSelected = false;
    for (const list of this.#lists) list.update();
    this.filterDataByFacets();
  }

  #toggleHeader(event: Event): void {
    this.isHeaderCollapsed = !this.isHeaderCollapsed;
    this.#collapseChanged(event);
  }

  #toggleFacet(facet: Facet, event: Event): void {
    facet.isCollapsed = !facet.isCollapsed;
    this.#collapseChanged(event);
  }

  /**
   * The parent of the clicked button is the facet's element or the header.
   */
  #collapseChanged({ currentTarget }: Event): void {
    const detail = { facet: (currentTarget as Element).parentElement };
    this.update();
    this.dispatchEvent(new CustomEvent(FACET_COLLAPSE_EVENT, { detail, bubbles: true, composed: true }));
  }
}
