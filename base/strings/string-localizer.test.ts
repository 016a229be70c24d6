/*
 * Runs `StringLocalizer` against a stubbed `fetch` to check which locale's strings end up in use,
 * after fallbacks and when loads overlap. English built-in strings and the default locale "fr"
 * apply throughout.
 */
import { afterEach, expect, test, vi } from "vitest";
import { StringLocalizer } from "./string-localizer.ts";

afterEach(() => void vi.unstubAllGlobals());

function createLocalizer(files: Record<string, string | Promise<string>>) {
  const fetch = vi.fn(async (file: string) => {
    // Awaiting the entry lets a test pass a promise for a slow file; a locale without an entry
    // gets a 404.
    const yes = await files[file.replace(/^ui\/locales\/app\.(.*)\.json$/, "$1")];
    return yes ? Response.json({ answers: { yes } }) : new Response("", { status: 404 });
  });
  vi.stubGlobal("fetch", fetch);
  const localizer = new StringLocalizer("app", { answers: { yes: "Yes", no: "No" } });
  localizer.setLocalisationFolder("ui");
  localizer.setDefaultLocale("fr");
  const load = (locale: string) => {
    localizer.setCurrentLocale(locale);
    return localizer.getLocalisationFile();
  };
  return { fetch, load, answers: () => localizer.getLocalisationsForControl("answers") };
}

// The last row has a matching file, but a locale with dots or slashes is never requested, so the
// built-in text remains.
test.each([
  ["de-CH", { de: "Ja", fr: "Oui" }, "Ja"],
  ["de", { fr: "Oui", en: "Yes!" }, "Oui"],
  ["de", { en: "Yes!" }, "Yes!"],
  ["../de", { "../de": "Ja" }, "Yes"],
])("%s with the files %j reads %s, and missing texts in English", async (locale, files, yes) => {
  const { load, answers } = createLocalizer(files);
  await load(locale);
  expect(answers()).toEqual({ yes, no: "No" });
});

test("a load that is overtaken ends with the later locale in use", async () => {
  const slow = new Promise<string>((resolve) => setTimeout(resolve, 10, "Ja"));
  const { load, answers } = createLocalizer({ de: slow, fr: "Oui" });
  // Whichever load settles first, "de" must be in use by then, because the overtaken "fr" waits
  // for it.
  await Promise.race([load("fr"), load("de")]);
  expect(answers().yes).toBe("Ja");
});

test("a slow file doesn't replace a locale chosen later, and is fetched once", async () => {
  const slow = new Promise<string>((resolve) => setTimeout(resolve, 10, "Ja"));
  const { fetch, load, answers } = createLocalizer({ de: slow, fr: "Oui" });
  await Promise.all([load("de"), load("fr")]);
  expect(answers().yes).toBe("Oui");
  await load("de");
  expect(answers().yes).toBe("Ja");
  // One request for each locale: the second load of "de" reuses the first one's result.
  expect(fetch).toHaveBeenCalledTimes(2);
});
