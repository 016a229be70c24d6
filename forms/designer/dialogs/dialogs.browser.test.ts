/*
 * Drives the options and constraints dialogs as a user would and checks the outcome in the
 * settings, the stored form or the problems that the stored form reports. The helpers find
 * elements by role and name, and `close` presses a button, awaits the dialog's answer and waits
 * until the dialog is gone. Opening calls are kept as promises, because they settle on closing.
 * Several tests load the stored form into a fresh context, which shows that nothing depends on
 * state left in the designer.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { ComponentType, type FormDefinition } from "#forms/definition";
import { createWorkingItem } from "../schema/index.ts";
import type { DesignerContext } from "../services/index.ts";
import { buildForm, createTestContext } from "../testing/forms.ts";
import { findAllDeep, mountDesigner } from "../testing/mount-designer.ts";
import { boundControl, configOf, findProblems, storedForm } from "../testing/properties.ts";
import {
  openConstraintsDialog,
  openOptionsDialog,
  resolveStaleConstraints,
  resolveTypeChange,
} from "./index.ts";

const integer = (id: string) => boundControl(id, "text-box", { dataType: "integer" });
/**
 * `age` and `limit` have the same data type, so that a constraint on one can be compared with the
 * other.
 */
const form = buildForm([
  boundControl("color", "select-box"),
  integer("age"),
  integer("limit"),
  boundControl("name"),
]);

async function mount(record: FormDefinition = form) {
  await page.viewport(1280, 800);
  return mountDesigner(record);
}

/**
 * Without a name this matches any dialog, so a test that has a confirmation open on top passes the
 * name.
 */
const dialog = (name?: string) => page.getByRole("dialog", { name, exact: true });
const button = (name: string) => dialog().getByRole("button", { name, exact: true });
/**
 * Counts the drop-downs through all rows: with two slots in the first row, 0 is its condition, 1
 * its value and 2 the condition of the second row.
 */
const slot = (index: number) => dialog().getByRole("combobox").nth(index);
/**
 * Looks inside the dialogs' nested elements and leaves out hidden ones, so that an error element
 * which is present but not displayed doesn't count.
 */
const shownTexts = (selector: string) =>
  [...document.querySelectorAll("qz5mc-dialog")]
    .flatMap((root) => findAllDeep(root, selector))
    .filter((element) => element.checkVisibility())
    .map((element) => element.textContent.trim());

/** The header has a "Close" button too. */
async function close(closed: Promise<unknown>, name = "Close") {
  await button(name).last().click();
  const answer = await closed;
  await expect.element(dialog()).not.toBeInTheDocument();
  return answer;
}

async function choose(index: number, text: string) {
  await slot(index).click();
  await page.getByRole("option", { name: text, exact: true }).click();
}

/**
 * Waits for the new row and then for the focus in its first cell, since the keys go to whatever
 * has the focus. `{Tab}` in `keys` moves on to the label.
 */
async function addOption(keys: string) {
  const count = shownTexts(".kzr-table-rows > .kzr-table-row").length;
  await button("Add row").click();
  await expect.poll(() => shownTexts(".kzr-table-rows > .kzr-table-row").length).toBe(count + 1);
  await expect.poll(() => dialog().getByRole("textbox").first().query()?.matches(":focus")).toBe(true);
  await userEvent.keyboard(keys);
}

const settingsOf = (context: DesignerContext, id: string, locale?: string) =>
  context.formSchemaManager.getSettings(configOf(context, id), locale);

