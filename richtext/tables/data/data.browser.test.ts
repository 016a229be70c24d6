/*
 * Runs the export, import and sort commands through their dialogs and compares the file texts or
 * tables that result. Tables are written as sketches, where "#" marks the header row, " / " parts
 * rows and "|" parts cells. Exports are caught at `downloadFile`, so no file is saved. Imports
 * read their file asynchronously, so the tests have to poll for the new table or the message.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import type { HtmlEditor } from "#richtext/core";
import { pressKeys, reopen, setCaretAfter } from "#richtext/testing";
import { createTableEditor, findCell, lastTable, sketchOf, submit } from "../testing/tables.ts";
import { TableExportService } from "./export-service.ts";

/**
 * The spy sits on the prototype because the commands use a service instance of their own. A test
 * may export several times before the spy is restored, so `lastCall` takes the latest.
 */
function exportAs(editor: HtmlEditor, format: string) {
  const download = vi.spyOn(TableExportService.prototype, "downloadFile").mockReturnValue();
  onTestFinished(() => download.mockRestore());
  editor.triggerEvent("export-table");
  submit(editor, { Format: format }, "Export");
  const [text = "", name, type] = download.mock.lastCall ?? [];
  return { text, name, type };
}

/**
 * The file is named "data.txt" for both formats, so that only the chosen format can decide how it
 * is read.
 */
function startImport(editor: HtmlEditor, format: string, content: BlobPart): void {
  editor.triggerEvent("import-table");
  submit(editor, { Format: format, File: new File([content], "data.txt") }, "Import");
}

/**
 * Waits for a table other than the previous last one, so it suits only imports that succeed.
 */
async function importText(editor: HtmlEditor, format: string, content: BlobPart): Promise<HTMLElement> {
  const previous = lastTable(editor);
  startImport(editor, format, content);
  await expect.poll(() => lastTable(editor) === previous).toBe(false);
  return lastTable(editor);
}

test("CSV with quotes, commas, line breaks and markup comes back equal, also after reopening", async () => {
  const editor = createTableEditor('#a,b|say "hi" / one<br>two<br>|&lt;img src=x onerror=alert(1)&gt;');
  const { text, name } = exportAs(editor, "csv");
  expect([name, text]).toEqual([
    "table.csv",
    '\ufeff"a,b","say ""hi"""\n"one\ntwo",<img src=x onerror=alert(1)>',
  ]);

  // The added row has outer spaces and line breaks at both ends of a cell, which trimming would
  // lose.
  const csv = `${text}\n  padded ,"\n\nend\n"`;
  await importText(editor, "csv", csv);
  expect(new Set(await reopen(editor)).size).toBe(1);
  setCaretAfter(editor, "end");
  // There are two tables now. "end" stands only in the imported one, so the caret there picks it
  // for the export.
  expect(exportAs(editor, "csv").text).toBe(csv);
  expect(editor.getContainer().querySelector("img")).toBeNull();

  // Needs the line that the import puts after the table, without which the caret would have
  // nowhere to go.
  await pressKeys("{ArrowDown}{ArrowDown}after");
  expect(editor.getContainer().lastChild?.textContent).toBe("after");
});

test("a CSV that a German spreadsheet program has saved keeps its letters and amounts", async () => {
  // Each character becomes one byte, so "ü" is a lone fc, which isn't valid UTF-8. The comma in
  // the amount must not pass for the delimiter.
  const bytes = Uint8Array.from("Name;Betrag\nM\xfcller;1.234,50", (letter) => letter.charCodeAt(0));
  const editor = createTableEditor("a");
  expect(sketchOf(await importText(editor, "csv", bytes))).toBe("#Name|Betrag / Müller|1.234,50");
});

test("JSON keeps 0 and false, and names columns that have no header of their own", async () => {
  // The second name is empty and the third repeats the first, so both columns are named by their
  // position.
  const editor = createTableEditor("#__proto__||__proto__ / a|b|c");
  expect(exportAs(editor, "json").text).toBe(
    '[\n  {\n    "__proto__": "a",\n    "column_2": "b",\n    "column_3": "c"\n  }\n]',
  );
  // Objects list integer keys first, hence "2" before "toString". The second record has no
  // "toString" of its own and must not show the inherited one. Its "c" is dropped because the
  // first record lacks it, and null becomes an empty row.
  const json = '[{"toString": 0, "2": false}, {"2": [1], "c": 1}, null]';
  expect(sketchOf(await importText(editor, "json", json))).toBe("#2|toString / false|0 / [1]| / |");
});

