/*
 * Draws the selection of a multi-select as removable chips, or as one line of text with a count of
 * what didn't fit. The owner keeps the selection: updateChipRow copies its values and labels,
 * finds out how many chips to show, and render draws from the copies. Clicks and keys don't touch
 * the copies but call the owner's removeChipValue or clearAll, and the row follows at the next
 * updateChipRow. Measuring relies on update() having drawn by the time it returns.
 */
import { html, nothing, type TemplateResult } from "lit-html";
import { classNames } from "#base/class-names";
import { isSecondClick } from "#base/clicks";
import { inlineKey } from "#base/keys";
import { stripAllTags } from "#base/sanitize";
import { ControlElement, type ControlStyles } from "../core/index.ts";
import { CLEAR_ALL_VALUE, SELECT_ALL_VALUE } from "./check-rows.ts";
import chip from "./chip.css?inline";
import base from "./chip-menu.css?inline";
import yelq from "./chip-menu.yelq.css?inline";
import { fitTextToWidth, getFont, overflowSuffix } from "./fit-text.ts";

/** What the chip menu needs of the multi-select that holds it. */
interface ChipOwner extends ControlElement {
  selectedValues: unknown[];
  isAllSelected: boolean;
  findOptionLabel(value: unknown): string;
  removeChipValue(value: unknown): void;
  /**
   * Receives the clear-all marker from the button, and the select-all marker when the single "all"
   * chip is removed.
   */
  clearAll(value: string): void;
}

/** What a chip outside the menu may add. */
interface ChipExtras {
  class?: string;
  /** Before the label. */
  icon?: unknown;
  /** Before the remove button. */
  action?: unknown;
  removeTabIndex?: number;
}

/** For every control that draws chips. */
export const chipStyles: ControlStyles = { base: chip };

/** Pixels of height at which the chips of a dictionary are cut off: two lines. */
const dictionaryRowHeight = 55;
/** More chips than this are drawn, by as many, when the user scrolls to them. Those of a dictionary are only counted. */
const chipBatch = 200;

/** The selection of a multi-select, as removable chips or as one line. */
export class ChipMenu extends ControlElement {
  static override styles = [chipStyles, { base, yelq }];

  static createChip(
    label: string,
    ariaLabel: string,
    value: unknown,
    display: "flex" | "none",
    tabIndex: number,
    disabled = false,
    extras: ChipExtras = {},
  ): TemplateResult {
    // The chip has no handlers of its own; whoever draws it has to listen on a container. The
    // remove button is out of the tab order unless the extras give it a tabindex.
    return html`<div
      class=${classNames("kzr-chip", extras.class)}
      role="group"
      aria-label=${stripAllTags(label)}
      data-value=${String(value)}
      .style="display: ${display}"
      tabindex=${tabIndex}
    >${extras.icon}<span class="kzr-chip-label">${stripAllTags(label)}</span>${extras.action}<button
        type="button"
        class="kzr-chip-remove kzr-button-subtle"
        tabindex=${extras.removeTabIndex ?? -1}
        aria-label=${ariaLabel}
        ?disabled=${disabled}
      ></button></div>`;
  }

  /**
   * Runs parallel to #labels and to the drawn chips: one index means the same value in all three,
   * so they have to be replaced together.
   */
  #values: unknown[] = [];
  #labels: string[] = [];
  #shownChips = 0;
  #chipLimit = chipBatch;
  #concise = { visibleText: "", overflowCount: 0 };
  #isExpanded = false;

  get multiSelect(): ChipOwner | undefined {
    return this.getParentHost() as ChipOwner | undefined;
  }

  /** In spite of the attribute's name, "true" turns the concise view on. */
  get showConciseChipMenu(): boolean {
    return this.dataset.hideConciseChipMenu === "true";
  }

  get isDictionary(): boolean {
    return this.dataset.isDictionary === "true";
  }

  get isFileExtensionPicker(): boolean {
    return this.dataset.isFileExtensionPicker === "true";
  }

  get facetLabel(): string {
    return this.dataset.facetLabel ?? "";
  }

