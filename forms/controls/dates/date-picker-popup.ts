/*
 * Draws the calendar of a date control and handles its keys, while the picked day and the time
 * stay in the date control and are read from there at each draw. A click on a cell goes up to
 * `dateChangedStart`, which answers through `yearChanged`, `monthChanged` or `dayChanged`, so that
 * a year leads to its months and a month to its days. These end in `#show`, which sets the page
 * and the active day, draws, and then moves the focus. The buttons above the grid change the page
 * alone, so the focus stays on them.
 */
import { html, nothing, type TemplateResult } from "lit-html";
import { classNames } from "#base/class-names";
import { arrowSteps, inlineKey } from "#base/keys";
import type { ControlDefinition, Option } from "#forms/protocol";
import { ControlElement } from "../core/index.ts";
import {
  type CalendarCell,
  type CalendarPage,
  containsDay,
  findDays,
  getRows,
  getTitle,
  pageOf,
  turnPage,
} from "./calendar.ts";
import type { DateControl } from "./date-control.ts";
import base from "./date-picker-popup.css?inline";
import { type DayPeriod, localDay } from "./date-values.ts";

const nextView = { day: "month", month: "year", year: "day" } as const;

/** The calendar of a date control, which holds the picked day and time. It exists only while it is open. */
export class DatePickerPopupControl extends ControlElement {
  static override styles = [{ base }];

  /**
   * Serves the first draw, until the date control calls `showDay` while it opens the calendar.
   */
  #page = pageOf(localDay(new Date()));
  /** The cell that holds this day is the one that the Tab key reaches. */
  #activeDay = "";
  /**
   * Empty until a day is picked during this opening; `#renderCell` gives the cell of that day a
   * class of its own.
   */
  #newlySelectedDay = "";
  #ampmConfig: ControlDefinition | undefined;

  /**
   * Looked up at each use. `currentDateAttr` and `time` are read through it, and no copy of them
   * is kept here.
   */
  get dateControl(): DateControl {
    return this.getParentHost() as DateControl;
  }

  get locale(): string {
    return this.dateLocalizationHelper.locale;
  }

  /** Shows the page of a day, and puts the focus on its cell. */
  showDay(day: string): void {
    this.#show(pageOf(day), day);
  }

  /**
   * Reached for a date-time alone, since a calendar of plain days closes on the pick. The day is
   * noted before `showDay` draws, or its cell would miss the class. A picked day of a neighbouring
   * month turns the page to that month.
   */
  dayChanged(day: string): void {
    this.#newlySelectedDay = day;
    this.showDay(day);
  }

  monthChanged(firstDay: string): void {
    this.showDay(firstDay);
  }

  /**
   * Goes down one level, not straight to the days: 2031 opens the months of 2031, with the focus
   * on the one that holds `firstDay`.
   */
  yearChanged(firstDay: string): void {
    this.#show(pageOf(firstDay, "month"), firstDay);
  }

  /**
   * `#activeDay` stays as it is; if the new page lacks it, `#renderRows` lets Tab reach another
   * cell.
   */
  back(): void {
    this.#page = turnPage(this.#page, -1);
    this.update();
  }

  forward(): void {
    this.#page = turnPage(this.#page, 1);
    this.update();
  }

  /** Switches from days to months to years, and back to days. */
  monthYear(): void {
    this.#page = { ...this.#page, view: nextView[this.#page.view] };
    this.update();
  }

  protected override render(): unknown {
    const { dateControl, locale } = this;
    const strings = this.strings("date-picker-popup");
    const { view } = this.#page;
    const title = getTitle(this.#page, locale);
    // An arrow button turns one page, which is a month, a year or a decade depending on the view,
    // so its name has to change with the view.
    const [previous, next] = {
      day: [strings.previousMonth, strings.nextMonth],
      month: [strings.previousYear, strings.nextYear],
      year: [strings.previousDecade, strings.nextDecade],
    }[view];
    // The `tabindex` of the outer element lets `#show` put the focus there while the cells change.
    // One click listener on the grid serves the cells of all views: `dateChangedStart` finds the
    // pressed one in the event's path and ignores a click between them.
    return html`<div class="kzr-calendar" tabindex="-1">
      <div class="kzr-calendar-navigation">
        <button type="button" class="kzr-calendar-back" aria-label=${previous} @click=${this.back}></button>
        <button type="button" class="kzr-calendar-month-year" aria-live="polite" @click=${this.monthYear}>${title}</button>
        <button type="button" class="kzr-calendar-forward" aria-label=${next} @click=${this.forward}></button>
      </div>
      <div
        class="kzr-calendar-rows"
        role="grid"
        aria-label=${title}
        @click=${(event: Event) => dateControl.dateChangedStart(event)}
        @keydown=${this.keyDown}
      >${view === "day" ? this.#renderDayNames() : nothing}${this.#renderRows()}</div>
      ${dateControl.withTime ? this.#renderTime() : nothing}
    </div>`;
  }

  protected keyDown(event: KeyboardEvent): void {
    // Without time fields nothing follows the cells; Escape closes the calendar.
    if (event.key === "Tab" && !event.shiftKey && !this.dateControl.withTime) event.preventDefault();
    // `inlineKey` takes the writing direction into account: in a right-to-left form the left key
    // goes to the next day. Keys without a step, such as Enter, keep their default, which presses
    // the focused cell.
    const step = arrowSteps[inlineKey(event)];
    if (!step) return;
    event.preventDefault();
    const rows = getRows(this.#page, this.locale);
    const isFocused = ({ date }: CalendarCell) => date === (event.target as HTMLElement).dataset.date;
    const row = rows.findIndex((cells) => cells.some(isFocused));
    const column = rows[row]?.findIndex(isFocused) ?? 0;
    // A step over the edge of the page finds no cell and does nothing: up from the first row
    // neither wraps nor turns the page. A cell of a neighbouring month that the page shows can be
    // reached, and the page stays.
    const cell = rows[row + step.y]?.[column + step.x];
    if (cell) this.#show(this.#page, cell.date);
  }

  /**
   * The page and the active day must be set before `update`, which draws from them. The cell to
   * focus is looked up afterwards, because only then does the new active cell have the `tabindex`
   * 0.
   */
  #show(page: CalendarPage, activeDay: string): void {
    // A focused cell that is about to be removed would take the focus out of the calendar, which closes it.
    this.find(".kzr-calendar")?.focus({ preventScroll: true });
    this.#page = page;
    this.#activeDay = activeDay;
    this.update();
    this.find('[role="gridcell"][tabindex="0"]')?.focus({ preventScroll: true });
  }

  #renderDayNames(): TemplateResult {
    const names = findDays(this.locale).map(
      ({ text, name }) => html`<span role="columnheader" aria-label=${name}>${text}</span>`,
    );
    return html`<div class="kzr-calendar-header" role="row">${names}</div>`;
  }

