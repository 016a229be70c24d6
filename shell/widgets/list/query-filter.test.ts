import { expect, onTestFinished, test, vi } from "vitest";
import { buildListFilterQuery, dayFilter, nameFilter } from "./query-filter.ts";

const rules = { name: nameFilter("name") };

test.each<[column: string, operator: string, filter: string, query: string]>([
  ["name", "like", "abc", "&nameLike=%25abc%25"],
  ["name", "like", "ab%", "&nameLike=ab%25"],
  ["name", "eq", "a&b", "&name=a%26b"],
  ["version", "eq", "3", "&version=3"],
  ["version", "", "3", ""],
])("%s %s %s", (column, operator, filter, query) => {
  expect(buildListFilterQuery([{ column, operator, filter }], rules)).toBe(query);
});

test("what a column can't be asked for is left out, and the log says what it can", () => {
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  const filters = [
    { column: "version", operator: "like", filter: "1" },
    { column: "name", operator: "ne", filter: "a" },
    { column: "key", operator: "eq", filter: "b" },
  ];
  expect(buildListFilterQuery(filters, rules)).toBe("&key=b");
  expect(warn.mock.calls.flat()).toEqual([
    "Filter operator like on column version is not supported. Only supports eq.",
    "Filter operator ne on column name is not supported. Only supports eq and like.",
  ]);
});

test.each(["America/New_York", "Europe/Berlin", "Asia/Tokyo"])("a day is one of %s", (zone) => {
  vi.stubEnv("TZ", zone);
  onTestFinished(() => {
    vi.unstubAllEnvs();
  });
  const times = ["2025-12-27T23:59", "2025-12-28T00:00", "2025-12-28T23:59", "2025-12-29T00:00"];
  const operators = ["lt", "le", "eq", "ge", "gt"] as const;
  const shownFor = (operator: string, times: string[], due = dayFilter("due", operators)) => {
    const row = { column: "dueDate", operator, filter: "2025-12-28" };
    const query = new URLSearchParams(buildListFilterQuery([row], { dueDate: due }));
    const moment = (name: string, missing: number) => Date.parse(query.get(name) ?? "") || missing;
    return times
      .filter((time) => Date.parse(time) > moment("dueAfter", Number.NEGATIVE_INFINITY))
      .filter((time) => Date.parse(time) < moment("dueBefore", Number.POSITIVE_INFINITY));
  };
  const [before, start, end, after] = times;
  expect(Object.fromEntries(operators.map((one) => [one, shownFor(one, times)]))).toEqual({
    lt: [before],
    le: [before, start, end],
    eq: [start, end],
    ge: [start, end, after],
    gt: [after],
  });
  const withDays = dayFilter("due", operators, { withDays: true });
  const days = ["27", "28", "28", "28", "29"].map((day) => [`2025-12-${day}T00:00Z`]);
  expect(operators.map((one, index) => shownFor(one, days[index] ?? [], withDays))).toEqual(days);
});
