/** Texts that spreadsheets would change: they read "007" as 7, "3-4" as a date and "=A1" as a formula, and round long numbers. */
const changedBySpreadsheets = /^[=+@]|^0\d|^\d+[-/][\d/-]+$|\d{16}/;

/** A spreadsheet may read these as the dates that they are, and sort them. */
const wholeDate = /^(?:\d{4}-\d\d-\d\d|\d\d?([./-])\d\d?\1\d{4})\b/;

/** Some spreadsheets take a number with blanks between its digits for text, and leave it out of sums. */
export const copiedNumber = (text: string): string => text.replace(/(?<=\d)[\u00a0\u202f](?=\d)/g, "");

/** Copies rows of cells for spreadsheets and letters. */
export function copyTable({ clipboardData }: ClipboardEvent, rows: readonly (readonly string[])[]): void {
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
  clipboardData?.setData("text/plain", rows.map((texts) => texts.join("\t")).join("\n"));
  clipboardData?.setData("text/html", table.outerHTML);
}
