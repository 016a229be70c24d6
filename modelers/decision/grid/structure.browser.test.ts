/*
 * Drives a mounted decision modeler in a real browser and checks its table structure: adding,
 * moving, deleting and editing rules and columns. Each test mounts its own modeler, works it
 * through menus, keys and dialogs, then compares the text of the cells, the focused element and
 * the ordered list of announced changes. The keyboard strings depend on where the previous step
 * left the focus, so a changed tab order or menu entry breaks the later steps too.
 */
import { expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { choose, menuEntries, mountModeler, press } from "../testing/mounted-modeler.ts";
import { column, table } from "../testing/tables.ts";

/**
 * A rule lists an operator and a value for each input, then one value for each output. Grid
 * columns 0 and 1 therefore belong to "age", 2 and 3 to "kind", 4 to "fee" and 5 to "note".
 */
const twoByTwo = () =>
  table(
    [column("age", "number"), column("kind")],
    [column("fee"), column("note")],
    ["<", "18", "!=", "a", "1", "x"],
  );
/**
 * Counts header buttons over both sides, so an input takes one place here although it fills two
 * grid columns: with two inputs, index 2 is the first output.
 */
const caret = (index: number) => page.getByRole("button", { name: "Edit Action" }).nth(index);

test("a table of three rules is built by keyboard alone", async () => {
  const { element, cells, changes, focused, find } = await mountModeler();
  const back = (times: number) => `{Shift>}${"{Tab}".repeat(times)}{/Shift}`;
  find(".decision-description").focus();
  await userEvent.keyboard("{Tab}{Enter}");
  expect(menuEntries()).toEqual(["Add new rule", "Add new input variable", "Add new output variable"]);
  await userEvent.keyboard("{Escape}");
  expect(focused()).toHaveAccessibleName("Add Action");

  // The first Enter opens the header's menu and the second runs "Edit". In the dialog, "n" picks
  // the type "number" by its first letter.
  await userEvent.keyboard("{Tab}{Enter}{Enter}Age{Tab}age{Tab}n{Tab}{Tab}{Tab}{Tab}{Enter}");
  // Space opens the menu as Enter does. Each Enter after a word completes one allowed value, so
  // the dialog has to be submitted with the modifier held, as in the next step.
  await userEvent.keyboard(`{Tab} {Enter}Band{Tab}band{Tab}{Tab}young{Enter}adult{Enter}old{Enter}`);
  await userEvent.keyboard("{ControlOrMeta>}{Enter}{/ControlOrMeta}{Tab}{ArrowRight}<{Tab}18{Tab}y{Enter}");
  // A rule's menu opens with nothing selected, so one ArrowDown is needed to reach its first
  // entry.
  await userEvent.keyboard("{Home}{ArrowLeft}{Enter}{ArrowDown}{Enter}{ArrowRight}<={Tab}65{Tab}ad{Enter}");
  await userEvent.keyboard(`{Home}{ArrowLeft}${back(4)}{Enter}{Enter}`);
  await userEvent.keyboard("{ArrowRight}{Tab}-{Tab}{Enter}{ArrowDown}{ArrowDown}{ArrowDown}{Enter}");

  // The value "-" takes the operator out of use, which is why the third rule shows "-- NA --" in
  // that cell.
  expect(cells()).toEqual([
    ["<", "18", "young"],
    ["<=", "65", "adult"],
    ["-- NA --", "-", "old"],
  ]);
  expect(element.decisionModel?.inputExpressions).toMatchObject([
    { label: "Age", variableId: "age", type: "number" },
  ]);
  expect(changes[0]).toEqual({
    change: "inputDefChanged",
    value: {
      index: 0,
      modifiedData: { columnLabel: "Age", variableName: "age", variableType: "number", allowedValues: "" },
    },
  });
});

test("rules are added after the selection, moved and deleted", async () => {
  const rules = [..."abcde"].map((value) => ["==", value]);
  const { cell, cells, changes, focused } = await mountModeler({
    decisionModel: table([column("in")], [column("out")], ...rules),
  });
  // Selects rules 1 to 3. The new rule goes after the last of them, at 4, between "d" and "e".
  await userEvent.click(cell(1, 1));
  await userEvent.click(cell(3, 1), { modifiers: ["Shift"] });
  await press("Add Action");
  await choose("Add new rule");
  expect(focused()).toBe(cell(4, -1));
  await userEvent.click(cell(0, -1));
  // The first rule is offered no way up.
  expect(menuEntries()).toEqual(["Add new rule", "Move rule down", "Delete rule"]);
  await choose("Move rule down");
  expect(focused()).toBe(cell(1, -1));
  // With nothing selected yet, ArrowUp goes to the last entry, "Delete rule". It removes "a",
  // which the move had just put at 1; the focus then goes to the last of the five remaining rules,
  // at 4.
  await userEvent.keyboard("{Enter}{ArrowUp}{Enter}");
  expect(focused()).toBe(cell(4, -1));
  expect(cells().map(([, value]) => value)).toEqual(["b", "c", "d", "", "e"]);
  expect(changes).toEqual([
    { change: "addedNewRule", at: 4 },
    {
      change: "rules",
      values: [
        [4, "in_operator", null, "=="],
        [4, "in_expression", null, ""],
        [4, "out", null, ""],
      ],
    },
    { change: "ruleMoved", from: 0, to: 1 },
    { change: "ruleDeleted", at: 1 },
  ]);
});

test("columns move and go within their own side", async () => {
  const { cells, changes } = await mountModeler({ decisionModel: twoByTwo() });
  await userEvent.click(caret(1));
  // "kind" is the last input, so there is no move to the right even though outputs follow it.
  expect(menuEntries()).toEqual(["Edit", "Move to the left", "Remove criteria"]);
  await choose("Move to the left");
  // The indexes refer to the order left by the step before. "fee" moves from 2 to 3 and is removed
  // there; then "kind", which the first move put at 0, is removed, leaving "age" and "note".
  for (const [index, entry] of [
    [2, "Move to the right"],
    [3, "Remove criteria"],
    [0, "Remove criteria"],
  ] as const) {
    await userEvent.click(caret(index));
    await choose(entry);
  }
  // The removal left the focus on the remaining input's button. As the last one of its side, it
  // can be neither moved nor removed.
  await userEvent.keyboard("{Enter}");
  expect(menuEntries()).toEqual(["Edit"]);
  expect(cells()).toEqual([["<", "18", "x"]]);
  // Positions count within a side: the output button at index 3 is reported as output 1.
  expect(changes).toEqual([
    { change: "inputMoved", from: 1, to: 0 },
    { change: "outputMoved", value: { from: 0, to: 1 } },
    { change: "outputDleted", at: 1 },
    { change: "inputDeleted", at: 0 },
  ]);
});

test("a new input is checked, and goes after the selected one", async () => {
  const { cell, cells, changes, focused } = await mountModeler({ decisionModel: twoByTwo() });
  const submit = page.getByRole("button", { name: "Submit" });
  await userEvent.click(cell(-2, 0));
  await press("Add Action");
  await choose("Add new input variable");
  await expect.element(submit).toBeDisabled();
  // "Age" clashes with "age", so the comparison ignores case.
  for (const [name, message] of [
    ["Age", "should be unique"],
    ["my-var", "can not start with number"],
  ] as const) {
    await userEvent.fill(page.getByLabelText("Variable name"), name);
    await expect.element(page.getByText(`Variable name ${message}`)).toBeVisible();
    await expect.element(submit).toBeDisabled();
  }
  // An output is already named "fee", yet the name is accepted, since names are compared within
  // the same side only.
  await userEvent.fill(page.getByLabelText("Variable name"), "fee");
  await userEvent.type(page.getByPlaceholder("Enter allowed values"), "1e3{Enter}");
  // The allowed value "1e3" was fine for the initial type but is refused as a number. Changing to
  // "boolean" clears the error, and the new column carries no entries.
  await userEvent.selectOptions(page.getByLabelText("Variable type"), "number");
  await expect.element(page.getByText("Please provide valid input")).toBeVisible();
  await userEvent.selectOptions(page.getByLabelText("Variable type"), "boolean");
  await userEvent.click(submit);

  const value = {
    id: expect.stringMatching(/^input_\d+$/),
    variableId: "fee",
    type: "boolean",
    label: "",
    entries: null,
  };
  expect(changes).toEqual([{ change: "newInput", at: 1, value }]);
  expect(cells()).toEqual([["<", "18", "==", "", "!=", "a", "1", "x"]]);
  expect(focused()).toBe(caret(1).element());
});

test("renaming a column keeps its operators; a typed value counts without Enter; Escape changes nothing", async () => {
  const { cells, changes, focused } = await mountModeler({ decisionModel: twoByTwo() });
  await userEvent.click(caret(0));
  await userEvent.keyboard("{Enter}Lost{Escape}");
  expect(focused()).toBe(caret(0).element());
  await userEvent.keyboard("{Enter}{Enter}Years");
  await userEvent.type(page.getByPlaceholder("Enter allowed values"), "18");
  await press("Submit");
  expect(cells()[0]?.[0]).toBe("<");
  // The list must match in length, so this also proves that the dialog left with Escape announced
  // nothing.
  expect(changes).toMatchObject([
    { change: "inputDefChanged", value: { modifiedData: { columnLabel: "Years", allowedValues: ["18"] } } },
  ]);
});

test("the configuration is read at each opening, and an empty menu stays closed", async () => {
  const { element, cell } = await mountModeler({
    configuration: { actionMenu: { showAddRule: "", showAddInput: "false" } },
  });
  // The text "false" doesn't hide an entry, so the one for inputs is still there.
  await press("Add Action");
  expect(menuEntries()).toEqual(["Add new input variable", "Add new output variable"]);
  element.configuration = { rowMenu: { showAddNewRule: false } };
  // The press on a cell closes the menu that is still open, so the last check can only find a menu
  // opened by the rule header.
  await userEvent.click(cell(0, 2));
  await userEvent.click(cell(0, -1));
  expect(page.getByRole("menu").query()).toBeNull();
});

test("undo in the grid takes back no text of a property", async () => {
  const { cell, find } = await mountModeler({ decisionModel: twoByTwo() });
  const name = page.getByLabelText("Display name");
  await userEvent.fill(name, "Fees");
  await userEvent.click(cell(0, 1));
  // A browser's own undo can revert the last edited text field even when the focus is elsewhere.
  // The key must therefore be handled by the grid, leaving "Fees" in place.
  await userEvent.keyboard("{Delete}{ControlOrMeta>}z{/ControlOrMeta}");
  expect(find("input:focus, td:focus")).toBe(cell(0, 1));
  await expect.element(name).toHaveValue("Fees");
});
