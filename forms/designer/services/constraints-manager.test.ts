/*
 * Exercises the constraints manager as the editor would use it: rows are filled slot by slot,
 * checked, stored in a form, run against values and loaded again. `compose` makes such a row and
 * returns it with its context, so that a test can replace slots, store the row or read the form
 * afterwards. Called without a context, it builds a new one from the shared `form`; a test that
 * needs several constraints in one form, or changed settings, has to pass its own.
 */
import { expect, test } from "vitest";
import type { ComponentRow } from "../schema/index.ts";
import { buildForm, createTestContext } from "../testing/forms.ts";
import { boundControl, configOf, findProblems, storedForm } from "../testing/properties.ts";

/**
 * `more` is spread last, so it can add settings such as `repeating` to the data type.
 */
const number = (id: string, dataType: string, more = {}) =>
  boundControl(id, "text-box", { dataType, ...more });
/**
 * Several properties exist mainly as right-hand sides: "other", "limit", "start" and "rate" are
 * what constraints on "name", "age", "end" and "prices" refer to. The table column has the id
 * "code" but the path "items.code": tests select it by id, while slots offer it by path.
 */
const form = buildForm([
  ...["name", "other", "secret"].map((id) => boundControl(id)),
  boundControl("tags", "multi-select"),
  boundControl("ok", "check-box"),
  ...["start", "end"].map((id) => boundControl(id, "datetime", { dataType: "date" })),
  ...["age", "limit"].map((id) => number(id, "integer")),
  number("price", "currency"),
  number("rate", "decimal"),
  number("prices", "decimal", { repeating: true }),
  boundControl("items", "table"),
  { ...boundControl("items.code"), id: "code", parentId: "items" },
]);

/** Fills the slots as a user does: with the offered component of that value, or else with a constant. */
function compose(id: string, steps: unknown[], context = createTestContext(form)) {
  const manager = context.constraintsManager;
  const row = manager.createConstraintRow(configOf(context, id));
  // Asked again for every slot, because what a slot offers depends on the components before it.
  const models = (index: number) => manager.getAvailableComponentModels(row, index);
  const choose = (index: number, step: unknown) => {
    const slot = row.components[index] as ComponentRow;
    // The old component has to be read before the slot is overwritten, since `updateConstraints`
    // is told what was replaced.
    const [model, oldValue] = [models(index).find(({ value }) => value === step), slot.component];
    if (!model && !slot.allowUserInput) throw new Error(`${step} is not offered`);
    // A step that matches no offered value becomes a constant, converted to the stored form of the
    // slot's type. That is how "exp-count" stays plain text although it resembles an id.
    slot.component = model?.id ?? manager.processComponentValue(slot, step);
    manager.getChain(row).updateConstraints(index, oldValue);
  };
  // The order matters: the slot for a step exists only after the steps before it have been chosen.
  for (const [index, step] of steps.entries()) choose(index, step);
  // Describes the slot after the last step at this moment. A later `choose` doesn't update it, and
  // without such a slot the list is empty.
  const offered = models(steps.length).map(({ value }) => value);
  return {
    context,
    manager,
    row,
    choose,
    offered,
    store: () => manager.storeConstraints([row], [], "store"),
  };
}

// Columns: control id, steps, offered values, values not offered. After "count" the comparison is
// between numbers, so "age" fits and "other" doesn't. "items.code" is offered to the nested "code"
// but not to "name", which has no table row to read it from.
test.each<[string, unknown[], string[], string[]]>([
  ["name", [], ["contains", "trim"], ["other", "any of", "ignore case", "is after"]],
  [
    "name",
    ["contains"],
    ["all of", "any of", "ignore case", "other"],
    ["starts with", "tags", "items.code", "age"],
  ],
  ["name", ["starts with"], ["any of"], ["all of"]],
  ["name", ["count", "is equal to"], ["age", "current year"], ["any of", "other"]],
  ["name", ["is equal to", "any of"], [], ["other"]],
  ["name", ["is equal to", "other"], ["trim", "concatenate"], ["count", "contains"]],
  ["code", ["is equal to"], ["name", "items.code"], []],
  ["tags", [], ["count", "has duplicates"], ["sum", "starts with"]],
])("%s after %j offers %j but not %j", (id, steps, wanted, unwanted) => {
  const { offered } = compose(id, steps);
  // Keeps the table's own order, so the sorting of the offered components plays no part here.
  expect([...wanted, ...unwanted].filter((value) => offered.includes(value))).toEqual(wanted);
});

