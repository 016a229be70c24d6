import { expect, test, vi } from "vitest";
import { buildQueryFilter, nameFilter } from "./query-filter.ts";

const rules = { name: nameFilter("name"), startTime: { gt: "startedAfter", lt: "startedBefore" } };

test.each<[column: string, operator: string, filter: string, query: string]>([
  ["name", "like", "abc", "&nameLike=%25abc%25"],
  ["name", "like", "ab%", "&nameLike=ab%25"],
  ["name", "eq", "a&b", "&name=a%26b"],
  ["startTime", "gt", "2025-06-01", "&startedAfter=2025-06-01"],
  ["version", "eq", "3", "&version=3"],
  ["version", "", "3", ""],
])("%s %s %s", (column, operator, filter, query) => {
  expect(buildQueryFilter([{ column, operator, filter }], rules)).toBe(query);
});

test("what a column can't be asked for is left out, and the log says what it can", () => {
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  const filters = [
    { column: "version", operator: "like", filter: "1" },
    { column: "name", operator: "ne", filter: "a" },
    { column: "key", operator: "eq", filter: "b" },
  ];
  expect(buildQueryFilter(filters, rules)).toBe("&key=b");
  expect(warn.mock.calls.flat()).toEqual([
    "Filter operator like on column version is not supported. Only supports eq.",
    "Filter operator ne on column name is not supported. Only supports eq and like.",
  ]);
});
