import { expect, test } from "vitest";
import { readPageText } from "#viewer/services";
import { pageText } from "../testing/fake-service.ts";
import { findTextChanges } from "./text-changes.ts";

const linesPerPage = 30;

/** Its lines run over the pages, which have a header and a footer. */
function contractOf(lines: string[], title = "Lease of 2026") {
  const total = Math.ceil(lines.length / linesPerPage);
  return Array.from({ length: total }, (_, index) => {
    const own = Array.from({ length: linesPerPage }, (_, n) => lines[index * linesPerPage + n] ?? "");
    const page = readPageText(pageText([title, ...own, `Page ${index + 1} of ${total}`]));
    return { ...page, shownText: page.text };
  });
}

const clauses = Array.from({ length: 1800 }, (_, n) => `${n + 1}. The tenant pays ${n * 7} a month.`);
const found = (first: string[], second: string[]) =>
  findTextChanges(contractOf(first), contractOf(second))?.map(({ removed, added, pages }) => [
    removed.text,
    added.text,
    ...pages,
  ]);

test("in a long contract, what has changed is listed, but not the footers that lie elsewhere in the text", () => {
  const changed = clauses
    .with(1000, "1001. The owner pays 7000 a month.")
    .toSpliced(40, 0, "Pets are allowed.");
  expect(found(clauses, changed)).toEqual([
    ["60", "61", 0, 0],
    ["", "Pets are allowed.", 1, 1],
    ["tenant", "owner", 33, 33],
  ]);
  const grown = clauses
    .with(1000, "1001. The owner pays 7000 a month.")
    .toSpliced(60, 0, ...clauses.slice(0, 90));
  expect(found(clauses, grown)?.at(-1)).toEqual(["tenant", "owner", 33, 36]);
  const short = clauses.slice(0, linesPerPage + 9);
  expect(found(short, short.toSpliced(3, 0, "Pets are allowed."))).toEqual([["", "Pets are allowed.", 0, 0]]);
});

test("a timetable that all pages share isn't taken for their footer", () => {
  const times = Array.from({ length: 20 }, (_, n) => `${n + 1}:00 Departure`);
  const plan = Array.from({ length: 6 }, (_, day) => [`Day ${day + 1}`, ...times]).flatMap((lines) => [
    ...lines,
    ...Array.from({ length: linesPerPage - lines.length }, () => ""),
  ]);
  const last = 4 * linesPerPage + times.length;
  expect(found(plan, plan.with(last - 9, "11:30 Departure").with(last, ""))).toEqual([
    ["11:00", "11:30", 4, 4],
    ["20:00 Departure", "", 4, 4],
  ]);
  const sheets = ["Anna", "Ben", "Cara", "Dan"].flatMap((name) =>
    Array.from({ length: linesPerPage }, (_, n) => ["", "", "", name, "Monday 8", "Tuesday 8"][n] ?? ""),
  );
  expect(found(sheets, sheets.with(2 * linesPerPage + 4, "Monday 6"))).toEqual([["8", "6", 2, 2]]);
});

test("what is added below a page's text stands beside that page", () => {
  const pagesOf = (...pages: string[][]) =>
    pages.map((lines) => readPageText(pageText(lines))).map((page) => ({ ...page, shownText: page.text }));
  const changes = findTextChanges(pagesOf(["Cause"], ["Costs"]), pagesOf(["Cause", "A leak"], ["Costs"]));
  expect(changes).toMatchObject([{ added: { text: "A leak" }, pages: [0, 0] }]);
});

test("a year in the header that has risen by one isn't taken for the page's number", () => {
  const changes = findTextChanges(contractOf(clauses), contractOf(clauses, "Lease of 2027"));
  expect(changes).toMatchObject([{ removed: { text: "2026" }, added: { text: "2027" }, pages: [0, 0] }]);
});

test("numbers of letters that have all risen by one aren't taken for those of the pages", () => {
  const letters = (first: number) =>
    ["Ann", "Bob", "Eve"].map((name, n) => {
      const page = readPageText(pageText([`Pass ${first + n}`, `Dear ${name}`]));
      return { ...page, shownText: page.text };
    });
  expect(findTextChanges(letters(101), letters(102))).toMatchObject([
    { removed: { text: "101" }, added: { text: "102" }, pages: [0, 0] },
  ]);
});

test("the numbers of the pages after one that has none aren't changes", () => {
  const pages = contractOf(clauses);
  const page = readPageText(pageText(["Erratum"]));
  const changes = findTextChanges(pages, pages.toSpliced(50, 0, { ...page, shownText: page.text }));
  expect(changes?.map(({ removed, added }) => [removed.text, added.text])).toEqual([["", "Erratum"]]);
});

