import { afterEach, describe, expect, test, vi } from "vitest";
import {
  addUTCOffset,
  buildDatePlaceholder,
  buildNumberPlaceholder,
  formatDate,
  formatValue,
  getDateFromString,
  getFractionDigitsConfig,
  isValidBigint,
  isValidInteger,
  normalizeAndFormatValue,
  setUpLocaleObject,
} from "./index.ts";

const locales = "cs da de en es fi fr it ja ko nb nl pl pt sv tr de-CH en-CA es-US es-CO ar-EG".split(" ");

describe("numbers", () => {
  test.each([
    ["1234.50", "decimal", "en", {}, "1,234.50"],
    ["-0.5", "currency", "de", {}, "-0,5"],
    ["12345678901234567890123.1000", "decimal", "en", {}, "12,345,678,901,234,567,890,123.1000"],
    ["0.25", "decimal", "en", { precision: 2, scale: 2 }, ".25"],
    ["0", "decimal", "en", { precision: 2, scale: 2 }, "0"],
    [1e-7, "decimal", "en", {}, "0.0000001"],
    [1234.123456, "number", "en", {}, "1,234.1235"],
    [1.5, "number", "en", { numbers: { minimumFractionDigits: 6 } }, "1.500000"],
    ["12345678901234567891", "bigint", "de_DE", {}, "12.345.678.901.234.567.891"],
    [1234, "integer", "no locale", {}, "1,234"],
    [1.5, "integer", "en", {}, 1.5],
    ["", "number", "en", {}, ""],
    ["1e999999999", "decimal", "en", {}, "1e999999999"],
    ["1234", "string", "en", {}, "1234"],
  ])("%j as %s in %s with %j shows as %j", (value, dataType, locale, options, shown) => {
    expect(formatValue(value, dataType, locale, options)).toBe(shown);
  });

  test.each([
    ["1.234,50", "decimal", "de", "1234.50"],
    ["1.5", "decimal", "de", "1.5"],
    ["12 500.00", "decimal", "en-ZA", "12500"],
    ["1 234,5", "number", "sv", 1234.5],
    ["  ", "integer", "en", ""],
    ["1,5", "integer", "de", "1,5"],
    ["1,5", "bigint", "de", "1,5"],
    ["0x1F", "number", "en", "0x1F"],
    ["9007199254740993", "integer", "en", "9007199254740993"],
    ["12,345,678,901,234,567,890,123", "numeric", "en", "12345678901234567890123"],
    [" 1,0 ", "string", "en", " 1,0 "],
  ])("%j typed as %s in %s is stored as %j", (typed, dataType, locale, stored) => {
    expect(normalizeAndFormatValue({ dataType }, typed, locale)).toBe(stored);
  });

  test.each([
    ["en-GB", "31/12/2024 5:30 pm", "31/12/2024, 17:30"],
    ["en-GB", "31/12/2024, 12:30AM", "31/12/2024, 00:30"],
    ["en-GB", "31/12/2024 17:30 Uhr", "31/12/2024, 17:30"],
    ["en-GB", "31/12/2024 17:30 pm", undefined],
    ["fi", "31.12.2024 klo 5.30 ip.", "31.12.2024 klo 17.30"],
    ["fi", "31.12.2024 klo 0.30.59 ip", "31.12.2024 klo 12.30"],
    ["de", "31.12.2024 8:30 abends", "31.12.2024, 20:30"],
    ["de", "31.12.2024 um 17:30 Uhr", "31.12.2024, 17:30"],
    ["de", "31.12.2024 – 05.01.2025", undefined],
    ["th", "31/12/2567 17:30", "31/12/2024 17:30 น."],
  ])("where the day has 24 hours, as in %s, %j reads as %j", (locale, typed, read) => {
    expect(getDateFromString(typed, true, locale)?.localeDate).toBe(read);
  });

  test.each(locales)("what %s shows reads back as the same decimal", (locale) => {
    const shown = formatValue("-1234567.50", "decimal", locale);
    expect(normalizeAndFormatValue({ dataType: "decimal" }, shown, locale)).toBe("-1234567.50");
  });

  test("validity tells blanks, fractions and integers that are too long", () => {
    const values = [" ", "12", "1.5", "9007199254740993"];
    expect(values.map((value) => isValidInteger(true, value))).toEqual([false, true, false, false]);
    expect(values.map((value) => isValidBigint(false, value))).toEqual([true, true, false, true]);
  });

  test("a digit count caps the configured fraction digits, unless it is negative", () => {
    const settings = { numbers: { minimumFractionDigits: 3 } };
    expect(Object.values(getFractionDigitsConfig(settings, 2))).toEqual([2, 2]);
    expect(Object.values(getFractionDigitsConfig(settings, -1))).toEqual([4, 3]);
  });

  test("a placeholder shows the digits that fit", () => {
    expect(buildNumberPlaceholder("de", { precision: 9, scale: 2 })).toBe("#.###.###,##");
    expect(buildNumberPlaceholder("en", { precision: 2, scale: 2 })).toBe(".##");
  });
});

