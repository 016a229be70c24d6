/*
 * Runs the normalizers from outside: `normalize` turns one text into one value, and `locate` picks
 * values with their boxes out of a made-up OCR page. Texts that `Intl` writes are tried first, so
 * the expectations follow the runtime's own locale data, and hand-written tables then cover the
 * odd spellings and the refusals. The last tests cover boxes, several locales, very long input and
 * the custom pattern, which is kept between calls and so depends on their order.
 */
import { expect, test } from "vitest";
import { CustomTesselCaptureSequenceSetup, getInternalNormId, type OcrPage, ZUR } from "./index.ts";

/** Every character is 10 pixels wide, and every line 20 high. */
function page(...lines: string[]): OcrPage {
  // The line break gets a box as well, one column past the text. Lines and columns count from 0,
  // so the fifth character of the second line has left 40 and top 20.
  const characters = lines.flatMap((line, row) =>
    [...`${line}\n`].map((value, column) => ({
      value,
      rectangle: { left: column * 10, top: row * 20, width: 10, height: 20 },
    })),
  );
  return { characters };
}

/**
 * Keeps only the values, in the order of the hits. Tests that need the raw text or the box call
 * `ZUR.locate` themselves.
 */
const locate = (line: string, id: string, locale = "en-US") =>
  ZUR.locate(page(line), 300, 300, `tcNormId${id}`, locale).map(({ value }) => value);

/**
 * Each key becomes a test case, and its currency is the one the amounts are written in. It needn't
 * be the country's own: hu-HU is tried with EUR.
 */
const currencies = {
  "cs-CZ": "CZK",
  "da-DK": "DKK",
  "de-AT": "EUR",
  "de-CH": "CHF",
  "de-DE": "EUR",
  "en-CA": "CAD",
  "en-GB": "GBP",
  "en-IN": "INR",
  "en-US": "USD",
  "es-ES": "EUR",
  "es-MX": "MXN",
  "fi-FI": "EUR",
  "fr-CA": "CAD",
  "fr-FR": "EUR",
  "hu-HU": "EUR",
  "it-IT": "EUR",
  "ja-JP": "JPY",
  "ko-KR": "KRW",
  "nb-NO": "NOK",
  "nl-NL": "EUR",
  "pl-PL": "PLN",
  "pt-BR": "BRL",
  "pt-PT": "EUR",
  "ro-RO": "RON",
  "sv-SE": "SEK",
  "vi-VN": "VND",
  "zh-CN": "CNY",
};

test.each(Object.entries(currencies))(
  "what Intl writes in %s is found and normalized",
  (locale, currency) => {
    for (const dateStyle of ["short", "medium", "long", "full"] as const) {
      for (let month = 1; month <= 12; month++) {
        // Runs from 5 to 27, so it exists in every month and never equals the month. Up to April
        // it is below 13, where a swap of day and month would still give a real date.
        const day = month * 2 + 3;
        // The date is made and written in the same local time zone, so the day can't shift.
        const text = new Intl.DateTimeFormat(locale, { dateStyle }).format(new Date(2025, month - 1, day));
        const [dd, mm] = [day, month].map((part) => String(part).padStart(2, "0"));
        expect(ZUR.normalize(text, "tcNormIdDate", locale).value, text).toBe(`${dd}.${mm}.2025`);
        // The 7 and the 2 around the date must neither join it nor become hits. `locate` writes
        // American dates with the month first, while `normalize` above gives dd.MM.yyyy for en-US
        // too.
        expect(locate(`Ref. 7    ${text}    p. 2`, "Date", locale), text).toEqual([
          locale === "en-US" ? `${mm}/${dd}/2025` : `${dd}.${mm}.2025`,
        ]);
      }
    }
    const format = new Intl.NumberFormat(locale, { style: "currency", currency });
    for (const amount of [0.5, 12.25, -1234.5, 7654321.75, 1234567890.25]) {
      const text = format.format(amount);
      // Rounds as the currency does before adding two decimals: yen have none, so -1234.5 is
      // written as 1,235 with a minus and expected as "-1235.00".
      const expected = Number(amount.toFixed(format.resolvedOptions().maximumFractionDigits)).toFixed(2);
      expect(ZUR.normalize(text, "tcNormIdAmount", locale).value, text).toBe(expected);
      expect(ZUR.normalize(text, "tcNormIdCurrencies", locale).value, text).toBe(currency);
      expect(locate(`Total: ${text} net`, "Amount", locale), text).toEqual([expected]);
    }
  },
);

