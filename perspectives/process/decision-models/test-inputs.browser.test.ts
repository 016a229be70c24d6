/*
 * Checks how the rows of a decision's test are made from a model and how edits change them.
 * Loading runs against a fake service that answers by URL, while the two functions for edits get
 * plain rows.
 */
import { expect, test } from "vitest";
import { dataOr } from "#base/result";
import { fakeService } from "#perspectives/process/services/testing";
import { loadInputRows, withDecimals, withSharedValues } from "./test-inputs.ts";

test("a diagram's test starts with the inputs of its root decisions", async () => {
  const inputExpressions = ["number", "boolean", "string"].map((type) => ({ variableId: type, type }));
  const calls = fakeService(({ url }) =>
    url.searchParams.has("key")
      ? { _embedded: { "decision-models": url.searchParams.get("key") === "gone" ? [] : [{ id: "1" }] } }
      : { modelContent: { inputExpressions } },
  );
  const parent = "EncapsulatedDecisionsSection";
  // The edge id splits at its hyphens into "edge", "d1" and "d2", so d2 is a target and no root.
  // That leaves d1 and d3; d4 doesn't count while there are encapsulated decisions.
  const nodes = [
    { id: "d1", parent, resourceId: "a&b", outgoing: [{ id: "edge-d1-d2" }] },
    { id: "d2", parent, resourceId: "second" },
    { id: "d3", parent, resourceId: "gone" },
    { id: "d4", parent: "OutputDecisionsSection", resourceId: "output" },
  ];
  const loaded = await loadInputRows({ drd: { nodes } });
  // The ampersand must arrive as part of the key, which it does only if the key is encoded in the
  // query.
  expect(calls.flatMap(({ url }) => url.searchParams.getAll("key"))).toEqual(["a&b", "gone"]);
  // The three rows come from the first table. The key "gone" finds no model and adds nothing,
  // without failing the load.
  expect(dataOr(loaded, []).map(({ type, value }) => [type, value])).toEqual([
    ["integer", 0],
    ["boolean", false],
    ["string", ""],
  ]);
  // With d4 alone, the output decision takes the place of the roots.
  expect(dataOr(await loadInputRows({ drd: { nodes: nodes.slice(3) } }), [])).toHaveLength(3);
});

test("an input that is an expression asks for its variables", async () => {
  const namesOf = async (variableId: string) =>
    dataOr(await loadInputRows({ inputExpressions: [{ variableId, type: "number" }] }), []).map(
      ({ name }) => name,
    );
  // The operator between spaces splits the text, and "1000000" is dropped because it doesn't start
  // with a letter.
  expect(await namesOf("sumInsured / 1000000")).toEqual(["sumInsured"]);
  // Function names and quoted texts are cut out first; the remaining ".years" starts with a dot
  // and is dropped.
  expect(await namesOf('years and months duration(Start date, date("2027-01-01")).years')).toEqual([
    "Start date",
  ]);
  // A hyphen separates only with spaces around it.
  expect(await namesOf("net-amount - discount")).toEqual(["net-amount", "discount"]);
  for (const name of ["applicant.age", "Valore dell'immobile", "fire/theft", "Größe"])
    expect(await namesOf(name)).toEqual([name]);
});

// The lookup by key succeeds here, but reading the model itself gets a 500.
test("without one of its tables, a diagram has no inputs to offer", async () => {
  fakeService(({ url }) =>
    url.searchParams.has("key") ? { _embedded: { "decision-models": [{ id: "1" }] } } : 500,
  );
  const nodes = [{ id: "d", parent: "EncapsulatedDecisionsSection", resourceId: "a" }];
  expect(await loadInputRows({ drd: { nodes } })).toMatchObject({ ok: false });
});

test("an input that two tables have in common is entered once", () => {
  const row = (name: string, text: string) => ({ name, type: "string", value: text, text, valid: true });
  const before = [row("product", ""), row("region", ""), row("product", "")];
  const texts = (rows: typeof before) => withSharedValues(rows, before).map(({ text }) => text);
  // The other rows keep their identity, so row 0 is recognised as the edited one.
  expect(texts(before.with(0, row("product", "motor")))).toEqual(["motor", "", "motor"]);
  // A row that gets a taken name doesn't empty the others.
  expect(texts(before.with(1, row("product", "home")))).toEqual(["", "home", ""]);
});

test("a number with decimals becomes a double, and what is no number stays as it was typed", () => {
  const typed = (text: string) => ({ name: "ph", type: "integer", value: null, text, valid: false });
  expect(withDecimals([typed("4.42")])).toMatchObject([{ type: "double", value: 4.42, valid: true }]);
  // The row comes back as an integer row, not half converted.
  expect(withDecimals([typed("4,,")])).toEqual([typed("4,,")]);
});
