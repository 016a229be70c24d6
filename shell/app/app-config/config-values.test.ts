/*
 * Checks how a configuration is turned into form values and back, how its changes are counted and
 * merged, and which addresses are refused. The cases start from the default configuration.
 */
import { expect, test } from "vitest";
import { defaultConfig, mergeConfig } from "#shell/config";
import { mergeEdits } from "#shell/widgets";
import {
  checkDocument,
  checkSetting,
  joinTabs,
  listChanges,
  splitTabs,
  toConfig,
  toValues,
} from "./config-values.ts";

const original = toValues(defaultConfig);
const [browse, search, ...otherTabs] = defaultConfig.library.tabs;
/**
 * Only the displayed texts differ. The names stay, so the tabs count as edited and not as
 * reordered.
 */
const renamed = [{ ...browse, display: "A" }, { ...search, display: "B" }, ...otherTabs];

test.each([
  ["two renamed tabs", { "library.tabs": renamed }, 2],
  ["a moved tab", { "library.tabs": [search, browse, ...otherTabs] }, 1],
  [
    "two settings typed as JSON",
    { document: { ...defaultConfig, debug: { enabled: false }, admin: { enabled: true } } },
    2,
  ],
  ["a setting that the JSON takes back", { "admin.enabled": true, document: defaultConfig }, 0],
])("counts the changes of %s", (_, edits, count) => {
  // The edits lie over all original values, as in the form. A moved tab counts once, as a change
  // of the order.
  expect(listChanges(original, { ...original, ...edits }, defaultConfig)).toHaveLength(count);
});

// Both start from browse, search. One renames browse; the other renames search and puts it first.
// The result takes the order from the second and the new texts from both.
test("two people change two tabs and the order, and all of it stays", () => {
  const edit = (...tabs: object[]) => splitTabs({ ...original, "library.tabs": tabs });
  const [first, second] = renamed as [object, object];
  const own = edit(first, search ?? {}, ...otherTabs);
  const theirs = edit(second, browse ?? {}, ...otherTabs);
  const { values, contested } = mergeEdits(splitTabs(original), own, theirs);
  expect(contested).toEqual([]);
  expect(joinTabs(values)).toEqual({ ...original, "library.tabs": [second, first, ...otherTabs] });
});

test("entries that are no perspectives are kept, and not listed", () => {
  const config = mergeConfig({ ...defaultConfig, note: null, version: "2" }, defaultConfig);
  expect(toValues(config).order).toEqual(original.order);
  expect(toConfig(toValues(config), defaultConfig)).toEqual(config);
});

test("an address is checked before it is saved, in both views", () => {
  const check = (address: string) => [
    checkSetting("library.css_private_url", address, defaultConfig),
    checkDocument({ library: { css_private_url: address } }, defaultConfig),
  ];
  // Two addresses in two views make four results. Below, "example.com:8443" parses as a URL with
  // the scheme "example.com:", so only the test for http or https refuses it.
  expect(["", "https://css.example"].flatMap(check)).toEqual(Array(4).fill(undefined));
  expect(["not a url", "example.com:8443"].flatMap(check)).toEqual(
    Array(4).fill(expect.stringContaining("must be an address")),
  );
});