test("masked properties and unsupported keys are not offered", async () => {
  const context = createTestContext(form);
  await context.formSchemaManager.updateProperty(configOf(context, "secret"), { masked: true });
  expect(compose("name", ["contains"], context).offered).not.toContain("secret");
  // Set only after the check of "secret": the restriction applies to properties as well, so it
  // would hide "secret" whether masked or not, and "contains" could no longer be chosen.
  context.configurationManager.mainWindow.properties.constraints.supportedExpressionKeys = ["is empty"];
  expect(compose("name", [], context).offered).toEqual(["is empty"]);
});

// Columns: control id, first steps, slot to change, new choice, resulting components. "a" survives
// the change from "contains" to "ends with", but "count" needs another kind of operand and gets an
// empty slot. An empty list entry stays in the row; it is dropped only on storing. "limit" is
// followed by an empty slot, "start" by none.
test.each<[string, unknown[], number, unknown, unknown[]]>([
  ["name", ["contains", "a"], 0, "ends with", ["ends with", "a"]],
  ["name", ["contains", "a"], 0, "count", ["count", ""]],
  ["name", ["contains", "ignore case", "a"], 1, "b", ["contains", "b"]],
  ["name", ["in", ["a"]], 1, ["a", ""], ["in", ["a", ""]]],
  ["end", ["is after"], 1, "start", ["is after", "start"]],
  ["age", ["is less than"], 1, "limit", ["is less than", "limit", ""]],
])("in %s %j, slot %i becomes %j", (id, steps, index, step, components) => {
  const { manager, row, choose } = compose(id, steps);
  choose(index, step);
  const chain = manager.getChain(row);
  // Ids contain a random part, so they are translated back to values before comparing; constants
  // have no model and are compared as they are.
  expect(row.components.map(({ component }, at) => chain.modelAt(at)?.value ?? component)).toEqual(
    components,
  );
});

test("a pattern that can't be read is a problem", async () => {
  const { manager, row } = compose("name", ["matches", "[a-"]);
  // Also proves that there is exactly one problem, because the array lengths must match.
  expect(await manager.getProblemsForConstraints([row])).toMatchObject([
    { message: "Must be a regular expression" },
  ]);
});

test("a component that an earlier change has made wrong is a problem", async () => {
  const { manager, row, choose } = compose("age", ["add", "1", "is less than", "9"]);
  // Slots 1 to 3 keep "1", "is less than" and "9". Only "is less than" is reported, as it can't
  // follow the operand of another comparison.
  choose(0, "is greater than");
  // The dot in the message pattern demands at least one character before the colon, so a component
  // without a label would fail here.
  expect(await manager.getProblemsForConstraints([row])).toEqual([
    {
      propertyPath: "/constraints/0/components/2/component",
      message: expect.stringMatching(/.: Cannot be used here$/),
    },
  ]);
});

