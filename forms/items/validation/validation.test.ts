/*
 * Runs form validation end to end through a test form: each case builds a schema with data,
 * commits or validates, and compares the errors left on the form. Most expectations are whole
 * ordered lists, so an extra, missing or moved error fails the case. Commits matter as much as
 * explicit validation, because a changed value must also refresh errors on the values that depend
 * on it.
 */
import { expect, test } from "vitest";
import type { JsonSchema } from "#forms/definition";
import { ROW_ID } from "#forms/protocol";
import { createTestForm } from "../testing/test-form.ts";

const short: JsonSchema = { type: "string", qvMaxLength: 1 };
const tooLong = "must NOT be longer than 1 character";

test("problems reach properties with odd names, and single entries", async () => {
  // `type` has to follow the spread, or "string" from `short` would win. The length limit then
  // sits on the list, yet it is the entries that are measured: "x" passes and "xx" at index 1
  // fails.
  const phones = { ...short, type: "array", items: { type: "string" }, qvFormat: { repeating: true } };
  const form = createTestForm({
    schema: { properties: { "2fa": short, "a/b": short, 7: short, phones } },
    data: { "2fa": "xx", "a/b": "xx", 7: "xx", phones: ["x", "xx"] },
  });
  await form.validate();
  expect(form.errors()).toEqual(["2fa", "7", "a/b", "phones 1"].map((place) => `${place}: ${tooLong}`));
  expect(await form.read("phones", { repeatIndex: 0 })).not.toHaveProperty("errors");
  expect(await form.read("phones", { repeatIndex: 1 })).toHaveProperty("errors.repeatIndex", 1);
});

test("a change re-checks the properties and columns whose constraints read it", async () => {
  const components = [{ type: "property", value: "limit" }];
  const constraint = { type: "feel", expression: "? <= data.limit", message: '"is too big"', components };
  const amount = { type: "integer", qvExpressions: { constraints: { constraint } } };
  const lines = { type: "array", items: { $ref: "line" } };
  const form = createTestForm({
    schema: { properties: { limit: { type: "integer" }, amount, lines } },
    additionalSchemas: [{ $id: "line", properties: { amount, lines } }],
    data: { limit: 9, amount: 5, lines: [{ [ROW_ID]: "r1", amount: 5 }] },
  });
  // With the limit at 4, both amounts of 5 break `? <= data.limit`, though neither was edited. At
  // 5 they fit again.
  await form.commit("limit", 4);
  expect(form.errors()).toEqual(["amount: is too big", "lines.amount r1: is too big"]);
  // `validateDependents` sends this command after validating a column, and sends none for a path
  // outside a grid such as `amount`.
  expect(form.commands.at(-1)).toMatchObject({ type: "validateColumn", columnPropertyPath: "lines.amount" });
  await form.commit("limit", 5);
  expect(form.errors()).toEqual([]);
});

test("a late answer about an older value shows no error", async () => {
  const form = createTestForm({ schema: { properties: { code: short } } });
  const ask = form.manager.postMessageToClient;
  let newer: Promise<unknown> | undefined;
  form.manager.postMessageToClient = async (message) => {
    // Restoring the real function first lets the nested commit below get its own answer instead of
    // re-entering this stub.
    form.manager.postMessageToClient = ask;
    const answer = await ask(message);
    // The answer for "xx" is already in hand when "y" replaces it, so `askForProblems` must notice
    // the newer revision and ask again.
    newer = form.commit("code", "y");
    await newer;
    return answer;
  };
  await form.commit("code", "xx");
  // Proves that the stub ran; otherwise the check for no commands could pass without any race.
  expect(newer).toBeDefined();
  expect(form.commands.filter(({ type }) => type === "validate")).toEqual([]);
});

test("conditional clauses follow their conditions and don't undo each other", async () => {
  const when = (name: string, then: JsonSchema): JsonSchema => ({
    if: { properties: { [name]: { const: true } }, required: [name] },
    then,
  });
  const flag = { type: "boolean" };
  const form = createTestForm({
    schema: {
      properties: { a: flag, b: flag, code: { type: "string" }, reason: { type: "string" } },
      allOf: [when("a", { properties: { code: short } }), when("b", { required: ["reason"] })],
    },
    data: { b: true, code: "xx" },
  });
  await form.commit("a", true);
  await form.validate();
  expect(form.errors()).toEqual([`code: ${tooLong}`, "reason: is required"]);
  await form.commit("a", false);
  expect(form.errors()).toEqual(["reason: is required"]);
  // Turning `a` off must leave what the clause of `b` added.
  expect(form.manager.rootSchemas[form.itemId]?.required).toEqual(["reason"]);
});

test("an error goes when its cause does: a limit from another property, a row's clause, a deleted row", async () => {
  const components = [{ type: "property", value: "lines.amount" }];
  const constraint = {
    type: "feel",
    expression: '? = sum(valueAt("lines.amount"))',
    message: '"is off"',
    components,
  };
  const line: JsonSchema = {
    $id: "line",
    properties: { amount: { type: "integer", qvMaximum: { propertyPath: "limit" } }, kind: {}, reason: {} },
    if: { properties: { kind: { const: "other" } }, required: ["kind"] },
    // biome-ignore lint/suspicious/noThenProperty: a keyword of JSON Schema
    then: { required: ["reason"] },
  };
  const form = createTestForm({
    schema: {
      properties: {
        limit: {},
        total: { qvExpressions: { constraints: { constraint } } },
        lines: { type: "array", items: { $ref: "line" } },
      },
    },
    additionalSchemas: [line],
    data: {
      limit: 4,
      total: 5,
      lines: [
        { [ROW_ID]: "r1", amount: 5, kind: "other" },
        { [ROW_ID]: "r2", amount: 1 },
      ],
    },
  });
  // The three are `total` (5 against a sum of 5 + 1 = 6), the amount in r1 (5 over a limit of 4)
  // and the missing `reason` in r1.
  expect(await form.validate()).toHaveLength(3);
  await form.commit("limit", 5);
  await form.commit("lines.kind", "rent", { rowIndex: "r1" });
  // Without r2 the sum is 5, which equals `total`.
  await form.ask("lines.delete-action", { event: "click", rowIndex: "r2" });
  expect(form.errors()).toEqual([]);
});
