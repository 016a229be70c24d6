// Turns what files and addresses deliver into the texts of a table.

import { textsByColumn } from "#richtext/html";
import type { TableTexts } from "../structure.ts";

export function textsOfRows(rows: string[][], hasHeaders: boolean): TableTexts {
  return hasHeaders ? { header: rows[0], rows: rows.slice(1) } : { rows };
}

/** The first record's keys are the columns. Nothing for a value that isn't a list of records. */
export function textsOfRecords(data: unknown, textOf: (value: unknown) => string): TableTexts | undefined {
  if (!Array.isArray(data)) return undefined;
  const records = data.map((item) => new Map(typeof item === "object" ? Object.entries(item ?? {}) : []));
  const header = [...(records[0]?.keys() ?? [])];
  if (header.length === 0) return undefined;
  return { header, rows: records.map((record) => header.map((key) => textOf(record.get(key) ?? ""))) };
}

/** Of an element of a foreign page that is or holds a `table`. A single row is both header and body. */
export function textsOfHtmlTable(source: Element): TableTexts {
  const all = [...source.querySelectorAll("tr")];
  const headerRow = source.querySelector<HTMLTableRowElement>("thead tr") ?? all[0];
  const others = all.filter((row) => row !== headerRow);
  const texts = textsByColumn(
    all.map((row) => [...row.cells]),
    ({ textContent }) => textContent.replace(/[ \t\n\f\r]+/g, " ").trim(),
  );
  const textsOf = (row: HTMLTableRowElement) => texts[all.indexOf(row)] ?? [];
  return {
    header: headerRow?.cells.length ? textsOf(headerRow) : undefined,
    rows: (others.length > 0 ? others : all).map(textsOf).filter((texts) => texts.length > 0),
  };
}
