import { expect, test } from "vitest";
import { readPageText } from "#viewer/services";
import { pageText } from "../testing/fake-service.ts";
import { findMatches } from "./matches.ts";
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