  get #hasConciseView(): boolean {
    return this.showConciseChipMenu && !this.isDictionary;
  }

  get #drawnCount(): number {
    // With 450 values this gives 200 at first, 400 after one extension and 450 after the next. The
    // limit only grows.
    return Math.min(this.#values.length, this.#chipLimit);
  }

  get #chips(): HTMLElement[] {
    // Hidden chips are cut off, so the focus can't land on one. The "+n" badge has another class
    // and isn't among them.
    return [...this.shadowRoot.querySelectorAll<HTMLElement>(".kzr-chip")].slice(0, this.#shownChips);
  }

  /** Takes over the owner's selection. */
  updateChipRow(): void {
    const owner = this.multiSelect;
    if (!owner) return;
    if (owner.isAllSelected) {
      this.selectAllChips();
    } else {
      this.#values = [...owner.selectedValues];
      this.#labels = this.#values.map((value) => owner.findOptionLabel(value));
    }
    // The overflow step comes first because it redraws the facet label with the new count, and the
    // concise step then measures the width of that label.
    this.applyChipOverflow();
    this.setConciseChipDisplay(this.#labels);
  }

  selectAllChips(): void {
    this.#values = [SELECT_ALL_VALUE];
    this.#labels = [this.strings("multi-select").allSelected];
  }

  applyChipOverflow(): void {
    const count = this.#drawnCount;
    const show = (chips: number) => {
      this.#shownChips = chips;
      this.update();
      return !this.isDictionary || (this.find(".kzr-chip-row")?.offsetHeight ?? 0) <= dictionaryRowHeight;
    };
    // A dictionary grows chip by chip, drawing and measuring each time. If 10 values are selected
    // and the fourth chip makes the row too high, fitting stays 3 and the last show(3) takes the
    // fourth back, leaving "+7". Other menus skip the loop and draw once.
    let fitting = this.isDictionary ? 0 : count;
    while (fitting < count && show(fitting + 1)) fitting++;
    show(fitting);
  }

  setConciseChipDisplay(labels: readonly string[]): void {
    const [container, facet, label] = ["container", "facet-label", "label"].map((name) =>
      this.find(`.kzr-chip-concise-${name}`),
    );
    if (!this.#hasConciseView || !container || !facet || !label) return;
    // The labels get the container's width less what the facet label takes up.
    this.#concise = fitTextToWidth(labels, container.clientWidth - facet.offsetWidth, getFont(label));
    this.update();
  }

  protected override render(): unknown {
    // Taken from the owner, because #values holds a single marker when all options are selected.
    const count = this.multiSelect?.selectedValues.length ?? 0;
    const showsChips = this.#isExpanded || !this.#hasConciseView;
    const classes = (name: string, isShown: boolean) =>
      classNames(name, count > 0 && "has-selection", !isShown && "kzr-chip-element-hidden");
    const { visibleText, overflowCount } = this.#concise;
    const { expand } = this.strings("allControls");
    return html`<div @click=${this.chipClicked} @keydown=${this.chipKeyDown}>
      <div class=${classes("kzr-chip-concise", !showsChips)}>
        <div class="kzr-chip-concise-container">
          <label class="kzr-chip-concise-facet-label">${this.facetLabel}${count > 0 ? ` (${count}): ` : " "}</label>
          <label class="kzr-chip-concise-label">${visibleText}</label>
          <label class="kzr-chip-concise-overflow-count-label" ?hidden=${overflowCount === 0}>${overflowSuffix(overflowCount)}</label>
        </div>
        <button type="button" class="kzr-expand-chip-row" aria-expanded="false" aria-label=${expand}></button>
      </div>
      <div class=${classes("kzr-chip-area", showsChips)}>
        ${this.isDictionary ? nothing : this.getChipAreaHeader()}
        <div class="kzr-chip-row-container">
          <div class="kzr-chip-row" @scroll=${this.#followScrolling}>${this.buildChipRow()}</div>
          <button
            type="button"
            class="kzr-button kzr-button-secondary kzr-chip-clear-all"
            data-value=${CLEAR_ALL_VALUE}
            ?hidden=${count === 0}
          >${this.strings("multi-select").clearAll}</button>
        </div>
      </div>
      <hr ?hidden=${!this.isFileExtensionPicker} />
    </div>`;
  }

  protected getChipAreaHeader(): TemplateResult {
    const { collapse } = this.strings("allControls");
    return html`<div class="kzr-chip-area-header" ?hidden=${!this.showConciseChipMenu}>
      <label class="kzr-area-header-label">${this.facetLabel}</label>
      <button type="button" class="kzr-expand-chip-row kzr-button-subtle" aria-expanded="true" aria-label=${collapse}></button>
    </div>`;
  }

  protected buildChipRow(): unknown {
    const { selectAll, clearAll, removeChip } = this.strings("multi-select");
    if (this.#values.length === 0) return nothing;
    if (this.#values[0] === SELECT_ALL_VALUE)
      return ChipMenu.createChip(selectAll, clearAll, SELECT_ALL_VALUE, "flex", 0);
    const chips = this.#labels.slice(0, this.#drawnCount).map((label, index) => {
      const display = index < this.#shownChips ? "flex" : "none";
      // The replacement is a function so that a label with characters such as "$&" is inserted as
      // it is, not read as a replacement pattern.
      const name = removeChip.replace("{value}", () => label);
      // Only the first chip is a tab stop; the others are reached with the arrow keys.
      return ChipMenu.createChip(label, name, this.#values[index], display, index === 0 ? 0 : -1);
    });
    // With 450 values and 200 chips shown the badge reads "+250".
    const rest = this.#values.length - this.#shownChips;
    return html`${chips}<span class="kzr-chip-overflow" tabindex="-1" aria-hidden=${rest === 0} .style="display: ${rest > 0 ? "flex" : "none"}">+${rest}</span>`;
  }

  #followScrolling({ target }: Event): void {
    const { scrollTop, clientHeight, scrollHeight } = target as HTMLElement;
    // True once no more than one view height is left below. With a height of 100 and a content of
    // 1000, that is from scrollTop 800 on.
    const isNearEnd = scrollTop + 2 * clientHeight >= scrollHeight;
    if (this.isDictionary || !isNearEnd || this.#shownChips === this.#values.length) return;
    this.#chipLimit += chipBatch;
    this.applyChipOverflow();
  }

  protected chipKeyDown(event: KeyboardEvent): void {
    const target = event.target as HTMLElement;
    const key = inlineKey(event);
    const chips = this.#chips;
    // It is -1 when the key comes from a button inside a chip, so Delete and the arrows act only
    // on a focused chip.
    const index = chips.indexOf(target);
    if (index >= 0 && (key === "Backspace" || key === "Delete")) {
      this.#remove(index);
    } else if (index >= 0 && (key === "ArrowLeft" || key === "ArrowRight")) {
      chips[index + (key === "ArrowLeft" ? -1 : 1)]?.focus();
    } else if (key === "Tab" && event.shiftKey && target.matches(".kzr-chip-clear-all")) {
      // Going backwards, the browser would skip the badge and the later chips, as they have
      // tabindex -1, so the focus is moved by hand.
      (this.find(".kzr-chip-overflow[aria-hidden=false]") ?? chips.at(-1))?.focus();
    } else {
      return;
    }
    event.preventDefault();
  }

  protected chipClicked(event: MouseEvent): void {
    // The next chip has come to the place of the removed one.
    if (isSecondClick(event)) return;
    const target = event.target as HTMLElement;
    if (target.closest(".kzr-chip-concise, .kzr-chip-area-header")) {
      // Read before the redraw, which hides the button that was pressed; the focus then goes to
      // the toggle of the view that now shows.
      const hadFocus = this.matches(":focus-within");
      this.#isExpanded = !this.#isExpanded;
      this.updateChipRow();
      if (hadFocus) this.find(`.kzr-expand-chip-row[aria-expanded=${this.#isExpanded}]`)?.focus();
    } else if (target.matches(".kzr-chip-clear-all")) {
      // The focus leaves first, since the button is hidden once nothing is selected.
      this.multiSelect?.focus();
      this.multiSelect?.clearAll(CLEAR_ALL_VALUE);
    } else {
      // A click anywhere on a chip removes it, not only one on its button.
      const index = this.#chips.findIndex((element) => element.contains(target));
      if (index >= 0) this.#remove(index);
    }
  }

  /** The focus goes on to a neighbor, or back to the owner's input. */
  #remove(index: number): void {
    const owner = this.multiSelect;
    const hadFocus = this.matches(":focus-within");
    // Taken from #values, because the data-value attribute holds text and would turn 7 into "7".
    const value = this.#values[index];
    if (hadFocus) owner?.focus();
    if (value === SELECT_ALL_VALUE) owner?.clearAll(value);
    else owner?.removeChipValue(value);
    // The next chip now has the removed one's index. After removing the last of three, index 2 is
    // empty and the focus goes to index 1; with no chips left it stays with the owner.
    if (hadFocus) (this.#chips[index] ?? this.#chips.at(-1))?.focus();
  }
}