// Columns: control id, steps, accepted value, refused value. With a limit of 10, "age" 5 gives 5 *
// 2 = 10, below 10 + 1 = 11, while 6 gives 12. Numbers carried as text still compare as numbers:
// "5" and "5.00" are duplicates, and the maximum of "9" and "10" is "10".
test.each<[string, unknown[], unknown, unknown]>([
  ["name", ["trim", "to lower case", "starts with", "ab"], " ABc", "cab"],
  ["name", ["contains", "all of", ["a", "b", ""]], "ba", "aa"],
  ["name", ["ends with", "ignore case", "any of", ["X", "Y"]], "ay", "az"],
  ["name", ["is equal to", "other", "concatenate", "!"], "hi!", "hi"],
  ["name", ["is equal to", "exp-count"], "exp-count", "count"],
  ["name", ["is equal to", "exp-property:other"], "exp-property:other", "hi"],
  ["name", ["count", "is greater than", "2"], "abc", "ab"],
  ["ok", ["is equal to", "true"], true, false],
  ["age", ["multiply by", "2", "is less than", "limit", "add", "1"], 5, 6],
  ["age", ["not in", ["1", "2"]], 3, 2],
  ["age", ["is less than", "current year", "subtract", "18"], 1990, 3000],
  ["price", ["absolute value of", "is less than or equal to", "9.5"], "-9.50", "-10.00"],
  ["end", ["is after", "start"], "2024-05-02", "2024-05-01"],
  ["end", ["is before", "current date"], "2001-01-01", "2999-01-01"],
  ["end", ["in", ["2024-05-01"]], "2024-05-01", "2024-05-02"],
  ["tags", ["contains", "all of", ["a", "b"]], ["b", "a"], ["a", "bb"]],
  ["tags", ["count", "is odd"], ["a"], ["a", "b"]],
  ["tags", ["is not empty"], ["a"], []],
  ["prices", ["contains", "5"], ["4.5", "5.00"], ["4.5"]],
  ["prices", ["contains", "rate", "add", "1"], ["5.00"], ["4"]],
  ["prices", ["has no duplicates"], ["4.5", "5"], ["5", "5.00"]],
  ["prices", ["sum", "is less than", "10"], ["4.5", "5"], ["4.5", "6"]],
  ["prices", ["max", "is equal to", "10"], ["9", "10"], ["9", "11"]],
])("%s %j accepts %j, refuses %j, and comes back the same", async (id, steps, good, bad) => {
  const { context, manager, row, store } = compose(id, steps);
  // -1 means that no required slot is still empty.
  expect(manager.getChain(row).findMissingComponent()).toBe(-1);
  await store();
  const stored = storedForm(context);
  // Supplies values for the properties that the constraints refer to; "concatenate" with "!", for
  // instance, turns "hi" into "hi!".
  const count = (value: unknown) =>
    findProblems(stored, { other: "hi", limit: 10, start: "2024-05-01", rate: "4", [id]: value }).length;
  expect([count(good), count(bad)]).toEqual([0, 1]);

  const reloaded = createTestContext(stored);
  const rows = reloaded.constraintsManager.getConstraintRows(configOf(reloaded, id));
  expect(await reloaded.constraintsManager.getProblemsForConstraints(rows)).toEqual([]);
  await reloaded.constraintsManager.storeConstraints(rows, [], "again");
  // Storing unchanged rows must neither alter the form nor leave a step to undo.
  expect([storedForm(reloaded), reloaded.itemManagerHelper.canUndo]).toEqual([stored, false]);
});

test("constraints block a deletion or conversion only where they would break", async () => {
  const context = createTestContext(form);
  await compose("other", ["is equal to", "name"], context).store();
  await compose("name", ["is email"], context).store();
  await compose("name", ["is not empty"], context).store();
  // Leaving out `isRepeating` asks about a deletion; passing it asks about a conversion.
  const blocking = (stalePaths: string[], isRepeating?: boolean) =>
    context.constraintsManager
      .getLinkedConstraints({ stalePaths, isRepeating })
      .map((row) => context.constraintsManager.getChain(row).modelAt(0)?.value);
  // Deleting "name" takes its own constraints along, so only the one on "other" blocks, and none
  // does if both go. As a list, "name" can keep "is not empty" but not "is email". Results follow
  // the order of the properties, not that of storing.
  expect([blocking(["name"]), blocking(["name", "other"]), blocking(["name"], true)]).toEqual([
    ["is equal to"],
    [],
    ["is email", "is equal to"],
  ]);
});

test("a constant follows its property to another number type", async () => {
  const { context, manager, store } = compose("age", ["is greater than", 5]);
  await store();
  await context.itemManagerHelper.change("runtime.dataType", "bigint", "age");
  // Read after the type change, because constants are adapted to the slot's type when rows are
  // built from stored components.
  const rows = manager.getConstraintRows(configOf(context, "age"));
  expect(rows[0]?.components[1]?.component).toBe("5");
});

test("a constraint with an unknown condition keeps its FEEL text", () => {
  const components = [{ type: "condition" as const, value: "is a palindrome" }];
  const qvExpressions = {
    constraints: { foreign: { type: "feel" as const, components, expression: "true" } },
  };
  const formSchema = { properties: { name: { type: "string", qvExpressions } } };
  const context = createTestContext(buildForm([boundControl("name")], { formSchema }));
  // Nothing is edited or stored in between: merely opening the form must keep the components and
  // their expression. Further schema members are tolerated.
  expect(storedForm(context).content.formSchema).toMatchObject(formSchema);
});
