/** Confirms rows of an invoice as a user would, and compares a completion with the truth. */
import { TableCell } from "../cells/cell.ts";
import { TableLine } from "../cells/line.ts";
import { ColumnDescription } from "../columns/column-description.ts";
import { TableAutoCompletionJS } from "../completion.ts";
import { toRectangle } from "../page/fulltext.ts";
import { Rectangle } from "../page/rectangle.ts";
import type { TableParams } from "../params.ts";
import type { Invoice } from "./invoices.ts";

/** The true rows as lines, with the captured columns only. */
export function trueLines({ rows, types }: Invoice): TableLine[] {
  return rows.map(({ page, cells }) => {
    const captured = Object.entries(cells).filter(([name]) => name in types);
    const toCell = ([name, words]: (typeof captured)[number]) =>
      new TableCell(
        new ColumnDescription(name, types[name]),
        Rectangle.UnionAll(words.map(toRectangle)),
        words.map(({ text }) => text).join(" "),
      );
    return new TableLine(captured.map(toCell), page);
  });
}

/** A row's page and values, whatever white space parts the words. */
export const describeLine = (line: TableLine) =>
  [
    line.PageNumber,
    ...line.presentCells.map(({ Name, Value }) => `${Name}=${Value.replace(/\s+/g, " ")}`).sort(),
  ].join(" | ");

/** Completes the invoice from its first two rows. */
function scoreCompletion(invoice: Invoice, params?: TableParams) {
  const truth = trueLines(invoice);
  const found = TableAutoCompletionJS(truth.slice(0, 2), invoice.pages, params).slice(2);
  const wanted = truth.slice(2);
  const descriptions = new Set(found.map(describeLine));
  const sharesCell = (a: TableLine, b: TableLine) =>
    a.PageNumber === b.PageNumber &&
    a.presentCells.some((cell) => b.presentCells.some((other) => cell.equals(other)));
  return {
    wanted,
    found,
    missed: wanted.filter((line) => !descriptions.has(describeLine(line))),
    noRows: found.filter((line) => !wanted.some((other) => sharesCell(line, other))),
  };
}

/** Over all invoices, in percent: other rows returned with every cell right, and returned rows that are none. */
export function scoreAll(
  invoices: readonly Invoice[],
  params?: TableParams,
): { right: number; noRows: number } {
  const scores = invoices.map((invoice) => scoreCompletion(invoice, params));
  const count = (name: keyof (typeof scores)[number]) =>
    scores.reduce((total, score) => total + score[name].length, 0);
  return {
    right: 100 - (100 * count("missed")) / count("wanted"),
    noRows: (100 * count("noRows")) / count("found"),
  };
}
