/*
 * Runs the locale manager against a stubbed `fetch` and the notification manager against a fake
 * clock. Both tests judge by what comes out: translated texts, the number of requests and the text
 * in the page.
 */
import { afterEach, expect, test, vi } from "vitest";
import { EditorLocaleManager } from "./locale-manager.ts";
import { NotificationManager } from "./notifications.ts";

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test("a text comes from the locale, else from English; a locale without a file is refused and not fetched again", async () => {
  const files: Record<string, object> = { en: { Save: "Store" }, de: { "Hi {{name}}": "Hallo {{name}}" } };
  const fetch = vi.spyOn(window, "fetch").mockImplementation(async (address) => {
    const file = files[/^x\/locales\/ui-richtext-editor\.(.+)\.json$/.exec(String(address))?.[1] ?? ""];
    return file ? Response.json(file) : new Response("", { status: 404 });
  });
  for (const level of ["warn", "error"] as const) vi.spyOn(console, level).mockImplementation(() => {});
  const locales = new EditorLocaleManager("en", "x/");
  await locales.initialize();
  // The calls overlap, yet "de" stays current whichever ends last, because the 404 leaves "xx"
  // with an empty table.
  await Promise.all(["de", "xx"].map((code) => locales.setLocale(code)));
  await locales.setLocale("xx");
  // One request each for "en", "de" and "xx"; the second "xx" finds its empty table.
  expect(fetch).toHaveBeenCalledTimes(3);
  // As a plain replacement string, "$&" would insert the matched placeholder.
  expect(locales.translate("Hi {{name}}", { name: "$&" })).toBe("Hallo $&");
  expect(locales.translate("Save")).toBe("Store");
  expect(locales.translate("constructor")).toBe("constructor");
});

test("notifications show text, share a container and leave after three seconds", () => {
  vi.useFakeTimers();
  const manager = NotificationManager.getInstance();
  const shown = () =>
    [...document.querySelectorAll(".notification-container")].map((list) => list.textContent);
  manager.error("<b>a</b>");
  manager.info("b", { duration: 0 });
  // 3000 ms on show plus 300 ms sliding out end at 3300.
  vi.advanceTimersByTime(3299);
  expect(shown()).toEqual(["<b>a</b>b"]);
  vi.advanceTimersByTime(1);
  expect(shown()).toEqual(["b"]);
  manager.clearAll();
  vi.advanceTimersByTime(300);
  expect(shown()).toEqual([]);
});
