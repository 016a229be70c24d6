import { expect, test } from "vitest";
import { expressionFor } from "#pdf";
import { quadOfBox, readPageText, readPublication, ViewerApiClient } from "#viewer/services";
import { addPublication, content, createViewerStore, setPageText, storePage, svg } from "#viewer/store";
import { resolveViewerLocale } from "#viewer/texts";
import { pageText } from "../testing/fake-service.ts";
import { isRightToLeft } from "./letters.ts";
import { findMatches } from "./matches.ts";
import { findMissed, isReadable, isSplit, readablePattern } from "./readable.ts";
import { findTerm, hitsOf } from "./searching.ts";

const page = readPageText(
  pageText([
    "Miete (netto) für",
    "Vermietung: 1.5 miete Zah-",
    "lung o\ufffdice",
    "Mu\u0308l\u2010",
    "ler",
    "O’Neill‑Ray",
    "様山",
    "田様",
    "１２，０００円 ﾊﾅｶﾞﾀ",
    "İzmir ŞANZIMAN",
    "ΝΙΚΟΛΑΟΥ, Ραΐσης",
    "عمر حد\u0651اد معدل",
    "„Ja“",
    "Nguyê\u0303n Nguyễn",
    "Paweł",
    "eine Kupp\u2010",
    "5 lung mit",
    "10 einer 15",
    "Dichtung",
    "No. Pieces Total",
    "1 15 bolts",
  ]),
);

test.each([
  ["miet", {}, ["Miet", "miet", "miet"]],
  ["Miet", { matchCase: true }, ["Miet"]],
  ["zahlung", {}, ["Zah- lung"]],
  ["office", {}, ["o\ufffdice"]],
  ["Müller", {}, ["Mu\u0308l\u2010 ler"]],
  ["muller", {}, ["Mu\u0308l\u2010 ler"]],
  ["sanziman", {}, ["ŞANZIMAN"]],
  ["Nguyễn", {}, ["Nguyê\u0303n", "Nguyễn"]],
  ["nguyen", {}, ["Nguyê\u0303n", "Nguyễn"]],
  ["Pawel", {}, ["Paweł"]],
  ["O'Neill-Ray", {}, ["O’Neill‑Ray"]],
  ['"ja"', {}, ["„Ja“"]],
  ["Ver\u00admietung", {}, ["Vermietung"]],
  ["oice", {}, []],
  ["山田", {}, ["山 田"]],
  ["12,000円", {}, ["１２，０００円"]],
  ["ハナガタ", {}, ["ﾊﾅｶﾞﾀ"]],
  ["１．５", {}, ["1.5"]],
  ["izmir", {}, ["İzmir"]],
  ["izmir", { matchCase: true }, []],
  ["şanzıman", {}, ["ŞANZIMAN"]],
  ["Νικολάου", {}, ["ΝΙΚΟΛΑΟΥ"]],
  ["ΡΑΪΣΗΣ", {}, ["Ραΐσης"]],
  ["عمر حداد", {}, ["عمر حد\u0651اد"]],
  ["مُعد\u0651ل", {}, ["معدل"]],
  ["f", { wholeWord: true }, []],
  ["(netto)", {}, ["(netto)"]],
  ["kupplung mit einer dichtung", {}, ["Kupp\u2010 5 lung mit 10 einer 15 Dichtung"]],
  ["total 15", {}, []],
  ["für  vermietung", {}, ["für Vermietung"]],
  ["\\d\\.\\d|x*", { regularExpression: true }, ["1.5"]],
  ["h\\-\\s|[x\\-]$|\\\\-", { regularExpression: true }, ["h- "]],
])("%s with %j finds %j", (term, options, found) => {
  const hits = hitsOf(page, findMatches(expressionFor(term, options), page.text), { pid: "p", index: 0 });
  expect(hits.map(({ context }) => context.termHit)).toEqual(found);
});

test.each([
  ["7561234", "7 5 6 1 2 3 4"],
  ["Anna Ott", "Anna O t t"],
])('a redaction of "%s" finds it in the boxes of a form: %s', async (term, expected) => {
  const { intl } = resolveViewerLocale(false);
  const store = createViewerStore([content, svg], { axios$: ViewerApiClient, intl });
  const pid = "p";
  const form = readPageText(pageText(["No. 7 5 6 1 2 3 4", "Anna O t t"]));
  const opened = { ...readPublication({ id: pid }), record: {}, isClientSide: true, pageCount: 1 };
  store.dispatch(addPublication({ publication: opened }));
  store.dispatch(storePage({ pid, index: 0, format: "fullcolor", svg: "<svg/>" }));
  store.dispatch(setPageText({ pid, index: 0, text: form }));
  const [hit] = await findTerm(store, pid, term, AbortSignal.timeout(5000));
  expect(hit?.context.termHit).toBe(expected);
});

