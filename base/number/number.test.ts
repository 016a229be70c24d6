import { expect, test } from "vitest";
import {
  digitsOrText,
  numberProblem,
  readDigits,
  shortDigits,
  typedWhole,
  withoutUnit,
  writeDigits,
} from "./index.ts";

test.each<[typed: string, locale: string, digits: string | undefined]>([
  ["9,223,372,036,854,775,807", "en", "9223372036854775807"],
  ["-0.50", "en", "-0.50"],
  ["\u22120,50", "sv", "-0.50"],
  ["1,5", "en", undefined],
  ["5,12.00", "en", undefined],
  ["12,34,567", "en-IN", "1234567"],
  [".5", "en", "0.5"],
  ["12.", "en", "12"],
  [".", "en", undefined],
  ["12-5", "en", undefined],
  ["", "en", undefined],
  ["1E-7", "en", "1e-7"],
  ["\uff11\uff12\uff0c\uff15\uff10\uff10\uff0e\uff15", "ja", "12500.5"],
  ["\uff0d\uff11", "ja", "-1"],
  ["١٬٢٥٠٫٥٠٠", "ar-JO", "1250.500"],
  ["۱٫۵", "de", "1.5"],
  ["१२,३४,५६७", "mr", "1234567"],
  ["1.234,50", "de-AT", "1234.50"],
  ["2.500", "fr-CH", "2.500"],
  ["103.507", "pt-PT", "103507"],
])("%j typed in %s reads as %j", (typed, locale, digits) => {
  expect(readDigits(typed, locale)).toBe(digits);
});

test.each("en de de-AT de-CH es fr sv fi hr he ar-EG fa hi".split(" "))("reads what %s writes", (locale) => {
  const written = writeDigits("-1234567.5", { decimals: 2, locale });
  expect(readDigits(written, locale)).toBe("-1234567.50");
});

test.each([
  ["1903", {}, "1903"],
  ["19030", {}, "19,030"],
  ["1903", { decimals: 2 }, "1,903.00"],
])("%s with %j is written %s", (digits, writing, written) => {
  expect(writeDigits(digits, { ...writing, locale: "en" })).toBe(written);
});

test("a refused text is never taken for digits", () => {
  const held = digitsOrText("2.500", "sv");
  expect(held).toMatch(/^2\.500/);
  expect([Number(held), numberProblem(held, { hasDecimal: true })]).toEqual([Number.NaN, expect.any(String)]);
  expect(digitsOrText(held, "de")).toBe("2500");
});

test("an amount may have the code or the sign of its own currency", () => {
  const typed = ["1,250.50 EUR", "\u20ac1,250.50", "$1,250.50"];
  expect(typed.map((text) => readDigits(withoutUnit(text, "EUR"), "en"))).toEqual([
    ...["1250.50", "1250.50", undefined],
  ]);
  expect(withoutUnit("30 days", "days")).toBe("30 ");
  expect(["1,050,000원", "1,050,000円"].map((text) => readDigits(withoutUnit(text, "KRW"), "ko"))).toEqual([
    ...["1050000", undefined],
  ]);
  const copied = ["11.188,59 \u20ac\n", "-$ 5,00", "R\u00a09\u00a0999,99", "250,00 kr", "5\u20ac50"];
  expect(copied.map((text) => readDigits(withoutUnit(text), "de"))).toEqual([
    ..."11188.59 -5.00 9999.99 250.00".split(" "),
    undefined,
  ]);
  expect(readDigits(withoutUnit("85,25 грн."), "uk")).toBe("85.25");
  expect(withoutUnit("85 EUR")).toBe("85 EUR");
});

test("digits lose the zeros that say nothing", () => {
  expect(["12.50", "12.0", "100", "-0.0", "1.50e-7", "abc0"].map(shortDigits)).toEqual([
    ..."12.5 12 100 0 1.5e-7 abc0".split(" "),
  ]);
});

test("a whole number may have groups, a fraction or words after it", () => {
  expect(["10.000", "-2,7", "7 Tage", "١٤ يوم", "bald"].map((typed) => typedWhole(typed, "de"))).toEqual([
    ...[10_000, -2, 7, 14, undefined],
  ]);
});