test.each([
  ["csv", 'a,"b\nc'],
  ["csv", "PK\0\0"],
  ["json", "[{"],
  ["json", "[]"],
])("the broken %s file %j gives a message and changes nothing", async (format, text) => {
  const editor = createTableEditor("a");
  const before = editor.getHtml();
  const notify = vi.spyOn(editor, "showErrorNotification");
  startImport(editor, format, text);
  // The message comes after the file has been read, so comparing the HTML earlier would prove
  // nothing.
  await expect.poll(() => notify).toHaveBeenCalledOnce();
  expect(editor.getHtml()).toBe(before);
});

test("a merged cell leaves the columns after it their values", () => {
  const editor = createTableEditor("#H|I|J / a|b");
  findCell(editor, "a").dataset.colspan = "2";
  expect(JSON.parse(exportAs(editor, "json").text)).toEqual([{ H: "a", I: "", J: "b" }]);
  expect(exportAs(editor, "html").text).toMatch(/^<table.*<td [^>]*colspan="2"[^>]*>a<\/td><td[^>]*>b<\/td>/);
});

test("the spreadsheet file has a real table with spans, whose texts aren't read as numbers, and no marks of editing", () => {
  const editor = createTableEditor('#H|I|J / <b>007</b>|1.5<sup class="footnote-ref">[1]</sup>');
  findCell(editor, "007").dataset.colspan = "2";
  // Selects the cell, so that the last expectation has marks of editing to look for.
  findCell(editor, "007").click();
  const { text, name, type } = exportAs(editor, "excel");
  expect([name, type]).toEqual(["table.xls", "application/vnd.ms-excel"]);
  const [cell, amount] = new DOMParser().parseFromString(text, "text/html").querySelectorAll("tbody td");
  expect([cell?.innerHTML, cell?.getAttribute("colspan")]).toEqual(["<b>007</b>", "2"]);
  // "007" would lose its zeros as a number, so its cell is marked. 1.5 is a plain number once its
  // footnote reference is gone.
  expect([cell, amount].map((each) => each?.matches("[sdnum]"))).toEqual([true, false]);
  expect(text + exportAs(editor, "html").text).not.toMatch(/resize-handle|selected/);
});

// "short" has no cell in the sorted column and keeps its place. One "x" makes the whole column
// text, so "10" precedes "9". "1,5" isn't a complete group in English, so it is compared as text
// instead of as 15. An empty cell counts as the lowest number and comes last when descending.
test.each([
  ["asc", "a|9 / short / b|10 / c|9", "a|9 / short / c|9 / b|10"],
  ["desc", "a|9 / short / b|-10 / c|1.5 / d|", "a|9 / short / c|1.5 / b|-10 / d|"],
  ["asc", "a|9 / short / b|10 / c|x / d|9", "b|10 / short / a|9 / d|9 / c|x"],
  ["asc", "a|1,150.50 / short / b|480 / c|9", "c|9 / short / b|480 / a|1,150.50"],
  ["asc", "a|9 / short / b|1,5", "b|1,5 / short / a|9"],
  ["asc", "a|R 1,150.50 / short / b|R 480", "b|R 480 / short / a|R 1,150.50"],
  ["asc", "a|1.2.2027 / short / b|31.12.2026", "b|31.12.2026 / short / a|1.2.2027"],
  [
    "asc",
    "a|5:00 – 6:30 PM / b|12 PM / short / c|11:30 – 1 PM",
    "c|11:30 – 1 PM / b|12 PM / short / a|5:00 – 6:30 PM",
  ],
  ["asc", "a|١٬١٥٠٫٥ / short / b|٤٨٠", "b|٤٨٠ / short / a|١٬١٥٠٫٥"],
])(
  "sorting %s compares numbers, dates, times or texts, and equal ones keep their order",
  (direction, rows, sorted) => {
    const editor = createTableEditor(`#H|I / ${rows}`);
    editor.triggerEvent("sort-table");
    // Columns are chosen by index from 0, so "1" is I.
    submit(editor, { Column: "1", Direction: direction }, "Sort");
    expect(sketchOf(lastTable(editor))).toBe(`#H|I / ${sorted}`);
  },
);
