/*
 * Builds pages that are slow or odd to process, each paired with the first two true rows of its
 * invoice as the confirmed lines. One case is a single very long table; the other four add words
 * to the page of one small invoice.
 */
import type { TableLine } from "../cells/line.ts";
import type { FullText } from "../page/fulltext.ts";
import { generateInvoice } from "./invoices.ts";
import { trueLines } from "./scoring.ts";

/** Input that a completion must answer quickly, each with its confirmed rows. */
export function hostilePages(): Record<string, { lines: TableLine[]; pages: FullText }> {
  const invoice = generateInvoice(3, { rows: 8 });
  const [words = []] = invoice.pages;
  // The first word of the fourth row's amount is the pattern for added words; each case overrides
  // only the fields it names.
  const [amount = { text: "", left: 0, top: 0, width: 0, height: 0 }] = invoice.rows[3]?.cells.amount ?? [];
  const withWords = (count: number, change: (index: number) => object) => ({
    lines: trueLines(invoice).slice(0, 2),
    pages: [words.concat(Array.from({ length: count }, (_, index) => ({ ...amount, ...change(index) })))],
  });
  // This height keeps all rows on one page: a row takes at most 4 × 61.6 + 44 = 290 px, so 4,300
  // of them need about 1.25 million.
  const long = generateInvoice(10_001, { rows: 4300, pageHeight: 1e7 });
  const longLines = trueLines({ ...long, rows: long.rows.slice(0, 2) });
  return {
    "A table of 50,000 words on one page": { lines: longLines, pages: long.pages },
    "50,000 words on one spot": withWords(50_000, (index) => ({ left: amount.left + (index % 7) })),
    "50,000 overlapping words all over a page": withWords(50_000, (index) => ({
      left: (index * 7919) % 2400,
      top: amount.top + ((index * 104_729) % 2003),
    })),
    "A word of 10,000 digits": withWords(1, () => ({ text: "7".repeat(10_000), top: amount.top + 1500 })),
    "A word far outside the page": withWords(1, () => ({ left: 2e9, top: 2e9 })),
  };
}
