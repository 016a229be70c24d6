/*
 * Checks the currency list with and without the platform's currency data, by replacing globals for
 * one test at a time.
 */
import { afterEach, expect, test, vi } from "vitest";

async function loadService() {
  // The service keeps its list in a module variable, so each test needs a fresh copy of the
  // module.
  vi.resetModules();
  return (await import("./index.ts")).CurrencyService;
}

afterEach(() => vi.unstubAllGlobals());

test("currencies are labeled in the user's language, in one shared list", async () => {
  vi.stubGlobal("navigator", { language: "de" });
  const { getCurrencyOptions } = await loadService();
  expect(getCurrencyOptions()).toContainEqual({ value: "CHF", label: "CHF - Schweizer Franken" });
  expect(getCurrencyOptions()).toBe(getCurrencyOptions());
});

test("a platform without currency data gets the built-in codes", async () => {
  const { getCurrencyOptions } = await loadService();
  // With an empty `Intl`, constructing `DisplayNames` throws, which leads to the fallback.
  vi.stubGlobal("Intl", {});
  const labels = getCurrencyOptions().map(({ label }) => label);
  expect([new Set(labels).size, labels[0], labels.at(-1)]).toEqual([155, "AED", "ZWL"]);
});
