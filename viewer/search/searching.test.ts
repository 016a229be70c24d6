import { expect, test } from "vitest";
import { readPageText } from "#viewer/services";
import { pageText } from "../testing/fake-service.ts";
import { findMatches } from "./matches.ts";
import { isReadable } from "./readable.ts";
import { expressionFor, hitsOf } from "./searching.ts";

const page = readPageText(pageText(["Miete (netto) für", "Vermietung: 1.5 miete Zah-", "lung o\ufffdice"]));

test.each([
  ["miet", {}, ["Miet", "miet", "miet"]],
  ["Miet", { matchCase: true }, ["Miet"]],
  ["zahlung", {}, ["Zah- lung"]],
  ["office", {}, ["o\ufffdice"]],
  ["oice", {}, []],
  ["f", { wholeWord: true }, []],
  ["(netto)", {}, ["(netto)"]],
  ["für  vermietung", {}, ["für Vermietung"]],
  ["\\d\\.\\d|x*", { regularExpression: true }, ["1.5"]],
])("%s with %j finds %j", (term, options, found) => {
  const hits = hitsOf(page, findMatches(expressionFor(term, options), page.text), { pid: "p", index: 0 });
  expect(hits.map(({ context }) => context.termHit)).toEqual(found);
});

test.each([
  ["Ms Quinn left", true],
  ["Ms Q u i n", true],
  ["Ms QQuuiinn left", true],
  ["Ms Qu-\nin", true],
  ["Ms Qu in", true],
  ["the equ in it", false],
  ["it is qu iner", false],
  ["Ms █uin", false],
])('in %j, a reader can make out "Quin": %s', (text, expected) => {
  expect(isReadable(text, text, "Quin")).toBe(expected);
});

test("a term is readable while a part of it isn't covered", () => {
  const isLeft = (covered: string) => isReadable("Her IQ Quin", covered, "quin");
  expect(["Her IQ ████", "Her IQ ██in"].map(isLeft)).toEqual([false, true]);
});
