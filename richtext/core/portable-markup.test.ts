/*
 * Runs `isAmount` over rows of a locale, texts it accepts and texts it refuses.
 */
import { expect, test } from "vitest";
import { isAmount } from "./portable-markup.ts";

// In "en", "1,5" fails because a grouping comma needs three digits after it.
test.each([
  ["en", ["480", "-1,234.50", "0.5", "€ 12.30", "-€1,234.50", "19 %"], ["1,5", "12.12.2026"]],
  ["de", ["1.234,50 €", "0,5", "2026"], ["3.4", "1,234.50"]],
  ["en", [], ["007", "-07", "123456789012", "1E5", "=1+1", "+4940123456", "3-4", "3/4", "1.2.3"]],
])("a spreadsheet program reads in %s as amounts %j, but not %j", (locale, amounts, texts) => {
  const areAmounts = [...amounts, ...texts].map((text) => isAmount(text, locale));
  expect(areAmounts).toEqual([...amounts.map(() => true), ...texts.map(() => false)]);
});