test("options are edited and translated, and come back after loading again", async () => {
  const { designer, context } = await mount();
  const config = configOf(context, "color");
  let closed = openOptionsDialog(context, config);
  await addOption("r{Tab}Red");
  // The second "r" is a duplicate, which keeps the dialog from closing until it is changed to "g".
  await addOption("r{Tab}Green");
  await button("Close").last().click();
  await expect.poll(() => shownTexts(".kzr-error")).toContain("Fix or delete the marked options first");
  await dialog().getByRole("textbox").first().fill("g");
  // This row stays empty, and the comparison below shows that it isn't stored.
  await addOption("{Tab}");
  await close(closed);
  const english = [
    { value: "r", text: "Red" },
    { value: "g", text: "Green" },
  ];
  expect(
    createWorkingItem(context.formSchemaManager, config, "item").workingSchema.properties?.default?.qvOptions,
  ).toEqual(english);

  await designer.notifyFormLocaleChanged("de");
  closed = openOptionsDialog(context, config);
  // Each click flips the "Use labels" setting, so the first pass expects the warning for one state
  // and the second that for the other.
  for (const warning of ["option values cannot be edited", "only labels can be edited"]) {
    await dialog().getByText("Use labels").click();
    await expect
      .poll(() => shownTexts(".add-options-non-default-locale-warning"))
      .toEqual([`Non-default locale: ${warning}`]);
  }
  await dialog().getByText("Red", { exact: true }).click();
  await dialog().getByRole("textbox").last().fill("Rot");
  await close(closed);

  const reloaded = createTestContext(storedForm(context));
  const texts = ["en", "de"].map((locale) => settingsOf(reloaded, "color", locale).qvOptions);
  // Only "Red" was translated, so "Green" comes back in German with its English text.
  expect(texts).toEqual([english, [{ value: "r", text: "Rot" }, english[1]]]);
  // Loading and storing once more must change nothing.
  expect(storedForm(reloaded)).toEqual(storedForm(context));
});

test("a form can't offer a value that the model's list lacks", async () => {
  const schema = {
    $id: "model",
    type: "object",
    properties: { color: { type: "string", qvEnum: ['"r"', "g"] } },
  };
  const { context } = await mount(buildForm([boundControl("color", "select-box")], { schema }));
  const closed = openOptionsDialog(context, configOf(context, "color"));
  await expect.element(dialog().getByText("g", { exact: true })).toBeVisible();
  // The model's list has no "b", so the dialog refuses to close while this row exists.
  await addOption("b{Enter}");
  await button("Close").last().click();
  await expect.poll(() => shownTexts(".kzr-error")).toContain("Fix or delete the marked options first");
  // The first click removes "b" and the second "g", which is last by then. The remaining value
  // keeps its quotation marks, as they are part of it.
  await button("Delete").last().click();
  await button("Delete").last().click();
  await close(closed);
  expect(settingsOf(context, "color").qvEnum).toEqual(['"r"']);
});

test("Escape stores the options with the cell that is being typed", async () => {
  const { context } = await mount();
  const closed = openOptionsDialog(context, configOf(context, "color"));
  // The label is still being typed when Escape comes, so closing has to take over the open cell
  // first.
  await addOption("r{Tab}Red{Escape}");
  await closed;
  expect(settingsOf(context, "color").qvOptions).toEqual([{ value: "r", text: "Red" }]);
});

test("deleting the option that is the default empties the default, in one undo step", async () => {
  const { context } = await mount();
  await context.formSchemaManager.updateProperty(configOf(context, "color"), {
    qvEnum: ["red", "green"],
    default: "red",
  });
  const closed = openOptionsDialog(context, configOf(context, "color"));
  await button("Delete").first().click();
  await close(closed);
  expect(settingsOf(context, "color")).toMatchObject({ qvEnum: ["green"], default: undefined });
  // The list and the default come back together, so both changes must belong to one step.
  await context.itemManagerHelper.undo();
  expect(settingsOf(context, "color")).toMatchObject({ qvEnum: ["red", "green"], default: "red" });
});

test("the dialog says when one condition is enough", async () => {
  const formSchema = {
    properties: { name: { type: "string", qvExpressions: { conjunctiveOperator: "OR" } } },
  };
  const { context } = await mount(buildForm([boundControl("name")], { formSchema }));
  const closed = openConstraintsDialog(context, configOf(context, "name"));
  await expect.element(dialog().getByText("at least one of these conditions")).toBeVisible();
  await close(closed, "Cancel");
});

