/*
 * Runs the rule checker on small sources, given as text by path, and compares only the names of
 * the rules it reports. The folders are judged by the real table of layers, so changing an order
 * or an import list there can turn a case around. Rules about a single import are checked with one
 * file each, cycles with several.
 */
import { expect, test } from "vitest";
import { findViolations } from "./rules.mjs";

/**
 * Takes the first name in brackets: "[known folders] shell/extras/ isn't in …" gives "known
 * folders". A message without brackets would throw here.
 */
const rulesBrokenBy = (sources) => findViolations(sources).map((message) => message.match(/\[(.+?)\]/)[1]);

// With undefined, the import must be allowed. Empty text suffices for an unknown folder, which is
// reported before any import is read.
test.each([
  ["perspectives/process/a.ts", 'import { a } from "#perspectives/content"', "isolation"],
  ["perspectives/process/a.ts", 'import { a } from "../content/index.ts"', "isolation"],
  ["perspectives/services/risk/a.ts", 'import { a } from "../capture/upload/b.ts"', "isolation"],
  ["perspectives/services/clients/risk/a.ts", 'import { a } from "../../risk/b.ts"', "isolation"],
  ["perspectives/services/risk/a.ts", 'import { a } from "../clients/risk/index.ts"', undefined],
  ["shell/net/a.ts", 'import type { A } from "#shell/widgets"', "order"],
  ["forms/definition/a.ts", 'export * from "#forms/items"', "order"],
  ["sandbox/services/cms/a.ts", 'const a = await import("#sandbox/samples")', "order"],
  ["diagram/plugins/shapes/a.ts", 'import { a } from "../tools/a.ts"', "order"],
  ["capture/widget/api/a.ts", 'import type { A } from "../frame/a.ts"', "order"],
  ["sandbox/kernel/a.ts", 'import { a } from "../../base/id/index.ts"', "layers"],
  ["modelers/kit/a.ts", 'import "#modelers/frame"', "layers"],
  ["host/server/a.ts", 'import { a } from "#shell/desktop"', "layers"],
  ["base/id/a.ts", 'new URL("../../shell/net/worker.ts", import.meta.url)', "layers"],
  ["reports/list/a.ts", 'import { a } from "#shell/net"', "known folders"],
  ["shell/extras/a.ts", "", "known folders"],
  ["diagram/plugins/extras/a.ts", "", "known folders"],
  ["sandbox/services/cms/a.ts", 'import { a } from "../storage/files.ts"', "doors"],
  ["diagram/core/a.ts", 'import { a } from "#diagram/testing"', "test code"],
  ["host/server/a.ts", 'import type { A } from "#shell/desktop"', undefined],
  ["diagram/plugins/tools/a.ts", 'import { a } from "../shapes/a.ts"', undefined],
  ["capture/widget/element.ts", 'import { a } from "./frame/a.ts"', undefined],
  ["base/id/a.ts", 'import texts from "#locales/de.json"', undefined],
  ["shell/net/a.test.ts", 'import { a } from "#shell/widgets"', undefined],
])("%s: %s breaks the rule %s", (file, source, rule) => {
  // The whole list is compared, so a second message fails the case, too.
  expect(rulesBrokenBy({ [file]: source })).toEqual(rule ? [rule] : []);
});

test("finds a cycle between folders whose files form none", () => {
  const sources = {
    "diagram/core/a.ts": 'import { b } from "#diagram/view"',
    "diagram/view/b.ts": 'import { c } from "#diagram/shapes"',
  };
  // core → view → shapes has no way back.
  expect(rulesBrokenBy(sources)).toEqual([]);
  expect(rulesBrokenBy({ ...sources, "diagram/shapes/c.ts": 'import "#diagram/core"' })).toEqual(["cycles"]);
  // Paths are cut at the first folder that differs, so dates/order counts as dates: dates → text →
  // dates. The type import counts, too.
  const deep = {
    "capture/engines/norm/dates/a.ts": 'import { b } from "../text/b.ts"',
    "capture/engines/norm/text/b.ts": 'import type { C } from "../dates/order/c.ts"',
  };
  expect(rulesBrokenBy(deep)).toEqual(["cycles"]);
});
