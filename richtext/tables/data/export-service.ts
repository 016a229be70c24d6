import { saveFile } from "#base/file";
import { addStyle, makePortable } from "#richtext/core";
import { parseDocument, textsByColumn } from "#richtext/html";
import {
  cellsOf,
  cellText,
  createTable,
  isHeaderRow,
  rowsOf,
  type TableTexts,
  writeRows,
} from "../structure.ts";
import { makeEditable } from "../table-builder.ts";
import { parseCSVRow, readCsv, writeCsv } from "./csv.ts";
import { textsOfRecords, textsOfRows } from "./sources.ts";

export interface TableExportOptions {
  delimiter?: string;
  /** Of exports. True by default. */
  includeHeaders?: boolean;
  /** Of CSV imports. True by default. */
  hasHeaders?: boolean;
}

export const fileFormats = [
  { value: "csv", label: "CSV", mimeType: "text/csv", extension: ".csv" },
  { value: "json", label: "JSON", mimeType: "application/json", extension: ".json" },
  { value: "html", label: "HTML", mimeType: "text/html", extension: ".html" },
  { value: "excel", label: "Excel", mimeType: "application/vnd.ms-excel", extension: ".xls" },
];

const gridLine = "1px solid #ddd";

/** Converts between tables and the texts of files. Imported values are set as text, never as markup. */
export class TableExportService {
  readonly parseCSVRow = parseCSVRow;

  exportToCSV(table: HTMLElement, { delimiter, includeHeaders = true }: TableExportOptions = {}): string {
    const rows = textsOf(table).filter(({ isHeader }) => includeHeaders || !isHeader);
    return writeCsv(
      rows.map(({ texts }) => texts),
      delimiter,
    );
  }

  exportToJSON(table: HTMLElement, { includeHeaders = true }: TableExportOptions = {}): string {
    const rows = textsOf(table);
    const names = (includeHeaders && rows.find(({ isHeader }) => isHeader)?.texts) || [];
    // A repeated name would overwrite the earlier column.
    const keys = names.map((name, index) => (names.indexOf(name) === index ? name : ""));
    const records = rows
      .filter(({ isHeader }) => !isHeader)
      .map(({ texts }) =>
        Object.fromEntries(texts.map((text, index) => [keys[index] || `column_${index + 1}`, text])),
      );
    return JSON.stringify(records, null, 2);
  }

  /** A fragment that needs no style sheet. */
  exportToHTML(table: HTMLElement): string {
    return portableCopy(table, {
      table: `display: table; border-collapse: collapse; width: 100%; border: ${gridLine}`,
      tr: "display: table-row",
      "td, th": `display: table-cell; border: ${gridLine}; padding: 8px; text-align: left`,
      th: "background-color: #f2f2f2; font-weight: bold",
    });
  }

  /** An HTML document for spreadsheet programs, which find columns only in a real `table`. */
  exportToExcel(table: HTMLElement): string {
    return `
      <html xmlns:o="urn:schemas-microsoft-com:office:office" xmlns:x="urn:schemas-microsoft-com:office:excel" xmlns="http://www.w3.org/TR/REC-html40">
        <head>
          <meta charset="UTF-8">
          <style>
            table { border-collapse: collapse; width: 100%; }
            td, th { border: 1px solid #000; padding: 8px; text-align: left; }
            th { background-color: #f2f2f2; font-weight: bold; }
            .number { mso-number-format: "0.00"; }
            .date { mso-number-format: "dd/mm/yyyy"; }
          </style>
        </head>
        <body>${portableCopy(table)}</body>
      </html>
    `;
  }

  /** Throws for a broken file. */
  importFromCSV(text: string, { delimiter, hasHeaders = true }: TableExportOptions = {}): HTMLElement {
    return buildTable(textsOfRows(readCsv(text, delimiter), hasHeaders));
  }

  /** Throws unless the text is a list of records. Nested values are shown as JSON. */
  importFromJSON(text: string): HTMLElement {
    try {
      const textOf = (value: unknown) => (typeof value === "string" ? value : JSON.stringify(value));
      const texts = textsOfRecords(JSON.parse(text), textOf);
      if (!texts) throw new Error("Invalid JSON data format");
      return buildTable(texts);
    } catch (cause) {
      console.error("Error parsing JSON:", cause);
      throw new Error("Invalid JSON format", { cause });
    }
  }

  downloadFile(content: string, fileName: string, mimeType: string): void {
    saveFile(fileName, content, mimeType);
  }

  getMimeType(format: string): string {
    return fileFormats.find(({ value }) => value === format)?.mimeType ?? "text/plain";
  }

  getFileExtension(format: string): string {
    return fileFormats.find(({ value }) => value === format)?.extension ?? ".txt";
  }
}

/** The texts of each row, one for each column. */
function textsOf(table: HTMLElement): { isHeader: boolean; texts: string[] }[] {
  const rows = rowsOf(table);
  const texts = textsByColumn(rows.map(cellsOf), cellText);
  return rows.map((row, index) => ({ isHeader: isHeaderRow(row), texts: texts[index] ?? [] }));
}

function buildTable(texts: TableTexts): HTMLElement {
  const table = createTable();
  writeRows(table, texts);
  table.querySelectorAll<HTMLElement>(".table-cell").forEach(makeEditable);
  return table;
}

/** A copy that other programs know as a table, without the resize handle and the other marks of editing. */
function portableCopy(table: HTMLElement, styles: Record<string, string> = {}): string {
  const content = parseDocument(table.outerHTML);
  // The footnotes stay behind, and "$950[1]" would be no amount.
  for (const reference of content.querySelectorAll(".footnote-ref")) reference.remove();
  makePortable(content);
  for (const [selector, style] of Object.entries(styles))
    for (const element of content.querySelectorAll(selector)) addStyle(element, style);
  return content.firstElementChild?.outerHTML ?? "";
}