test("a saved constraint refuses a bad value, with the message of each locale", async () => {
  const { designer, context, changes } = await mount();
  let closed = openConstraintsDialog(context, configOf(context, "age"));
  await choose(0, "is greater than");
  // The condition is chosen but its value is missing, so saving is refused and the row marked.
  await button("Save").click();
  await expect.poll(() => shownTexts(".kzr-error")).toContain("Complete or delete this constraint");
  await slot(1).fill("many");
  await userEvent.tab();
  await expect.poll(() => shownTexts(".kzr-error")).toEqual(["Must be a whole number"]);
  await slot(1).fill("17");
  await button("Add constraint").click();
  // The first row fills slots 0 and 1, which makes this the condition of the second row. Its
  // entries are slots 3 and 4.
  await choose(2, "is none of");
  await slot(3).fill("20");
  await button("Add entry").click();
  await slot(4).fill("x");
  await dialog().getByRole("textbox", { name: "Error message" }).fill("is not allowed");
  // The equality also shows that the earlier errors are gone and that a bad entry is reported
  // once.
  await expect.poll(() => shownTexts(".kzr-error")).toEqual(["Must be a whole number"]);
  await slot(4).fill("30");
  await close(closed, "Save");

  await designer.notifyFormLocaleChanged("de");
  closed = openConstraintsDialog(context, configOf(context, "age"));
  await expect.element(slot(4)).toHaveValue("30");
  await dialog().getByRole("textbox", { name: "Error message" }).fill("ist nicht erlaubt");
  await close(closed, "Save");

  const stored = storedForm(createTestContext(changes.at(-1)));
  expect(stored).toEqual(changes.at(-1));
  // The rules are greater than 17 and none of 20 and 30. So 17 fails the first, 18 meets both and
  // 30 fails the second.
  expect([17, 18, 30].map((age) => findProblems(stored, { age }, "en"))).toEqual([
    ["/age is not allowed"],
    [],
    ["/age is not allowed"],
  ]);

  await page.getByRole("button", { name: /preview/i }).click();
  // 20 is greater than 17 but on the excluded list, and the form's locale is now German, so the
  // German message must appear.
  await dialog().getByRole("textbox").first().fill("20");
  await userEvent.tab();
  await expect.element(dialog().getByText("ist nicht erlaubt")).toBeVisible();
});

test("a constraint reads and shows a number in the signs of the user's region, not of the form's language", async () => {
  // The region is faked for this test alone and restored even if an expectation fails.
  const region = vi.spyOn(navigator, "language", "get").mockReturnValue("de-DE");
  onTestFinished(() => region.mockRestore());
  const { context, changes } = await mount(
    buildForm([boundControl("rate", "text-box", { dataType: "decimal" })]),
  );
  let closed = openConstraintsDialog(context, configOf(context, "rate"));
  await choose(0, "is greater than");
  // In German signs "10.000" is ten thousand, so 500 is refused; read as ten it would pass.
  // "1,125" lies between 1.1 and 1.2; read as 1125 it would refuse both.
  for (const [typed, shown, refused, accepted] of [
    ["10.000", "10000", "500", "10001"],
    ["1,125", "1,125", "1.1", "1.2"],
  ] as const) {
    await slot(1).fill(typed);
    await close(closed, "Save");
    const stored = storedForm(createTestContext(changes.at(-1)));
    expect([refused, accepted].map((rate) => findProblems(stored, { rate }, "en").length)).toEqual([1, 0]);
    closed = openConstraintsDialog(context, configOf(context, "rate"));
    await expect.element(slot(1)).toHaveValue(shown);
  }
  await close(closed, "Cancel");
});

test("a text that is no date keeps the dialog from saving the date before it", async () => {
  const { context } = await mount(buildForm([boundControl("due", "datetime", { dataType: "date" })]));
  // The test ends with the dialog still open, so nothing awaits the promise.
  void openConstraintsDialog(context, configOf(context, "due"));
  await choose(0, "is after");
  // The first text is a date and enters the draft. The second is none and stays out of it, so the
  // draft alone looks valid when "Save" is pressed.
  for (const text of ["3/5/2024", "2/31/2024"]) {
    await slot(1).fill(text);
    await userEvent.tab();
  }
  await button("Save").click();
  await expect
    .poll(() => shownTexts(".kzr-error"))
    .toEqual(["Enter a valid date", "Fix the marked constraints first"]);
});

