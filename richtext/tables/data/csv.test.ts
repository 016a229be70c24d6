import { expect, test } from "vitest";
import { delimiterOf, parseCSVRow, readCsv, writeCsv } from "./csv.ts";

test.each([
  ['a,"b,c", d', ",", [["a", "b,c", " d"]]],
  [
    '\uFEFF"a ""b""","c\nd"\r\n,""\r\n',
    ",",
    [
      ['a "b"', "c\nd"],
      ["", ""],
    ],
  ],
  ['5" pipe,x\nnext,y', ",", [["5 pipe,x"], ["next", "y"]]],
  [
    "\ta\nb\t\n",
    "\t",
    [
      ["", "a"],
      ["b", ""],
    ],
  ],
  ["a;;b", ";;", [["a;;b"]]],
])("%j with %j", (text, delimiter, rows) => {
  expect(readCsv(text, delimiter)).toEqual(rows);
});

test("blanks and empty rows at the ends of a table come back", () => {
  for (const rows of [[[" a", "b "]], [[""], ["a"], [""]]]) expect(readCsv(writeCsv(rows))).toEqual(rows);
});

test("an open quote breaks a file, but runs to the end of a single line", () => {
  expect(() => readCsv('a,"b\nc,d')).toThrow("Invalid CSV format");
  expect(parseCSVRow('a,"b,c')).toEqual(["a", "b,c"]);
});

test.each([
  ["Name;Betrag\nM,1,5", ";"],
  ["a\tb,c\td\n", "\t"],
  ['"a;b;c",d', ","],
  ["a", ","],
])("the delimiter of %j is %j", (text, delimiter) => expect(delimiterOf(text)).toBe(delimiter));
