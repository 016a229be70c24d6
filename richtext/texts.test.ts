import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import english from "#locales/ui-richtext-editor.en.json" with { type: "json" };
import { ChartTypeTable } from "./charts/chart-tables.ts";
import { viewports } from "./plugins/responsive/viewports.ts";

/** A call of `t` whose first argument is a string literal. */
const translatedLiteral = /\bt\(\s*(["'])((?:\\.|(?!\1).)*)\1/g;

function textsInSources(): string[] {
  return readdirSync(import.meta.dirname, { recursive: true, encoding: "utf8" })
    .filter((path) => path.endsWith(".ts") && !/test|bench|sample/.test(path))
    .flatMap((path) => [...readFileSync(join(import.meta.dirname, path), "utf8").matchAll(translatedLiteral)])
    .map(([, , text = ""]) => text.replace(/\\(["'])/g, "$1"));
}

test("the English file lists exactly the texts that the editor translates", () => {
  const texts = new Set([
    ...textsInSources(),
    ...Object.values(ChartTypeTable).map(({ name }) => name),
    ...Object.values(viewports).flatMap(({ label, shortLabel, description }) => [
      label,
      shortLabel,
      description,
    ]),
  ]);
  expect(Object.keys(english).sort()).toEqual([...texts].sort());
});
