/*
 * Pins down the date that `ParseDate` reads from a text under one culture, and then how it chooses
 * among several. The table pairs readable spellings with texts that must be refused, and the
 * second test follows the order of cultures.
 */
import { expect, test } from "vitest";
import { ParseDate } from "./date-normalizer.ts";
import { MonthYearReliable } from "./date-text.ts";

// Two rows differ only in what the first number can be: "26/11/25" fails in en-US, because 26 is
// no month but could be a day, while "99-11-26" passes in de-DE, because 99 can only be a year.
test.each([
  ["Thursday 12 March 2020", "en-GB", "12.03.2020"],
  ["12 MARCH 2020 DONNERSTAG", "en-GB", "12.03.2020"],
  ["March 21st, 2020", "de-DE", "21.03.2020"],
  ["the 11th of Sept. 2020", "en-US", "11.09.2020"],
  ["1er février 2026", "fr-FR", "01.02.2026"],
  ["12.XI.2020", "pl-PL", "12.11.2020"],
  ["mar., 4 nov. 2025", "es-ES", "04.11.2025"],
  ["26.11.25", "de-DE", "26.11.2025"],
  ["25-11-26", "sv-SE", "26.11.2025"],
  ["31-Dec-26", "en-CA", "31.12.2026"],
  ["31-Dec-26", "ja-JP", "31.12.2026"],
  ["26. dec. 31.", "hu-HU", "31.12.2026"],
  ["99-11-26", "de-DE", "26.11.1999"],
  ["01022020", "en-US", "02.01.2020"],
  ["20200201", "de-DE", "01.02.2020"],
  ["1 2.0 3.2 0 2 0", "de-DE", "12.03.2020"],
  ["März 2020", "de-DE", "01.03.2020"],
  ["KW 01/21", "de-DE", "04.01.2021"],
  ["CW01/2020", "en-US", "30.12.2019"],
  ["10/2024 KW", "de-DE", "04.03.2024"],
  ["令和2年5月1日", "ja-JP", "01.05.2020"],
  ["平成31年4月30日", "ja-JP", "30.04.2019"],
  ["㋿3年1月2日", "ja-JP", "02.01.2021"],
  ["NGÀY 5 THÁNG 3 NĂM 2021", "vi-VN", "05.03.2021"],
  ["NGÀY (DATE) 5 THÁNG (MONTH) 3 NĂM (YEAR) 2021", "vi-VN", "05.03.2021"],
  ["1/1/1441", "ar-SA", "01.09.2019"],
  ["1/2/1441", "ar-SA", "01.10.2019"],
  ["١/٩/١٤٤٥", "ar-SA", "11.03.2024"],
  ["29/2/2563", "th-TH", "29.02.2020"],
  ["5/1/26", "th-TH", "05.01.2026"],
  ["109/5/1", "zh-TW", "01.05.2020"],
  ["2020년 5월 1일 금요일", "ko-KR", "01.05.2020"],
  ["29.02.2023", "de-DE", ""],
  ["30.02.24", "de-DE", ""],
  ["310425", "de-DE", ""],
  ["26/11/25", "en-US", ""],
  ["3x20", "de-DE", ""],
  ["31 April 2020", "en-GB", ""],
  ["lunedì 11 maggio 2026", "de-DE", ""],
  ["KW 99/21", "de-DE", ""],
  ["12:30:15", "de-DE", ""],
  ["", "de-DE", ""],
])("%j in %s is %j", (text, culture, expected) => {
  // A refused text has an empty `Value`, so the empty expectation also demands that `Ok` is false.
  expect(ParseDate(text, [culture])).toMatchObject({ Ok: expected !== "", Value: expected });
});

test("the first culture that reads a date wins, and the result says how it was read", () => {
  const read = (text: string) => {
    // "xx-YY" is no known locale and is skipped, so en-US is the first culture tried.
    const { Value, Endian, Unit, UsedCulture } = ParseDate(text, ["xx-YY", "en-US", "de-DE"]);
    return [Value, Endian, Unit, UsedCulture?.name];
  };
  // German gives 1 February, 30 days from the American 2 January. A later culture needs a lead of
  // more than 363 days, so today's date can't change the winner.
  expect(read("01/02/2020")).toEqual(["02.01.2020", "MDY", undefined, "en-US"]);
  expect(read("13/02/2020")).toEqual(["13.02.2020", "DMY", undefined, "de-DE"]);
  expect(read("2020-02-13")).toEqual(["13.02.2020", "YMD", undefined, "en-US"]);
  expect(read("Mai 2020")).toEqual(["01.05.2020", "unknown", "month", "de-DE"]);
  // Day 1 could also be a month, so only the year, which stands in the text, is certain.
  expect(MonthYearReliable({ year: 2020, month: 2, day: 1 }, "1.2.2020")).toEqual({
    monthReliable: false,
    yearReliable: true,
  });
});
