/*
 * Measures how well and how fast rows of tables are completed. It first scores generated invoices,
 * plain and detailed, and reports the shares of right and wrong rows against limits. It then times
 * one long page, a document of twenty such pages and a set of hostile inputs.
 */
import { fastest, importSource, report } from "#tools/bench";

const {
  AlgorithmEnum,
  TableAutoCompletionJS,
  TableParams,
  generateDetailedInvoice,
  generateInvoice,
  hostilePages,
  scoreAll,
  trueLines,
} = await importSource("capture/engines/table/testing/index.ts");

// The defaults were tuned on seeds below 1,000.
const invoices = Array.from({ length: 400 }, (_, index) => generateInvoice(10_000 + index));
const { right, noRows } = scoreAll(invoices);
report("Rows completed from the first two with every cell right", right, "%", { atLeast: 95 });
report("Returned rows that are no rows", noRows, "%", { below: 2 });
for (const capture of ["full", "first", "numbers", "few"]) {
  const detailed = Array.from({ length: 200 }, (_, index) =>
    generateDetailedInvoice(10_000 + index, capture),
  );
  const score = scoreAll(detailed);
  report(`Rows between details and other tables, ${capture}`, score.right, "%", {
    atLeast: capture === "first" ? 90 : 95,
  });
  report("  and returned rows that are no rows", score.noRows, "%", { below: 2 });
}
// These scores carry no limits, so they are only reported. They use the first 100 of the plain
// invoices.
for (const name of ["TopDown", "Both"]) {
  const score = scoreAll(
    invoices.slice(0, 100),
    Object.assign(new TableParams(), { Algorithm: AlgorithmEnum[name] }),
  );
  report(`The same with the algorithm ${name}`, score.right, "%");
  report("  and returned rows that are no rows", score.noRows, "%");
}

/** One long page of about 1,000 words, repeated. */
function completion(numPages) {
  const invoice = generateInvoice(10_001, { rows: 75, pageHeight: 20_000 });
  const pages = Array.from({ length: numPages }, () => invoice.pages[0]);
  const complete = () => {
    const rows = TableAutoCompletionJS(trueLines(invoice).slice(0, 2), pages).length;
    // A run that finds too few rows must not pass as a fast one: with 20 pages at least 1,425 of
    // 1,500 rows are needed.
    if (rows < 0.95 * 75 * numPages) throw new Error(`Only ${rows} rows were found.`);
  };
  return { complete, words: pages[0].length };
}

const [page, document] = [completion(1), completion(20)];
// Twenty single pages take as long as the document, so other load on the machine slows both alike.
const singlePages = () => Array.from({ length: 20 }, page.complete);
const [singles, twenty] = await fastest(5, singlePages, document.complete);
/**
 * `singles` is the time of twenty separate runs, so a twentieth of it is one page.
 */
const one = singles / 20;
report(`A page of ${page.words} words`, one, "ms", { below: 100 });
// Time that grows in line with the pages would give 20; a ratio above 25 means that long documents
// cost more per page.
report("20 such pages", twenty / one, "times one", { atMost: 25 });

for (const [name, { lines, pages }] of Object.entries(hostilePages())) {
  const [time] = await fastest(3, () => TableAutoCompletionJS(lines, pages));
  report(name, time, "ms", { below: 1000 });
}