// Blanks and case in a locale don't matter, "vn" counts as Vietnamese, and a missing or unreadable
// locale still gets a normalizer.
test.each([
  ["Date", " EN-us ", "UsDate"],
  ["Date", "nb-NO", "EnglishDate"],
  ["Date", "vn", "VietnamDate"],
  ["Date", undefined, "EnglishDate"],
  ["Amount", "vi-VN", "AmountGroup3b"],
  ["Floating", "vi-VN", "FloatingGroup1a"],
  ["Amount", "not a locale", "AmountGroup1a"],
])("%s in %j is %s", (id, locale, internal) => {
  expect(getInternalNormId(`tcNormId${id}`, locale)).toBe(`tcNormId${internal}`);
});

// These ids name the internal normalizers directly. What is left out of a result counts as much as
// what is in it: of the six candidates for EnglishDate only 29.02.2024 is a hit, since 2023 had no
// 29 February and April has no 31st.
test.each<[string, string, string[]]>([
  ["AmountGroup1a", "1,234,567.89 -12.5 1,234 EUR12.50 1.123456 12.-", ["1234567.89", "-12.5", "12.00"]],
  ["AmountGroup1a", "(12.50) ($1,250.00) 12.50- £5.00 CR 1-2.50", ["-12.50", "-1250.00", "-12.50", "-5.00"]],
  ["AmountGroup2b", "3    1 234,50- (12,50 EUR) |7,50*", ["-1234.50", "-12.50", "7.50"]],
  ["AmountGroup1b", "1,23,456.78 12", ["123456.78", "12.00"]],
  ["AmountGroup1c", "1,2345,6789.10", ["123456789.10"]],
  ["AmountGroup2b", "3    120,00 and 3 120,00", ["120.00", "3120.00"]],
  ["AmountGroup2c", "1٬234٫56", ["1234.56"]],
  ["AmountGroup2d", "1,234.567,89", ["1234567.89"]],
  ["AmountGroup3b", "1.234", ["1234.00"]],
  ["FloatingGroup1a", "Sol 1O.5l 1.123456 1'000", ["10.51", "1.123456", "1000"]],
  ["FloatingGroup3a", "none", []],
  [
    "CzechDate",
    "1.2.39 2020.03.04 5. 6. 40 srpen 2021",
    ["01.02.2039", "04.03.2020", "05.06.1940", "01.08.2021"],
  ],
  ["EnglishDate", "29.02.2023, 29.02.2024, 31 April 2020, 1.1.1499, 10.12.20.30, v1.2.3", ["29.02.2024"]],
  ["GermanDate", "45. Mai 2020, 12. Mai 12:30, 3. Mrz 2020", ["03.03.2020"]],
  ["UsDate", "Qty 2 March 15 2020", ["03/15/2020"]],
  ["JapaneseDate", "令和元年5月1日", ["01.05.2019"]],
  ["UsPhoneNumber", "555 - 123-4567 or 555 123-4567", ["(555)123-4567"]],
  ["EmailAddress", "an weiß@example.museum!", ["WEISS@EXAMPLE.MUSEUM"]],
  ["Url", "see https://www.example.org/a", ["https://www.example.org"]],
  ["Percent", "VAT 7,5 % or 5-7%", ["7.5", "7"]],
  ["Currencies", "try 10 ft KR87654321 (EUR) or 12.50$", ["EUR", "USD"]],
])("%s finds in %j the values %j", (id, line, values) => {
  expect(locate(line, id)).toEqual(values);
});