describe("dates", () => {
  afterEach(() => vi.unstubAllEnvs());

  test("placeholders and delimiters follow the locale", () => {
    expect(buildDatePlaceholder("date", "en")).toBe("M/D/YYYY");
    expect(buildDatePlaceholder("datetime", "en")).toBe("M/D/YYYY, h:mm AM/PM");
    expect(setUpLocaleObject("en-GB")).toMatchObject({
      placeHolder: "DD/MM/YYYY, hh:mm",
      isMilitaryTime: true,
      dateDelimiter: "/",
      timeDelimiter: ":",
      maxDateLength: 10,
    });
  });

  test.each([
    ["12/31/2024 10:05 p.m.", "12/31/2024, 10:05 PM"],
    ["12/31/2024 10:05:30 PM", "12/31/2024, 10:05 PM"],
    ["1/2/2024, 12:30am", "1/2/2024, 12:30 AM"],
    ["2/29/2024 1:15", "2/29/2024, 1:15 AM"],
    ["\uff12\uff0f\uff13\uff0f\uff12\uff10\uff12\uff14 \uff11\uff1a\uff11\uff15", "2/3/2024, 1:15 AM"],
    ["12-31-2024 1:15", undefined],
    ["2/31/2024 1:15", undefined],
    ["13/1/2024 1:15", undefined],
    ["1/1/24 1:15", undefined],
    ["1/1/202 1:15", undefined],
    ["1/1/2024 13:00 PM", undefined],
    ["1/1/2024 1:60", undefined],
    ["1/1/2024 1:15 XM", undefined],
    ["1/1/2024", undefined],
    ["2/29/2024 12:30", "2/29/2024, 12:30 PM"],
    ["2024-02-29 13:05", "2/29/2024, 1:05 PM"],
  ])("%j reads as %j", (typed, read) => {
    expect(getDateFromString(typed, true, "en-US")?.localeDate).toBe(read);
  });

  test.each("en-GB en-US de fi da sv fr-CA es-MX ja-JP ko-KR".split(" "))(
    "a time may be written as elsewhere in %s",
    (locale) => {
      const day = formatDate(new Date("2024-12-31"), false, locale);
      for (const time of ["17:30", "17.30", "17h30", "5:30 pm"])
        expect(getDateFromString(`${day} ${time}`, true, locale)?.date).toEqual(
          new Date(2024, 11, 31, 17, 30),
        );
      expect(getDateFromString("2024-12-31", false, locale)?.date).toEqual(new Date(2024, 11, 31));
    },
  );

  test.each(locales)("what %s shows reads back as the same time", (locale) => {
    for (const date of [new Date(2024, 11, 31, 22, 5), new Date(2025, 1, 3, 0, 30)])
      expect(getDateFromString(formatDate(date, true, locale), true, locale)?.date).toEqual(date);
  });

  test.each(["Pacific/Kiritimati", "America/Los_Angeles", "Europe/Berlin"])(
    "a day stays that day in %s",
    (zone) => {
      vi.stubEnv("TZ", zone);
      for (const year of [1850, 2024]) {
        const stored = new Date(`${year}-03-01T00:00:00Z`);
        expect(formatDate(stored, false, "en")).toBe(`3/1/${year}`);
        const typed = getDateFromString(`3/1/${year}`, false, "en");
        expect(typed && addUTCOffset(typed.date)).toEqual(stored);
      }
    },
  );
});
