import type { ClipboardEvent } from "react";
import { copiedNumber, copyTable } from "#base/copied-table";
import { formatDateTimes, formatDay, localTime, readTypedDate } from "#base/date";

/**
 * Spreadsheets take "1 Nov 2026, 9:41 am" for a text, but without the comma before the time for a date. In most other
 * languages they know no names of months beside a time, but read "2026-11-01 09:41".
 */
function toReadableDate(text: string): string {
  // To read and write thousands of dates takes seconds.
  if (!/\d{4}/.test(text)) return text;
  const withTime = /^\d+:|\d{4}.*\d[:.]\d\d/.test(text);
  const date = readTypedDate(text, withTime);
  if (!date || (withTime ? formatDateTimes(date, false) : formatDay(date)) !== text) return text;
  if (!navigator.language.startsWith("en")) return withTime ? localTime(date).replace("T", " ") : date;
  return withTime ? text.replace(/, (?=[^,]*$)/, " ") : text;
}

/** The button that expands a row comes before its name. */
const cellsOf = (row: Element) => [...row.querySelectorAll(":is(th, td):not(:has(~ .name))")];

/** How many cells of the first row come before the marked ones. */
function cellsBefore({ startContainer: start }: Range): number {
  const cell = (start instanceof Element ? start : start.parentElement)?.closest("th, td");
  return cell?.parentElement ? Math.max(0, cellsOf(cell.parentElement).indexOf(cell)) : 0;
}

/** Copies marked rows as lines of cells. Browsers would also begin a line for each head, and for each line in a cell. */
export function copyMarkedRows(event: ClipboardEvent): void {
  const selection = window.getSelection();
  if (selection?.rangeCount !== 1) return;
  const range = selection.getRangeAt(0);
  const marked = range.cloneContents();
  const rows = [...marked.querySelectorAll("tr")]
    .map((row, index) => [
      // Each value stays in its column.
      ...Array<string>(index === 0 ? cellsBefore(range) : 0).fill(""),
      ...cellsOf(row).map((cell) => {
        const text = cell.textContent.trim().replace(/\s*\n\s*/g, ", ");
        return cell.matches("td.numeric") ? copiedNumber(text) : toReadableDate(text);
      }),
    ])
    .filter((texts) => texts.some(Boolean));
  if (rows.length < 2 || marked.querySelector("tr.details")) return;
  copyTable(event.nativeEvent, rows);
  event.preventDefault();
}