test.each([
  ["Quin", "Ms Quinn left", true],
  ["miet", "die Vermietung", true],
  ["Quin", "Ms Q u i n", true],
  ["Quin", "Ms QQuuiinn left", true],
  ["Quin", "Ms Qu-\nin", true],
  ["Quin", "Ms Qu in", true],
  ["Quin", "the equ in it", false],
  ["Quin", "it is qu iner", false],
  ["Quin", "Ms █uin", false],
  ["Müller", "Herr Mu\u0308ller und Frau M¨ uller", true],
  ["O'Neill", "Mr O’Neill and Mr O´Neill", true],
  ["anna_lee", "user anna lee", true],
  ["محمد", "ﻣﺤﻤﺪ", true],
  ["Ada", "the bad Ada", true],
  ["Ina", "I N A has a house in Kiel", true],
  // Ordinary words aren't the names that they resemble.
  ["Ina", "a house in a town, a garden in Kiel", false],
  ["Ben", "has been", false],
  ["Stein", "Das ist ein Haus", false],
  ["Hoffmann", "Mr Hof mann", true],
  ["Hoffmann", "Hof mannOtto", true],
  ["Hoffmann", "Mr Hofmanns car", true],
  ["Hoffmann", "Mr Ho\nff\nmann and Ho\nff\nmann", true],
  ["Hoffmann", "Mr HHoof f f fmmaannnn left", true],
  ["Villiger", "VVii ll illl iigger", true],
  ["鈴木一郎", "様鈴木一\n郎様", true],
  ["Weiß", "HERR WEISS", true],
  ["Böhm", "SABINE BOEHM", true],
  ["Michael Boehm", "Michael Böhm", true],
  ["Claire Lecoeur", "Claire Lecœur", true],
  ["Müller-Weiß", "mueller-weiss@post.example", true],
  ["Voß", "petervoss71@post.example", true],
  ["Öl", "Joel", false],
  ["Masse", "die Ausmaße", false],
  ["Παπαδόπουλος", "ΠΑΠΑΔΟΠΟΥΛΟΣ", true],
  ["Παπαδοπουλος", "ο κ. Παπαδόπουλος", true],
  ["Семенов", "Андрей Семёнов", true],
  ["Андрей", "А н д р е й Семёнов", true],
  ["Paweł", "Mr Pawel left", true],
  ["Mann", "Mr Man left", true],
  ["Mann", "a man left", false],
  ["250", "of 205 or 2050", false],
])('"%s" can be made out in %j: %s', (term, text, expected) => {
  expect(isReadable({ text }, text, term)).toBe(expected);
  // Of a long document, only pages that match are read.
  if (expected && !isRightToLeft(term)) expect(text).toMatch(new RegExp(readablePattern(term), "iu"));
});

test.each([
  ["Anna Hoffmann", "so does Ms Anna\nPage 1", "Agreement\nHoffmann, who pays", true],
  ["Anna Hoffmann", "so does Ms Anna Hoff-\nPage 1", "mann pays", true],
  ["Anna Hoffmann", "so does Ms Anna\nPage 1", "1 Hoffmann, who pays", true],
  ["Anna Hoffmann", `so does Ms Anna\n${"12\n".repeat(30)}`, "Hoffmann, who pays", true],
  ["Anna Hoffmann", "so does Anna", "Mr Hoffmann pays", false],
  ["Anna Hoffmann", "so does Johanna", "Hoffmann pays", false],
  ["Hoffmann", "The Hoff", "mann", false],
])('"%s" goes on from %j to %j: %s', (term, before, after, expected) => {
  expect(isSplit(before, after, term)).toBe(expected);
});

test("a term is readable while a part of it isn't covered", () => {
  const isLeft = (covered: string) => isReadable({ text: "Her IQ Quinn" }, covered, "quin");
  expect(["Her IQ ████n", "Her IQ ██inn"].map(isLeft)).toEqual([false, true]);
});