test.each([1, 5])(
  "numbers of lines in the margin aren't changes when the text has moved: every %i",
  (step) => {
    const numbered = (lines: string[]) => {
      const own = lines.map((line, n) =>
        (n + 1) % step === 0 ? `${String(n + 1).padStart(2, "0")} ${line}` : line,
      );
      const page = readPageText(pageText(own));
      return [{ ...page, shownText: page.text }];
    };
    const lines = Array.from({ length: 20 }, (_, n) => [`part ${n + 40} is a cou-`, "pling"]).flat();
    const changes = findTextChanges(numbered(lines), numbered(["A new one", ...lines]));
    expect(changes?.map(({ removed, added }) => [removed.text, added.text])).toEqual([["", "A new one"]]);
  },
);

test("quantities of 5 and 10, and numbers of plots, below each other aren't numbers of lines", () => {
  const plots = (first: number) =>
    ["Kerr", "Munro", "Ross"].map((name, n) => `${name.padEnd(9, "_")} ${first + n}`);
  expect(found(plots(41), plots(51))).toEqual(
    ["41", "42", "43"].map((old) => [old, `${Number(old) + 10}`, 0, 0]),
  );
  const order = ["Chair 5", "Lamp 10", "Desk 15"].map((line) => line.padStart(12, "_"));
  expect(found(order, order.with(1, "_____Lamp 12"))).toEqual([["10", "12", 0, 0]]);
});

test("the address and the head of the table on each page of a statement are its header", () => {
  const statementOf = (entries: string[]) =>
    Array.from({ length: 5 }, (_, page) => [
      ...["Account", "Ms Hoffmann", "3 Mill Lane", "Bath", "", "Date Amount"],
      ...entries.slice(page * 20, page * 20 + 20),
      ...["", "", "", ""],
    ]).flat();
  const entries = Array.from({ length: 95 }, (_, n) => `Entry ${n * 7}`);
  const changes = found(statementOf(entries), statementOf(entries.toSpliced(3, 0, "Refund")));
  expect(changes).toEqual([["", "Refund", 0, 0]]);
});

test("headings of an insurer's terms that stand at the top of some pages aren't their header", () => {
  const terms = Array.from({ length: 50 }, (_, n) => [
    ...[`Cover for loss ${n * 7}`, "Excluded", "Intent", "Wear", "Rust"],
    ...["Excess", n % 3 ? "General excess" : "No excess"],
  ]).flat();
  const changed = terms.with(20 * 7 + 6, "No excess").toSpliced(9, 0, "Frost");
  expect(found(terms, changed)).toEqual([
    ["", "Frost", 0, 0],
    ["General", "No", 4, 4],
  ]);
});

test("the head that several tables repeat on each page isn't a change where their rows have moved", () => {
  const tablesOf = (rows: string[]) => {
    const lines: string[] = [];
    for (const row of rows) {
      if (row.startsWith("First") || lines.length % linesPerPage === 0) lines.push("Cover Limit");
      lines.push(row);
    }
    return lines;
  };
  const rows = Array.from({ length: 190 }, (_, n) => `${n % 12 ? "Item" : "First"} ${n * 7}`);
  expect(found(tablesOf(rows), tablesOf(rows.toSpliced(3, 0, "Battery")))).toEqual([["", "Battery", 0, 0]]);
});

test("an amount that stands at the same place of each page isn't taken for the page's number", () => {
  const changed = clauses.with(300, "301. The tenant pays 2200 a month.");
  expect(found(clauses, changed)).toEqual([["2100", "2200", 10, 10]]);
});

test("a word is the same with and without a hyphen at the end of its line or page", () => {
  const [first, second] = [
    ["Der Versiche-", "rungsnehmer schreibt eine E-", "Mail."],
    ["Der neue Versicherungs-", "nehmer schreibt eine E-Mail."],
  ];
  expect(found(first, second)).toEqual([["", "neue", 0, 0]]);
  const [before, after] = [clauses.slice(0, linesPerPage - 1), clauses.slice(0, 3 * linesPerPage)];
  expect(found([...before, ...first, ...after], ["New.", ...before, ...second, ...after])).toEqual([
    ["", "New.", 0, 0],
    ["", "neue", 0, 1],
  ]);
});

test("typed apostrophes, quotation marks and dashes are the same as typographic ones", () => {
  const typed = ['L\'assuré - ou "souscripteur" - paie 100 €.'];
  expect(found(typed, ["L\u2019assuré \u2013 ou \u201csouscripteur\u201d \u2013 paie 200 €."])).toEqual([
    ["100", "200", 0, 0],
  ]);
});
