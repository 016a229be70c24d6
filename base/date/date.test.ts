import { expect, test } from "vitest";
import { formatDateTimes, formatDay, formatDue } from "./format-date.ts";
import { dayOf, isoTime, isWholeDay, localTime, withOwnTime } from "./local-time.ts";

process.env.TZ = "America/New_York";

test("dates are written in the reader's language, and what isn't one as it came", () => {
  expect(formatDateTimes("2025-06-16T13:41:00Z", false, "en-GB")).toBe("16 Jun 2025, 9:41 am");
  expect(formatDateTimes(["2025-06-16T13:41:00Z", ""], true, "en-GB")).toBe("16 Jun 2025, 9:41 am, , ");
  expect(formatDateTimes(null, false)).toBe("");
  // Isolated from the page, whose text runs from left to right.
  expect(formatDay("2025-07-31", "he")).toMatch(/^\u206731 .* 2025\u2069$/);
  for (const text of ["soon", "Claim 12", "05.03.2025", "2025-02-30"]) {
    expect([formatDateTimes(text, false), isoTime(text), localTime(text)]).toEqual([text, "", ""]);
  }
});

test("a day stays the same day west of Greenwich", () => {
  expect(formatDay("2025-07-31", "en-GB")).toBe("31 Jul 2025");
  expect(formatDue("2025-07-31T00:00:00.000Z", "en-GB")).toBe("31 Jul 2025");
  expect(formatDue("2025-07-31T13:41:00.000Z", "en-GB")).toBe("31 Jul 2025, 9:41 am");
  expect(formatDue(withOwnTime(isoTime("2025-07-31T20:00")), "en-GB")).toBe("31 Jul 2025, 8:00 pm");
});

test("midnight in UTC and by the user's clock are days, and other moments have one", () => {
  const dates = ["2025-07-31", "2025-07-31T00:00Z", "2025-07-31T04:00:00.000Z", "2025-07-31T05:00Z", "soon"];
  expect(dates.map(dayOf)).toEqual([...Array(4).fill("2025-07-31"), ""]);
  expect(dates.map(isWholeDay)).toEqual([true, true, true, false, false]);
});

test("a moment survives its way through the field, also while its year is typed", () => {
  expect(localTime("2025-06-11T08:30:00.000Z")).toBe("2025-06-11T04:30");
  expect(isoTime("2025-06-11T04:30")).toBe("2025-06-11T08:30:00.000Z");
  expect(localTime(isoTime("0002-06-11T04:30"))).toBe("0002-06-11T04:30");
  expect(isoTime("")).toBe("");
});
