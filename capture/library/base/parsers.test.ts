/*
 * Checks how masks, numbers and dates are read from text and written back, mostly as tables with
 * one case per row. The number and date rows name their culture, so the results don't hang on the
 * machine's language. An expected `undefined` means that the parser must refuse the text rather
 * than guess.
 */
import { expect, test } from "vitest";
import { DateParser } from "./date-parser.ts";
import { DatePartOrderStep, LocaleDateOrderStep, MonthNameStep } from "./date-steps.ts";
import { MaskParser, maskToRegExp } from "./mask.ts";
import { localizeNumberText, NumberParser } from "./number-parser.ts";

// Each mask has one text that fits and one that just misses. A backslash makes the next character
// a literal: in "0\\*" the star no longer repeats the digit, so "55" fails. The dot stands for
// itself, which "0x5*" proves.
test.each([
  ["000-00", false, "123-45", "12345"],
  ["000-00", true, "12345", "123-45"],
  ["A*", false, "abc1", "a-c"],
  ["(L*", false, "(äb", "(a1"],
  ["\\0.0\\*", false, "0.5*", "0x5*"],
  ["0\\*", true, "5", "55"],
])("the mask %s (without literals: %s) takes %s but not %s", (mask, omitLiterals, good, bad) => {
  expect([good, bad].map((text) => maskToRegExp(mask, omitLiterals).test(text))).toEqual([true, false]);
});

test("a mask adds or drops its literals, and an expression formats", () => {
  expect(new MaskParser("(00) 0*", true).parse("12345")).toBe("(12) 345");
  expect(new MaskParser("00-0", false).parse("12-3")).toBe("123");
  expect(new MaskParser("(\\d)[ -](\\d)", "$1-$2").parse("1 2")).toBe("1-2");
  expect(new MaskParser("(", "").parse("(")).toBeUndefined();
});

// A separator foreign to the culture passes only where its meaning is plain. German "12.50" can't
// be grouped thousands, so it is 12.5, while French "1.234" could be either and is refused. Groups
// must also be well formed: "5 10" and "0,125" fail.
test.each([
  ["de-DE", "1.234,5", 1234.5],
  ["de-DE", "12.50", 12.5],
  ["fr-FR", "-1\u00a0234 567,5", -1234567.5],
  ["en-IN", "12,34,567", 1234567],
  ["de-DE", "3\u2009825,21", 3825.21],
  ["en-US", "3\u202f825", 3825],
  ["en-US", "1'234.5", 1234.5],
  ["de-DE", "1'234.5", 1234.5],
  ["en-GB", "1.234,50", 1234.5],
  ["de-CH", "1’234.5", 1234.5],
  ["de-DE", "5 10", undefined],
  ["en-US", "0,125", undefined],
  ["fr-FR", "1.234", undefined],
  ["de-CH", "1,234", undefined],
  ["fr-FR", "12.5", 12.5],
  ["ar-EG", "١٢٫٥", 12.5],
  ["en-US", "1,5", undefined],
  ["en-US", "1E5", undefined],
  ["en-US", "", undefined],
])("%s reads the number %s", (culture, text, number) => {
  expect(new NumberParser("", false, culture).parse(text)).toBe(number);
});

test("a number that a double would round keeps its digits", () => {
  const parser = new NumberParser("", false, "de-DE");
  // 0.1 comes back as a number. Doubles near 3.4e17 lie 64 apart, so the second text can't be held
  // exactly and returns as digits, without its leading zeros.
  const texts = ["0,1", "00340123450000000018", "12.345.678.901.234.567,89", "viel"];
  expect(texts.map((text) => parser.parseExactly(text))).toEqual([
    0.1,
    "340123450000000018",
    "12345678901234567.89",
    undefined,
  ]);
});

test("numbers are written for a culture", () => {
  // Both separators change places, so the result still has its group separator and isn't yet
  // something that `Number` could read.
  expect(localizeNumberText("1.234,5", true, "de-DE")).toBe("1,234.5");
  expect(
    ["N2", "F0", "0.0#", ""].map((format) => new NumberParser(format, false, "de-DE").format(1234.5)),
  ).toEqual(["1.234,50", "1235", "1234,5", "1234,5"]);
});

// The steps bring a numeric date into month, day, year order and complete the century; for en-US
// only the year changes. In the last check just the first "March" is converted and comes back in
// its short form, the second stays.
test("the date steps order a text", () => {
  expect(
    ["fr-FR", "en-GB", "en-US"].map((culture) => new LocaleDateOrderStep().process("05/03/24", culture)),
  ).toEqual(["03/05/2024", "03/05/2024", "05/03/2024"]);
  expect(new DatePartOrderStep().process("2024/MM03/15")).toBe("2024/MM3/15");
  expect(new MonthNameStep(true).process(new MonthNameStep().process("5 March, March"))).toBe("5 mar, March");
});

test.each([
  ["dd/MM/yyyy HH:mm", "en-US", "05/03/2024 14:30", 14.5],
  ["h:mm tt (MM.dd.yy)", "de-DE", "2:30 PM (03.05.24)", 14.5],
  ["dd-MMM-yy", "hu", "05-márc.-24", 0],
  ["dddd, d MMMM yyyy", "ja-JP", "火曜日, 5 3月 2024", 0],
  ["o", "en-US", "2024-03-05T14:30:00.0000000", 14.5],
])("the format '%s' in %s reads what it writes", (format, culture, text, hours) => {
  const parser = new DateParser(format, culture);
  // Month 2 is March. The hours go in as minutes, so 14.5 becomes 870 and gives 14:30; formats
  // without a time expect midnight.
  const date = new Date(2024, 2, 5, 0, hours * 60);
  expect([parser.format(date), parser.parse(text)]).toEqual([text, date]);
});

// With no format the culture sets the order, unless the numbers rule it out: 25 can't be a month,
// so "25/03/2024" is read day first even in en-US. February 30 must not roll over into March, and
// the last fraction of a second before midnight must not round up to the next day.
test.each([
  ["", "en-US", "05/03/24", "2024-05-03"],
  ["", "de-DE", "05.03.24", "2024-03-05"],
  ["", "de-DE", "05.03.85", "1985-03-05"],
  ["dd.MM.yy", "de-DE", "05.03.85", "1985-03-05"],
  ["", "en-US", "2024/03/05", "2024-03-05"],
  ["", "de-DE", "2024/03/05", "2024-03-05"],
  ["", "en-US", "25/03/2024", "2024-03-25"],
  ["", "en-US", "March 5, 2024", "2024-03-05"],
  ["", "de-DE", "5. März 2024", "2024-03-05"],
  ["dd/MM/yyyy", "en-US", "05/03/2024", "2024-03-05"],
  ["ddMMyy", "en-US", "050324", "2024-03-05"],
  ["dd/MM/yyyy", "en-US", "2024-03-05T23:30:00Z", "2024-03-05"],
  ["o", "en-US", "2024-03-05T23:59:59.9999999", "2024-03-05"],
  ["", "en-US", "02/30/2024", undefined],
  ["", "en-US", "1200", undefined],
  ["", "de-DE", "3.4.202", undefined],
  ["", "sv-SE", "3.4.0026", undefined],
])("the format '%s' in %s reads the date %s", (format, culture, text, expected) => {
  const date = new DateParser(format, culture).parse(text);
  // Formats in local time, as the parser builds its dates; `toISOString` would convert to UTC and
  // could show the neighboring day. `date &&` lets `undefined` through for the refused texts.
  expect(date && DateParser.roundTrip.format(date).slice(0, 10)).toBe(expected);
});