test.each([
  ["Quin", "Ms QQuuiinn left", "QQuuiinn"],
  ["Hoffmann", "Mr HHoofff mmaannnn", "HHoofff mmaannnn"],
  ["Villiger", "Mr Vi l l iger", "Vi l l iger"],
  ["Ana", "Anna and Annaa", undefined],
  ["Ina", "in a house", undefined],
  ["Alle", "all le", undefined],
  ["10", "in 1100", undefined],
])('"%s" is surely missed in %j: %j', (term, text, expected) => {
  const [match] = findMissed(text, term);
  expect(match && text.slice(match.start, match.start + match.length)).toBe(expected);
});

const otherLines = " / a line|of text".repeat(12);

const cellsOf = (page: string) =>
  page.split(" / ").flatMap((line, row) => line.split("|").map((words, column) => ({ words, row, column })));

/** The text of these cells, in their order. */
const placed = (cells: ReturnType<typeof cellsOf>) => ({
  text: cells.map(({ words }) => words).join("\n"),
  quads: cells.flatMap(({ words, row, column }) => [
    ...Array.from(words, (_, at) => {
      const [left, bottom] = [130 * column + 5 * at, -14 * row];
      return quadOfBox({ llx: left, lly: bottom, urx: left + 5, ury: bottom + 10 });
    }),
    null,
  ]),
});

test.each([
  ["goes on in the next line", "This is Karl|right / Hoffmann|column", true],
  ["is hyphenated", "of Karl Hoff-|right / mann|column", true],
  ["goes on in the next column", "left|Hoffmann / and Karl|column", true],
  ["goes on below a header", `Paper|page 4 / left|Hoffmann pays${otherLines} / and Karl|column`, true],
  ["goes on above a footer", `left|Hoffmann pays${otherLines} / and Karl|column / Paper|page 4`, true],
  ["is in other columns", "This is Karl|right / column|Hoffmann", false],
  ["isn't at the end of a line", "Karl is here|right / Hoffmann|column", false],
  [
    "is in the midst of other columns",
    `left|page${otherLines} / left|Hoffmann pays / and Karl|column`,
    false,
  ],
  ["is of two rows of a table", "Anna|Young / Peter|Hoffmann / Karl|Meier", false],
  ["is of a sender and a signature", "|Hoffmann / a line of a letter, as wide as this / Karl", false],
])("where the text runs across columns, a term that %s: %s: %s", (_, page, expected) => {
  const { text, quads } = placed(cellsOf(page));
  expect(isReadable({ text, quads }, text, "Karl Hoffmann")).toBe(expected);
  // Of a long document, only pages that match are read.
  if (expected) expect(text.replaceAll("\n", " ")).toMatch(new RegExp(readablePattern("Karl Hoffmann"), "i"));
});

test("a term in two cells of a row is readable, also where the text runs down the columns", () => {
  const cells = cellsOf("Anna|Young / Karl|Hoffmann / Peter|Meier").sort((a, b) => a.column - b.column);
  const page = placed(cells);
  const names = ["Karl Hoffmann", "Karl Meier", "Anna Hoffmann"];
  expect(names.map((name) => isReadable(page, page.text, name))).toEqual([true, false, false]);
});

test("a name is readable whose first letter is large, and stands elsewhere in the text", () => {
  const [letter, ...lines] = ["G", "The title", "riffin left"].map((words, row) =>
    placed([{ words, row, column: 0 }]),
  );
  const isFound = (left: number, size: number) => {
    const large = quadOfBox({ llx: left - size, lly: -40, urx: left, ury: size - 40 });
    const page = {
      text: [letter, ...lines].map((part) => part?.text).join("\n"),
      quads: [large, null, ...lines.flatMap(({ quads }) => quads)],
    };
    expect(page.text).toMatch(new RegExp(readablePattern("Griffin"), "i"));
    return isReadable(page, page.text, "Griffin");
  };
  expect([isFound(0, 30), isFound(0, 10), isFound(-50, 30)]).toEqual([true, false, false]);
});

test("jumbled letters from right to left are read by their places", () => {
  const quadAt = (x: number) => ({
    ll: { x, y: 0 },
    lr: { x: x + 9, y: 0 },
    ur: { x: x + 9, y: 12 },
    ul: { x, y: 12 },
  });
  const text = "לו גד שם";
  const quads = [30, 20, null, 80, 70, null, 40, 10].map((x) => (x === null ? null : quadAt(x)));
  expect(isReadable({ text, quads }, text, "שָׁלוֹם")).toBe(true);
  expect(isReadable({ text }, text, "שָׁלוֹם")).toBe(false);
});
