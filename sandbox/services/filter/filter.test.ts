/*
 * Runs filter expressions through readFilter, from text to finished test, against three small
 * papers. The first table gives each expression with the names it must find, in the order of the
 * papers; the second gives invalid expressions with a part of the message they must raise. Both
 * share one set of fields, made of plain properties and a folder test.
 */
import { expect, test } from "vitest";
import type { Fields } from "./fields.ts";
import { plainFields } from "./fields.ts";
import { readFilter } from "./index.ts";

interface Paper {
  name: string;
  size?: number | { $exact: string };
  final?: boolean;
  tags?: string[];
  create_time?: string;
  due?: string;
  folder?: string;
}

const fields: Fields<Paper> = {
  ...plainFields<Paper>({
    name: "string",
    size: "bigint",
    final: "boolean",
    tags: "string",
    create_time: "date",
    due: "localdate",
  }),
  // A folder is a path here, so IN_TREE('x') finds "x" and "x/y", while IN_FOLDER('x') finds "x"
  // alone.
  inside: (scope, id) => (paper) => (scope === "tree" ? !!paper.folder?.startsWith(id) : paper.folder === id),
};

/**
 * The size of Abel.txt is 2^53 + 1, which a plain number can't hold: it would round to
 * 9007199254740992 and fail "gt 9007199254740992". The paper cab lacks most fields and so shows
 * how missing values match.
 */
const papers: Paper[] = [
  {
    name: "O'Brien.pdf",
    size: 10,
    final: true,
    tags: ["a/b", "c"],
    create_time: "2025-06-09T23:30:00.000Z",
    folder: "x",
  },
  {
    name: "Abel.txt",
    size: { $exact: "9007199254740993" },
    final: false,
    tags: ["IŞIK İnci", "Siobhán"],
    due: "2025-07-31",
    folder: "x/y",
  },
  { name: "cab", create_time: "2025-06-10T08:00:00.000Z" },
];

// An empty second column means that nothing may match. The last row proves the precedence: if "or"
// bound tighter, "final eq true" would apply to cab too and nothing would be found.
test.each([
  ["name like '%ab%'", "cab"],
  ["all(name) like '%ab%'", "Abel.txt cab"],
  ["lower(name) eq 'abel.txt'", "Abel.txt"],
  ["all(tags) like '%ışık İNCİ' and lower(tags) like 'ışık%'", "Abel.txt"],
  ["all(tags) like 'siobhan' and lower(tags) like 'siobhán'", "Abel.txt"],
  ["name eq 'O''Brien.pdf'", "O'Brien.pdf"],
  ["name not like '%.%'", "cab"],
  ["name=('cab','Abel.txt')", "Abel.txt cab"],
  ["final eq 'true' or final eq 'false'", "O'Brien.pdf Abel.txt"],
  ["final ne true", "Abel.txt cab"],
  ["size gt 10", "Abel.txt"],
  ["size gt 9007199254740992 and size lt '9007199254740994'", "Abel.txt"],
  ["size eq 9007199254740992", ""],
  ["tags contains('c')", "O'Brien.pdf"],
  ["tags like 'a/%'", "O'Brien.pdf"],
  ["createTime gt date('2025-06-09')", "cab"],
  ["create_time eq date('2025-06-09')", "O'Brien.pdf"],
  ["create_time le date('2025-06-10T10:00:00+02:00')", "O'Brien.pdf cab"],
  ["due ge '2025-07-31'", "Abel.txt"],
  ["IN_TREE('x') and (name eq 'cab' or size gt 10)", "Abel.txt"],
  ["IN_FOLDER('x')", "O'Brien.pdf"],
  ["name eq 'cab' or name eq 'Abel.txt' and final eq true", "cab"],
])("%s", (expression, names) => {
  const { test } = readFilter(expression, fields);
  expect(
    papers
      .filter(test)
      .map(({ name }) => name)
      .join(" "),
  ).toBe(names);
});

// Positions count from 1. In 'O'Brien' the text ends after the O, Brien is read as a name, and the
// last quote opens a text without an end, hence position 17.
test.each([
  ["name lik 'a'", "position 6: An operator must follow name"],
  ["name eq 'O'Brien'", "position 17: The text that begins here has no closing quote"],
  ["name eq 'a' size gt 1", 'position 13: Expected "and", "or" or the end, found "size"'],
  ["name eq 'open", "position 9: The text that begins here has no closing quote"],
  ["(name eq 'a'", 'position 13: Expected ")", found the end'],
  ["title eq 'a'", "position 1: The attribute title is unknown"],
  ["size eq 'big'", "position 9: size has the data type bigint; write its value as a number"],
  ["name eq 5", "position 9: name has the data type string; write its value as 'text'"],
  ["create_time gt '2025-06-09'", "write its value as date("],
  ["size like '%1%'", "like is for texts"],
  ["upper(name) eq 'A'", "The function upper is unknown"],
])("refuses %s", (expression, message) => {
  expect(() => readFilter(expression, fields)).toThrow(message);
});
