import { expect, test } from "vitest";
import { datePattern, formatTypedDate, readTypedDate } from "./typed-date.ts";

test.each([
  ["en-GB", "3/4/2027", "2027-04-03"],
  ["en-GB", "1/12/2027", "2027-12-01"],
  ["en-GB", "03.04.2027", "2027-04-03"],
  ["en-GB", "03042027", "2027-04-03"],
  ["en-GB", "3 april 2027", "2027-04-03"],
  ["en-GB", "2027-04-03", "2027-04-03"],
  ["en-GB", "3/4/27", ""],
  ["en-GB", "03/04/0027", ""],
  ["en-GB", "31/2/2027", ""],
  ["en-GB", "3 Apr", ""],
  ["en-GB", "3/4/2027 8", ""],
  ["en-US", "1/15/2027", "2027-01-15"],
  ["en-US", "15/1/2027", ""],
  ["de-DE", "3.4.2027", "2027-04-03"],
  ["ja-JP", "20270403", "2027-04-03"],
  ["ar-JO", "٣/٤/٢٠٢٧", "2027-04-03"],
  ["sv-SE", "3.4.2027", "2027-04-03"],
  ["sv-SE", "3/4/2027", ""],
  ["fi-FI", "3 Apr 2027", "2027-04-03"],
  ["fi-FI", "11 Mar 2027", ""],
  ["th-TH", "3/4/2570", "2027-04-03"],
  ["fa-IR", "1406/01/14", ""],
])("in %s, %j is the day %j", (locale, text, day) => expect(readTypedDate(text, false, locale)).toBe(day));

test.each("en-US en-GB de-DE fr-FR es-ES nl-NL ru-RU ja-JP ko-KR ar-AE ar-EG fa-IR th-TH vi-VN".split(" "))(
  "what a field shows in %s can be changed and read back",
  (locale) => {
    for (const month of ["01", "03", "05", "06", "07", "12"]) {
      const day = `2027-${month}-08`;
      expect(readTypedDate(formatTypedDate(day, false, locale), false, locale)).toBe(day);
      for (const time of ["00:05", "12:30", "23:59"]) {
        const moment = new Date(`${day}T${time}`).toISOString();
        expect(readTypedDate(formatTypedDate(moment, true, locale), true, locale)).toBe(moment);
      }
    }
  },
);

test("a moment takes its time in the user's zone, and is at 0:00 without one", () => {
  const moment = new Date(2027, 3, 3, 14, 30).toISOString();
  for (const text of [
    "3/4/2027 14:30",
    "3/4/2027, 2:30 pm",
    "3 Apr 2027, 2:30:00 pm",
    "3/4/2027 2:30 p.m.",
    "14:30 3/4/2027",
    "2027-04-03T14:30",
    moment,
  ])
    expect(readTypedDate(text, true, "en-GB")).toBe(moment);
  for (const half of ["μ.μ.", "μμ", "ΜΜ"])
    expect(readTypedDate(`3/4/2027 2:30 ${half}`, true, "el-GR")).toBe(moment);
  for (const [locale, text] of [
    ["de-DE", "am 3.4.2027 um 14:30 Uhr"],
    ["de-DE", "3.4.2027, 2:30 Uhr nachmittags"],
    ["it-IT", "3/4/2027, 2:30 p. m."],
    ["vi-VN", "2:30 CH 3/4/2027"],
    ["en-GB", "2:30 PM, 3 April 2027"],
    ["zh-CN", "2027年4月3日下午2:30"],
  ] as const)
    expect(readTypedDate(text, true, locale)).toBe(moment);
  expect(readTypedDate("3/4/2027", true, "en-GB")).toBe(new Date(2027, 3, 3).toISOString());
  expect(readTypedDate("12:30 Uhr am 3.4.2027", true, "de-DE")).toBe(
    new Date(2027, 3, 3, 12, 30).toISOString(),
  );
  for (const text of ["3/4/2027 14", "3/4/2027 25:00"]) expect(readTypedDate(text, true, "en-GB")).toBe("");
  expect(datePattern(true, "en-GB")).toBe("dd/mm/yyyy hh:mm");
});
