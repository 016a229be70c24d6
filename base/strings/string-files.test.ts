/*
 * Compares each translation in `locales` with the English file of its family, then checks that the
 * families cover their languages. The folder is relative to the working directory, so the tests
 * must run from its parent.
 */
import { readdirSync, readFileSync } from "node:fs";
import { expect, test } from "vitest";

type Texts = { [key: string]: string | Texts };

/** `{0}`, `{name}`, `{{name}}` or `$$`. */
const placeholder = /\{+\w+\}+|\$\$/g;

const translations = readdirSync("locales").filter((file) => /(?<!\.en)\.json$/.test(file));

test.each(translations)("%s has the keys and placeholders of its English file", (file) => {
  // For example, `viewer.zh-CN.json` is compared with `viewer.en.json`.
  expect(readKeys(file)).toEqual(readKeys(file.replace(/[^.]+\.json$/, "en.json")));
});

const forms = "cs da de es fi fr it ja ko nb nl pl pt sv tr";
const capture = "ar ca cs de es fi fr he hu it ja-JP kk ko-KR nl pl pt ro ru sk sv uk zh-CN";
const viewer = "ar ca cs da de es fi fr he it ja kk ko nl no pl pt ru sv tr uk zh-CN zh-TW";

test.each([
  ["ui-designer", forms],
  ["ui-richtext-editor", forms],
  ["ui-runtime", forms],
  ["pxw", capture],
  ["zrlib", capture],
  ["viewer", viewer],
  ["viewer-markups", viewer],
])("%s has a file for every supported language", (family, locales) => {
  const files = locales.split(" ").map((locale) => `${family}.${locale}.json`);
  // Further files may exist. English can't be listed, as `translations` leaves it out.
  expect(translations).toEqual(expect.arrayContaining(files));
});

function readKeys(file: string): string[] {
  return listKeys(JSON.parse(readFileSync(`locales/${file}`, "utf8"))).sort();
}

/** The path of each group and text, a text's followed by its placeholders. */
function listKeys(texts: Texts, prefix = ""): string[] {
  // Placeholders are sorted because a translation may reorder them: `{1} of {0}` under `pages`
  // gives `pages {0},{1}`.
  return Object.entries(texts).flatMap(([key, value]) =>
    typeof value === "string"
      ? `${prefix}${key} ${value.match(placeholder)?.sort() ?? ""}`
      : [`${prefix}${key}`, ...listKeys(value, `${prefix}${key}.`)],
  );
}