  #renderRows(): TemplateResult[] {
    const { view } = this.#page;
    const rows = getRows(this.#page, this.locale);
    const cells = rows.flat();
    // Tab must be able to enter the grid on each page. With 2024-05-01 active and the 2030s on
    // show no cell holds the day, so the first one that belongs to the decade, 2030, takes its
    // place. The cells are compared by identity later, which works because `flat` keeps the
    // objects.
    const active =
      cells.find((cell) => containsDay(cell, view, this.#activeDay)) ?? cells.find((cell) => !cell.isOutside);
    return rows.map(
      (row) =>
        html`<div class="kzr-calendar-${view}s" role="row">${row.map((cell) => this.#renderCell(cell, cell === active))}</div>`,
    );
  }

  #renderCell(cell: CalendarCell, isActive: boolean): TemplateResult {
    const { view } = this.#page;
    // The date control has no current day while its value is masked, and then no cell may look
    // selected, as that would give the day away.
    const isSelected = containsDay(cell, view, this.dateControl.currentDateAttr ?? "");
    const isToday = containsDay(cell, view, localDay(new Date()));
    const classes = classNames(
      `kzr-${view}`,
      isToday && "kzr-current-day",
      isSelected && "kzr-current-selected-day",
      isSelected && cell.date === this.#newlySelectedDay && "kzr-newly-selected-day",
      !isSelected && cell.isOutside && "kzr-non-current-range",
    );
    return html`<button
      type="button"
      role="gridcell"
      class=${classes}
      data-date=${cell.date}
      tabindex=${isActive ? 0 : -1}
      aria-label=${cell.ariaLabel}
      aria-selected=${isSelected}
      aria-current=${isToday ? "date" : nothing}
    >${cell.text}</button>`;
  }

  #renderTime(): TemplateResult {
    const { dateControl } = this;
    // Both texts are empty until a time is known, and then the placeholders show.
    const { hoursValue, minsValue } = dateControl.time;
    const strings = this.strings("date-picker-popup");
    // Not bound with `live`: an answer of the item manager must leave what is being typed. A field with two digits takes
    // no third one, so a click selects them, as Tab does.
    const field = (name: string, label: string, placeholder: string, text: string, changed: EventListener) =>
      html`<input
        class="kzr-input kzr-time-input-field-${name}"
        id="${dateControl.id}_${name}"
        inputmode="numeric"
        maxlength="2"
        autocomplete="off"
        aria-label=${label}
        title=${label}
        placeholder=${placeholder}
        .value=${text}
        @click=${(event: Event) => (event.target as HTMLInputElement).select()}
        @change=${changed}
      />`;
    return html`<div class="kzr-calendar-time">
      ${field("hours", strings.hours, strings.hoursPlaceholder, hoursValue, (event) => dateControl.hoursChangedComplete(event))}
      <span aria-hidden="true">${this.dateLocalizationHelper.getLocaleObject().localeObject.timeDelimiter}</span>
      ${field("mins", strings.minutes, strings.minutesPlaceholder, minsValue, (event) => dateControl.minutesChangedComplete(event))}
      ${this.getAMPMToggle()}
    </div>`;
  }

  protected getAMPMToggle(): unknown {
    const { dateControl } = this;
    const { isMilitaryTime, amText, pmText } = this.dateLocalizationHelper.getLocaleObject().localeObject;
    // With 24 hours the hours field says it all, and `toInstant` ignores `AMPM`.
    if (isMilitaryTime) return nothing;
    const label = { show: false, text: this.strings("date-picker-popup").setAMPM };
    // Made once and kept, so that the toggle gets the same definition object at each draw.
    this.#ampmConfig ??= { type: "toggle-control", id: `${dateControl.id}_AMPM`, label };
    return this.renderControl({
      definition: this.#ampmConfig,
      properties: {
        options: [
          { value: "AM", text: amText },
          { value: "PM", text: pmText },
        ],
        value: dateControl.time.AMPM,
        // Sends the choice to the date control, which stores it together with the day and the
        // other time fields.
        changeState: ({ value }: Option) => dateControl.setAMPM(value as DayPeriod),
      },
    });
  }

  protected override updated(): void {
    // Passes a draw on to the toggle, just as the date control passes its own on to this calendar.
    for (const toggle of this.getAllControls()) toggle.update();
  }
}
