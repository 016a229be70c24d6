import type { ClipboardEvent } from "react";
import { formatDateTimes, readTypedDate } from "#base/date";

/** Texts that spreadsheets would change: they read "007" as 7, "3-4" as a date and "=A1" as a formula, and round long numbers. */
const changedBySpreadsheets = /^[=+@]|^0\d|^\d+[-/][\d/-]+$|\d{16}/;

/** A spreadsheet may read these as the dates that they are, and sort them. */
const wholeDate = /^(?:\d{4}-\d\d-\d\d|\d\d?([./-])\d\d?\1\d{4})\b/;

/** Spreadsheets take "1 Nov 2026, 9:41 am" for a text, but without the comma before the time for a date. */
const withoutTimeComma = (text: string): string =>
  // To read and write thousands of dates takes seconds.
  /, \d/.test(text) && formatDateTimes(readTypedDate(text, true), false) === text
    ? text.replace(/, (?=[^,]*$)/, " ")
    : text;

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
        // Some spreadsheets take a number with such blanks for text, and leave it out of sums.
        return cell.matches("td.numeric")
          ? text.replace(/(?<=\d)[\u00a0\u202f](?=\d)/g, "")
          : withoutTimeComma(text);
      }),
    ])
    .filter((texts) => texts.some(Boolean));
  if (rows.length < 2 || marked.querySelector("tr.details")) return;
  const table = document.createElement("table");
  for (const texts of rows) {
    const row = table.insertRow();
    for (const text of texts) {
      const cell = row.insertCell();
      cell.textContent = text;
      if (!changedBySpreadsheets.test(text) || wholeDate.test(text)) continue;
      // Excel and LibreOffice each have a way of their own to mark a text.
      cell.setAttribute("style", 'mso-number-format: "\\@"');
      cell.setAttribute("sdnum", "1033;0;@");
    }
  }
  event.clipboardData.setData("text/plain", rows.map((texts) => texts.join("\t")).join("\n"));
  event.clipboardData.setData("text/html", table.outerHTML);
  event.preventDefault();
}
