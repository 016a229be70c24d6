/*
 * Checks how calendar pages are laid out and turned, how days and times survive conversion in
 * distant time zones, and how delimiters enter a typed date. Most cases are rows of a table that
 * pair an input with its exact result, so a new locale or edge case needs only a new row. The time
 * zone is the one setting that a test changes for the whole process.
 */
import { afterEach, expect, test, vi } from "vitest";
import { setUpLocaleObject } from "#base/culture";
import { findDays, getRows, pageOf, turnPage } from "./calendar.ts";
import { getTimeFields, localDay, readStoredDate, toInstant, utcDay } from "./date-values.ts";
import { adjustDelimiters } from "./delimiters.ts";

// Without this, the zone stubbed by one test would still hold in those that follow.
afterEach(() => vi.unstubAllEnvs());

// The three days are a Monday, a Sunday and a Saturday. "ES-mx" shows that the case of a tag
// doesn't matter.
test.each([
  ["2024-09-02", ["de-DE", "es", "es-PY", "ar-MA"]],
  ["2024-09-01", ["en-US", "ja", "ja-JP", "zh-TW", "ES-mx"]],
  ["2024-09-07", ["ar-EG"]],
])("weeks start on the weekday of %s in %j", (day, locales) => {
  for (const locale of locales) {
    // If the week began on another weekday, no row would start with the day, and `first` would be
    // undefined and fail below.
    const first = getRows(pageOf(day), locale).find(([cell]) => cell?.date === day)?.[0];
    expect(first?.ariaLabel, locale).toContain(findDays(locale)[0]?.name);
  }
});

test("a weekday whose short name is a whole word is shown as a letter", () => {
  expect([findDays("de")[0]?.text, findDays("ar")[0]?.text]).toEqual(["Mo", "س"]);
});

// December 2024 starts on a Sunday: 6 leading days and 31 of its own need 6 rows, and 42 cells
// leave 11 outside.
test.each([
  ["2021-02-10", "day", 4, "2021-02-01", "2021-02-28", 0],
  ["2024-12-10", "day", 6, "2024-11-25", "2025-01-05", 11],
  ["2024-12-10", "month", 3, "2024-01-01", "2024-12-01", 0],
  ["2024-12-10", "year", 4, "2020-01-01", "2035-01-01", 6],
] as const)("the page of %s by %s has %i rows from %s to %s", (day, view, count, first, last, outside) => {
  const rows = getRows(pageOf(day, view), "de");
  const cells = rows.flat();
  expect([rows.length, cells[0]?.date, cells.at(-1)?.date]).toEqual([count, first, last]);
  expect(cells.filter((cell) => cell.isOutside)).toHaveLength(outside);
});

test("paging crosses the turn of the year, and goes by decades among years", () => {
  // A page keeps no day, so the 31st can't spill into another month.
  expect(turnPage(pageOf("2024-01-31"), -1)).toEqual(pageOf("2023-12-01"));
  expect(turnPage(pageOf("2024-12-31"), 1)).toEqual(pageOf("2025-01-01"));
  expect(turnPage(pageOf("2024-05-01", "year"), -1).year).toBe(2014);
});

test.each(["Pacific/Kiritimati", "Pacific/Pago_Pago", "America/Sao_Paulo"])("days stay in %s", (zone) => {
  vi.stubEnv("TZ", zone);
  // In São Paulo this day had no midnight.
  const day = "2017-10-15";
  expect(localDay(new Date(2017, 9, 15))).toBe(day);
  expect(utcDay(readStoredDate(day, false) as Date)).toBe(day);
  expect(localDay(readStoredDate(day, true) as Date)).toBe(day);
  // Twelve is the edge of the 12-hour clock: 12 AM is hour 00, 12 PM hour 12.
  for (const AMPM of ["AM", "PM"] as const) {
    const time = { hoursValue: "12", minsValue: "05", AMPM };
    const instant = new Date(toInstant("2024-05-01", time, false));
    expect([localDay(instant), getTimeFields(instant, false)]).toEqual(["2024-05-01", time]);
    expect(getTimeFields(instant, true).hoursValue).toBe(AMPM === "AM" ? "00" : "12");
  }
});

// "<" is the Backspace key.
test.each([
  ["en-US", "123120245", "12/31/2024"],
  ["en-US", "12/31/2024", "12/31/2024"],
  ["en-US", "31.12.2024", "31.12.2024"],
  ["ar-JO", "٣/١٢٢٠٢٧", "٣/١٢/٢٠٢٧"],
  ["en-US", "1/5/20<", "1/5/2"],
  ["en-US", "12<", "1"],
  ["ja", "202405<", "2024/0"],
  ["cs", "31. 12.<", "31. 1"],
])("typing in %s %s gives %s", (locale, keys, expected) => {
  // Each key edits what the previous call returned, including delimiters it put in.
  const text = [...keys].reduce((before, key) => {
    const edit =
      key === "<"
        ? { before, after: before.slice(0, -1), inputType: "deleteContentBackward" }
        : { before, after: before + key, inputType: "insertText" };
    return adjustDelimiters(edit, setUpLocaleObject(locale), false);
  }, "");
  expect(text).toBe(expected);
});

test.each([
  ["en", "", " 12/25/2024", "insertFromPaste", false],
  ["en-GB", "31/12/2024, 5:30 p", "31/12/2024, 5:30 pm", "insertText", true],
  // Without the last digit, it would be 17:03.
  ["fr", "31/12/2024, 17:3", "31/12/2024, 17:30", "insertText", true],
])("a text in %s that is too long keeps its end: %j, %j", (locale, before, after, inputType, withTime) => {
  // The pasted text has 11 characters with its leading space; a cut at 10 would lose the final 4.
  expect(adjustDelimiters({ before, after, inputType }, setUpLocaleObject(locale), withTime)).toBe(after);
});
