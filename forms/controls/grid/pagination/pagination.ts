/*
 * Renders the pager below or above a grid's rows: four chevrons, an input for the page number, one
 * for the page size, and the range of rows shown. It decides nothing about the rows. The host sets
 * `page`, which renders; what the user does goes back to the host through `PagedControl`, and the
 * host answers with a new `page`. The inputs are controls of their own, so after each render
 * `updated` has to make them show their new values.
 */
import { html } from "lit-html";
import { themeFamily } from "#forms/themes";
import { ControlElement } from "../../core/index.ts";
import { TextBox } from "../../text/index.ts";
import classic from "./pagination.classic.css?inline";
import base from "./pagination.css?inline";

export interface Page {
  /** From 1. */
  number: number;
  count: number;
  /** Rows on a full page. */
  size: number;
  /** Rows on all pages. */
  total: number;
}

/** What the pagination asks of its host. */
export interface PagedControl extends ControlElement {
  changePage(pageNumber: number): void;
  /** Gets what the user has typed. */
  pageNumberChanged(text: string): void;
  pageSizeChanged(size: number): void;
}

/**
 * The first size is the one that both the pagination and `RowFilter` start with.
 */
export const pageSizes = [10, 25, 50, 100] as const;

/** With more pages than this, the user types the page number. */
const maxToggleCount = 5;

/** Shows which rows of a grid are on the page, and turns the pages. */
export class Pagination extends ControlElement {
  static override styles = [{ base, classic }];

  #page: Page = { number: 1, count: 1, size: pageSizes[0], total: 0 };

  get page(): Page {
    return this.#page;
  }

  /**
   * Assign a new object to change the page: altering a field of the present one wouldn't render.
   */
  set page(page: Page) {
    this.#page = page;
    this.update();
  }

  get grid(): PagedControl | undefined {
    return this.getParentHost() as PagedControl | undefined;
  }

  /**
   * Anything that isn't a positive number counts as one page: `abc`, `0` and `-3` all give 1.
   */
  override numberOfPagesChanged(count: string): void {
    this.page = { ...this.page, count: Math.max(1, Number.parseInt(count, 10) || 1) };
  }

  protected override render(): unknown {
    const { number, count, size, total } = this.page;
    const strings = this.strings("pagination");
    const options = pageSizes.map((value) => ({ value, text: `${value}` }));
    // Page 7 of 64 rows by 10 runs from 61 to 64, as the end is capped at the total. Without rows
    // the cap makes both ends 0, not 1.
    const first = Math.min(total, (number - 1) * size + 1);
    const hasToggle = count <= maxToggleCount && themeFamily(this.dataTheme) === "yelq";
    return html`<div class="kzr-pagination" role="group" aria-label=${strings.pages}>
      <div class="kzr-pager-container">
        ${this.#renderChevron("first", strings.firstPage, 1)}
        ${this.#renderChevron("previous", strings.previousPage, number - 1)}
        ${hasToggle ? this.#renderInput("toggle-control", strings.pageNumber, { value: number, pageCount: count }) : this.#renderPageNumber()}
        ${this.#renderChevron("next", strings.nextPage, number + 1)}
        ${this.#renderChevron("last", strings.lastPage, count)}
      </div>
      ${this.#renderInput("select-box", strings.rowsPerPage, { value: size }, { options })}
      <span class="kzr-results-count" role="status">${fill(strings.results, { first, last: Math.min(total, number * size), total })}</span>
    </div>`;
  }

  /** Setting a control's `value` doesn't show it. */
  protected override updated(): void {
    // Runs after the values were set, and also puts the current number back over one that the user
    // typed in vain.
    for (const input of this.shadowRoot.querySelectorAll<ControlElement>(".kzr-page-input")) {
      if (input instanceof TextBox) void input.dataUpdate();
      else input.update();
    }
  }

  #renderPageNumber(): unknown {
    const { number, count } = this.page;
    const strings = this.strings("pagination");
    return html`<div class="kzr-page-results-search">
      ${this.#renderInput("text-box", strings.pageNumber, { value: number })}${fill(strings.pageCount, { count })}
    </div>`;
  }

  #renderInput(type: string, name: string, properties: Record<string, unknown>, settings = {}): unknown {
    return this.renderControl({
      tag: `qz5mc-pagination-${type}`,
      definition: { type, id: `${this.id}_${type}`, label: { show: false, text: name }, ...settings },
      key: name,
      properties,
      attributes: { class: "kzr-page-input" },
    });
  }

  /** At the first and last page a button stays enabled, so that it keeps the focus. */
  #renderChevron(kind: string, name: string, target: number): unknown {
    const { number, count } = this.page;
    // On page 1, "first" targets the page itself and "previous" targets 0, so neither calls the
    // grid.
    const leadsNowhere = target === number || target < 1 || target > count;
    return html`<button
      type="button"
      class="kzr-page-chevron kzr-page-chevron-${kind} kzr-button-subtle"
      aria-label=${name}
      aria-disabled=${leadsNowhere}
      ?disabled=${this.isDisabled}
      @click=${() => leadsNowhere || this.grid?.changePage(target)}
    ></button>`;
  }
}

/**
 * Replaces `{name}` by its number, zero included; a name without a number stays as it stands.
 */
function fill(text: string, numbers: Record<string, number>): string {
  return text.replace(/\{(\w+)\}/g, (placeholder, name) => String(numbers[name] ?? placeholder));
}
