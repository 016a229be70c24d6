/*
 * Checks that a rule decides alike when its source changes and when its target renders. Committing
 * answer sends commands, which ruleCommands narrows to hide; a getProp request for details returns
 * the outcome as ruleResults instead. The functions and the focus of rules are tested on the same
 * two-field form.
 */
import { expect, test, vi } from "vitest";
import type { RuleDefinition } from "../records.ts";
import { createTestForm } from "../testing/test-form.ts";

function createForm(rule: Partial<RuleDefinition>) {
  const form = createTestForm({
    schema: { properties: { answer: { type: "string" }, details: { type: "string" } } },
    data: { answer: "maybe" },
    rules: [{ propertyPath: "answer", targetPropertyPath: "details", action: "hide", ...rule }],
  });
  return { ...form, ruleCommands: () => form.commands.filter(({ type }) => type === "hide") };
}

// An entered empty text matches a rule value of null. The operator > fits neither outcome of the
// comparison, so it gives no command.
test.each([
  ["===", "yes", "yes", 1],
  ["===", "yes", "no", 0],
  ["!==", "yes", "yes", 0],
  ["!==", "yes", "no", 1],
  ["===", null, "", 1],
  [">", "yes", "no", 0],
])(
  "%s %j after a change to %j gives %i commands, as on rendering",
  async (operator, value, entered, count) => {
    const form = createForm({ operator, value });
    await form.commit("answer", entered);
    expect(form.ruleCommands()).toHaveLength(count);
    expect((await form.send("details", { type: "getProp", isRebind: false }))?.ruleResults).toHaveLength(
      count,
    );
    expect(await form.send("details", { type: "getProp", isRebind: true })).not.toHaveProperty("ruleResults");
  },
);

test("a rule's function runs for its value; other values go by the operator", async () => {
  const functionToRun = vi.fn();
  const form = createForm({ operator: "!==", value: "yes", functionToRun });
  // yes equals the rule's value, so the function runs instead of a command, whatever the operator.
  await form.commit("answer", "yes");
  expect([functionToRun.mock.calls.length, form.ruleCommands().length]).toEqual([1, 0]);
  await form.commit("answer", "no");
  expect([functionToRun.mock.calls.length, form.ruleCommands().length]).toEqual([1, 1]);
});

test("undo runs the rules without moving the focus, and rules added later count", async () => {
  const form = createForm({});
  await form.commit("answer", "yes");
  const rule = {
    propertyPath: "answer",
    operator: "!==",
    value: "",
    action: "hide",
    setFocus: true,
  } as const;
  form.manager.rules[form.itemId]?.push(rule);
  // The form's first rule has no operator and never fires, so both commands come from the added
  // one: undo back to maybe gives false, the commit of no gives true.
  await form.undo();
  await form.commit("answer", "no");
  expect(form.ruleCommands().map(({ setFocus }) => setFocus)).toEqual([false, true]);
});