/**
 * A constraint in its stored form: a condition, followed by the property to compare with.
 */
const compare = (key: string, property: string) => ({
  type: "feel" as const,
  components: [
    { type: ComponentType.CONDITION, value: key },
    { type: ComponentType.PROPERTY, value: property },
  ],
});

test("a control can be deleted once each constraint that uses it is changed or deleted", async () => {
  const { context } = await mount();
  const constraints = {
    own: compare("is equal to", "age"),
    below: compare("is less than", "limit"),
    other: compare("is not equal to", "limit"),
  };
  await context.formSchemaManager.updateProperty(configOf(context, "age"), { constraints });
  // No constraint uses `name`, so the answer comes without a dialog.
  expect(await resolveStaleConstraints(context, ["name"], "delete")).toBe(true);

  const closed = resolveStaleConstraints(context, ["limit"], "delete");
  // `below` and `other` use `limit` and are marked at once; `own` uses `age` and isn't listed.
  await expect.poll(() => shownTexts(".kzr-error")).toHaveLength(2);
  // Cancelling the confirmation keeps all three constraints. Confirming stores the deletion
  // straight away, while the main dialog is still open.
  for (const [answer, count] of [
    ["Cancel", 3],
    ["Delete", 2],
  ] as const) {
    await button("Delete constraint").first().click();
    await dialog("Delete constraint").getByRole("button", { name: answer }).click();
    await expect.element(dialog("Delete constraint")).not.toBeInTheDocument();
    expect(Object.keys(settingsOf(context, "age").constraints)).toHaveLength(count);
  }
  // The remaining row still refers to `limit`. Replacing that with the constant 5 removes the last
  // obstacle.
  await expect.element(button("Delete")).toBeDisabled();
  await slot(1).fill("5");
  await userEvent.tab();
  expect(await close(closed, "Delete")).toBe(true);
  expect(settingsOf(context, "age").constraints).toMatchObject({
    own: {},
    other: { components: [{}, { type: "constant", value: 5 }] },
  });
});

test("neither a click beside the dialog nor Escape discards edited constraints", async () => {
  const { context } = await mount();
  const closed = openConstraintsDialog(context, configOf(context, "age"));
  await choose(0, "is even");
  // A point near the corner of the dialog element lies outside the visible window, so this is a
  // click beside it.
  await userEvent.click(document.querySelector("qz5mc-dialog") as Element, { position: { x: 5, y: 5 } });
  await userEvent.keyboard("{Escape}");
  await expect.poll(() => shownTexts(".kzr-error")).toContain("Save or cancel your changes");
  await close(closed, "Cancel");
});

test("a dialog leaves with its designer", async () => {
  const { designer, context } = await mount();
  const closed = openConstraintsDialog(context, configOf(context, "age"));
  await choose(0, "is even");
  // Removing the designer must settle the promise as well, or a caller awaiting it would hang. The
  // edited constraint isn't stored.
  designer.remove();
  await closed;
  expect([dialog().query(), settingsOf(context, "age").constraints]).toEqual([null, {}]);
});

test("closing the type-change dialog refuses the conversion and stores nothing", async () => {
  const { context } = await mount();
  await context.formSchemaManager.updateProperty(configOf(context, "age"), {
    constraints: { below: compare("is less than", "limit") },
  });
  const before = storedForm(context);
  const closed = resolveTypeChange(context, configOf(context, "age"), true, "convert");
  await expect
    .poll(() => shownTexts(".kzr-error"))
    .toEqual([expect.stringMatching(/.: Cannot be used here$/)]);
  await expect.element(button("Convert to repeating")).toBeDisabled();
  // This condition fits repeating values and needs no second operand, so the row is complete and
  // the button becomes available.
  await choose(0, "has no duplicates");
  await expect.element(button("Convert to repeating")).toBeEnabled();
  // The edited row stays in the draft, because changed rows are stored only when the conversion is
  // accepted.
  expect([await close(closed), storedForm(context)]).toEqual([false, before]);
});