test("a hit has the text and the box of what stands on the page, whatever the replacements did", () => {
  const hits = ZUR.locate(
    page("Rechnung", "Große Straße, 3. März 2021 bis"),
    300,
    300,
    "tcNormIdDate",
    "de-DE",
  );
  // The date starts at column 14 of the second line and has 12 characters, hence left 140 and
  // width 120. In upper case the two ß before it become SS, so a position counted there would be
  // 160.
  expect(hits).toEqual([
    {
      value: "03.03.2021",
      rawValue: "3. März 2021",
      rectangle: { left: 140, top: 20, width: 120, height: 20 },
    },
  ]);
  expect(ZUR.locate(undefined, 300, 300, "tcNormIdDate", "de-DE")).toEqual([]);
});

// A text that is nothing but a date comes out as dd.MM.yyyy, even for "en_us". With words around
// it, the date takes the form of the first locale, though a later one may be needed to read it:
// 26.11.2025 becomes 11/26/2025.
test.each<[string, string, string[], string | undefined]>([
  ["due 26.11.2025 net", "Date", ["en-US", "de-DE"], "11/26/2025"],
  ["due 11/26/2025 net", "Date", ["de-DE", "en-US"], "26.11.2025"],
  ["01.02.2020", "Date", [" de-de "], "01.02.2020"],
  ["01/02/2020", "Date", ["en_us"], "02.01.2020"],
  ["30.02.24", "Date", ["de-DE"], undefined],
  ["12€50", "Amount", ["fr-FR"], undefined],
  ["26.11.202", "Amount", ["de-DE"], undefined],
  ["Preis 12,-- EUR", "Amount", ["de-DE"], "12.00"],
  ["１，２３４円", "Amount", ["ja-JP"], "1234.00"],
  ["1 250,50 дин", "Amount", ["de-DE"], "1250.50"],
  ["1 234,5", "Floating", ["de-DE"], "1234.5"],
  ["Soll 5", "Floating", ["de-DE"], "5"],
  ["0,125", "Floating", ["en-US"], undefined],
  ["sum 12.00 net", "Amount", ["de-DE"], "12.00"],
  ["rate 12.00%", "Amount", ["de-DE"], undefined],
  ["Sol", "Floating", ["ja-JP"], undefined],
  ["anything", "Unknown", ["en-US"], "anything"],
])("%j normalized as %s in %j is %j", (text, id, locales, value) => {
  const result = ZUR.normalize(text, `tcNormId${id}`, locales[0], locales);
  // Here undefined stands for a failed result, whereas an unknown id succeeds and hands the text
  // back unchanged.
  expect(result.ok ? result.value : undefined).toBe(value);
});

test("the custom sequence has the pattern that was given last", () => {
  CustomTesselCaptureSequenceSetup.buildNormAction(String.raw`PO-(\d+)`, "$1");
  expect(locate("PO-12 and PO-34", "CustomTc")).toEqual(["12", "34"]);
  // The pattern doesn't compile. The call reports that with false and also drops the earlier
  // pattern, so "PO-12" is no longer found.
  expect(CustomTesselCaptureSequenceSetup.buildNormAction("(", "")).toBe(false);
  expect(locate("PO-12", "CustomTc")).toEqual([]);
});

test("very long numbers and lines get an answer", () => {
  for (const id of ["Date", "Amount", "Floating", "Currencies", "EmailAddress", "Percent"]) {
    expect(ZUR.normalize("7".repeat(100_000), `tcNormId${id}`, "de-DE").ok).toBe(false);
  }
  // The line has 300,000 characters, and each of its amounts must be a hit of its own.
  expect(locate("12,50 ".repeat(50_000), "Amount", "de-DE")).toHaveLength(50_000);
});
