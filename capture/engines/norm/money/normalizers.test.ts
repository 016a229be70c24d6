/*
 * Runs tables of written numbers through the decimal, amount and currency readers, from the
 * strictest to the most lenient. The first table ties each text to one culture; the later ones let
 * the locale settle only ambiguous texts.
 */
import { expect, test } from "vitest";
import { GetCultureInfos } from "../culture.ts";
import { ParseAmount, ParseCurrency, ParseDecimalInternal } from "./normalizers.ts";

test.each([
  ["1.234,56", "de-DE", 0, "1234.56"],
  ["1,234.5", "en-GB", 0, "1234.5"],
  ["12,5", "en-GB", 1, undefined],
  ["1,234", "de-DE", 0, "1.234"],
  ["1,234", "en-GB", 0, "1234"],
  ["2000", "en-GB", 0, "2000"],
  ["2000.01", "en-GB", 2, undefined],
  ["-", "en-GB", 1, undefined],
])("the decimal %s in %s has the code %i", (text, name, code, value) => {
  // Both bounds are inclusive, so "2000" passes and "2000.01" gives code 2.
  const results = GetCultureInfos([name]).map((culture) => ParseDecimalInternal(text, 0, 2000, culture));
  expect(results.map((result) => [result.code, result.value?.toFixed()])).toEqual([[code, value]]);
});

// "0.125" stays a fraction even in German: it is rewritten as "0.1250", which no comma culture can
// group, so a point culture reads it.
test.each([
  ["EUR 1.234,56", "en-US", "1234.56", "EUR"],
  ["us$ 1,234.56", "en-CA", "1234.56", "USD"],
  ["($1,234.56)", "en-CA", "-1234.56", "CAD"],
  ["1 234,56- kr.", "da-DK", "-1234.56", "DKK"],
  ["CHF 1'234.-", "de-CH", "1234", "CHF"],
  ["1.234,--", "en-US", "1234", undefined],
  ["(R1 234,56)", "en-ZA", "-1234.56", "ZAR"],
  ["₹ 25,00,000/-", "en-IN", "2500000", "INR"],
  ["1,234 567", "en-US", undefined, undefined],
  ["1234,567", "en-US", "1234.567", undefined],
  ["1.234", "de-DE", "1234", undefined],
  ["1.234", "en-US", "1.234", undefined],
  ["0.125", "de-DE", "0.125", undefined],
  ["1234567890123456789012.34", "en-US", "1234567890123456789012.34", undefined],
  ["12 34", "fr-FR", undefined, undefined],
  ["26.11.2025", "de-DE", undefined, undefined],
  ["EUR", "de-DE", undefined, "EUR"],
])("the amount %j in %s is %s", (text, locale, value, currency) => {
  // `toFixed` without an argument keeps all digits, where `toString` would turn the 22-digit
  // amount into exponent notation.
  const { Value, Currency } = ParseAmount(text, [locale]);
  expect([Value?.toFixed(), Currency]).toEqual([value, currency]);
});

test.each([
  ["e u r o", true, "EUR"],
  ["12,50 zł", true, "PLN"],
  ["KES 1,250.50", true, "KES"],
  ["Fr.", true, "CHF"],
  ["EUR 1x", false, "EUR"],
  ["a very long text", false, undefined],
  ["", false, undefined],
])("the currency of %j", (text, Ok, Value) => {
  // `toEqual` treats a missing `Value` like an undefined one, so failures without a currency match
  // too.
  expect(ParseCurrency(text)).toEqual({ Ok, Value });
});
