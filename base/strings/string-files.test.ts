import { readdirSync, readFileSync } from "node:fs";
import { expect, test } from "vitest";

type Texts = { [key: string]: string | Texts };

/** `{0}`, `{name}`, `{{name}}` or `$$`. */
const placeholder = /\{+\w+\}+|\$\$/g;

const translations = readdirSync("locales").filter((file) => /(?<!\.en)\.json$/.test(file));

test.each(translations)("%s has the keys and placeholders of its English file", (file) => {
  expect(readKeys(file)).toEqual(readKeys(file.replace(/[^.]+\.json$/, "en.json")));
});

test.each(["ui-designer", "ui-richtext-editor", "ui-runtime"])(
  "%s has a file for every supported language",
  (family) => {
    const locales = "cs da de es fi fr it ja ko nb nl pl pt sv tr".split(" ");
    expect(translations).toEqual(expect.arrayContaining(locales.map((locale) => `${family}.${locale}.json`)));
  },
);

function readKeys(file: string): string[] {
  return listKeys(JSON.parse(readFileSync(`locales/${file}`, "utf8"))).sort();
}

/** The path of each group and text, a text's followed by its placeholders. */
function listKeys(texts: Texts, prefix = ""): string[] {
  return Object.entries(texts).flatMap(([key, value]) =>
    typeof value === "string"
      ? `${prefix}${key} ${value.match(placeholder)?.sort() ?? ""}`
      : [`${prefix}${key}`, ...listKeys(value, `${prefix}${key}.`)],
  );
}
