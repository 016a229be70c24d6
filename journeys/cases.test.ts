/*
 * Draws, deploys and runs cases in the case modeler, then checks running instances and the picker
 * for decision tables. The first test carries one case from drawing to reached milestone, with an
 * export and import in between, and uses the page opened in beforeAll. The other two sign in for
 * pages of their own. Comparing the modeler's JSON before and after a step shows whether the
 * drawing was changed, restored or left alone.
 */
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { ask, deployButton, drag, middleOf, row, startInstance } from "./process-models.ts";
import { type RunningApp, startApp } from "./running-app.ts";
import { openPerspective } from "./screens.ts";

let app: RunningApp;
/**
 * The helpers below work on this page. The later tests declare a page of their own under the same
 * name, so calling these helpers there would act on the wrong window.
 */
let page: Page;

beforeAll(async () => {
  app = await startApp();
  page = await app.signIn();
});
afterAll(() => app.stop());

const modeler = () => page.locator("case-modeler");
const button = (name: string) => page.getByRole("button", { name, exact: true }).first();
const openTab = (name: string) => page.getByRole("tab", { name, exact: true }).click();
/**
 * Reads the whole drawing from a property of the custom element, so two states can be compared
 * without looking at shapes.
 */
const model = () => modeler().evaluate((element) => Reflect.get(element, "processModelJSON"));

async function act(text: string, action: string): Promise<void> {
  await row(page, text).hover();
  await row(page, text).getByRole("button", { name: action, exact: true }).click();
}

/** From the palette to a place in the window. */
async function drop(group: string, stencil: string, at: [number, number], name?: string): Promise<void> {
  const entry = modeler().locator(`[data-stencil=${stencil}]`).first();
  // An entry in a closed palette group can't be dragged, so its group is opened first; clicking a
  // group that is already open might close it.
  if (!(await entry.isVisible())) await button(group).click();
  await entry.scrollIntoViewIfNeeded();
  await drag(page, entry, at);
  if (!name) return;
  // The keys go to the element just dropped, which must therefore be ready for its name. Without a
  // name, the function returns before typing.
  await page.keyboard.type(name);
  await page.keyboard.press("ControlOrMeta+Enter");
}

test("a case goes from a drawing through a file to a reached milestone", async () => {
  await openPerspective(page, "Case");
  await button("Add new").click();
  await page.getByRole("dialog").getByRole("textbox", { name: "Name", exact: true }).fill("Storm");
  await button("Create").click();
  const plainTask = modeler().locator("[id^=svg-sid-4A12]");
  // All later drops are measured from this point. It has to be taken before the task is deleted,
  // when there is nothing left to measure.
  const [x, y] = await middleOf(plainTask);
  await plainTask.click();
  await page.keyboard.press("Delete");

  // The stage goes 40 to the right of that point, and the two tasks land 70 to either side of the
  // stage's center, so that they become part of it.
  await drop("Containers", "Stage", [x + 40, y + 160], "Repair");
  await drop("Activities", "UserTask", [x - 30, y + 170], "Cover the roof");
  await drop("Activities", "UserTask", [x + 110, y + 170], "Tile the roof");
  await drop("Activities", "Milestone", [x + 400, y + 160], "Roof tight");
  await drop("Sentries", "EntryCriterion", [x + 330, y + 160]);
  await page.mouse.click(x + 150, y + 80);
  // Ends on the spot where the entry criterion was dropped, which ties the milestone to what was
  // clicked just before.
  await drag(page, button("Connect"), [x + 330, y + 160]);

  const drawn = await model();
  await button("Export").click();
  await openTab("XML");
  const download = page.waitForEvent("download");
  await button("Download XML").click();
  const file = await (await download).path();
  // Takes back the last change after the export. Otherwise the drawing would equal the file
  // already, and the import would prove nothing.
  await button("Undo").click();
  expect(await model()).not.toEqual(drawn);
  const undone = await model();
  await button("Import").click();
  const broken = Buffer.from("<definitions>\n  <case></cas>\n</definitions>");
  await modeler()
    .locator("dialog input[type=file]")
    .setInputFiles({ name: "a.cmmn", mimeType: "text/xml", buffer: broken });
  await modeler().getByRole("alert").getByText("Line 2").waitFor();
  expect(await model()).toEqual(undone);
  await modeler().locator("dialog input[type=file]").setInputFiles(file);
  // The dialog closes once the file has been read in, so the drawing is compared only after that.
  await modeler().locator("dialog").waitFor({ state: "detached" });
  expect(await model()).toEqual(drawn);

  await button("Deploy").click();
  const id = await startInstance(page, "storm", { name: "Jens Friis" });
  expect(await page.title()).not.toMatch(/^\*/);
  await openTab("Case Tasks");
  await act("Cover the roof", "Open");
  await button("COMPLETE").click();
  await row(page, "Tile the roof").waitFor();

  const { _embedded } = await ask(page, `/workflow/v1/case/tasks?caseInstanceId=${id}`);
  // The first task is completed and the second is open, so the first entry in the answer serves
  // for opening a task by its link.
  const [task] = (_embedded as { "case-tasks": { id: string }[] })["case-tasks"];
  await page.goto(`${app.address}?action=viewCaseTask&id=${task?.id}`);
  await button("COMPLETE").click();
  await page.getByRole("grid").waitFor();

  await openTab("Case History");
  await openTab("Plan Items");
  // With both tasks completed the stage is done, which has to fulfill the criterion of the
  // milestone.
  await row(page, "Roof tight").getByText("completed").waitFor();
});

test("an instance shows its plan items, which go on after a retry or a trigger", async () => {
  const page = await app.signIn();
  await openPerspective(page, "Case");
  await page.getByRole("tab", { name: "Case Instances" }).click();
  await row(page, "-02393").dblclick();
  await page.getByRole("button", { name: "Try again" }).click();
  // The locator is evaluated anew at each use, so it still finds the item after its state has
  // changed.
  const item = page.getByRole("listitem").filter({ hasText: "Order drying" });
  await item.getByRole("button", { name: "Start" }).click();
  await item.getByText("active").click();
  await item.getByText("orderDrying").waitFor();
  await page.getByAltText("Diagram of the instance").waitFor();
});

test("a decision task's picker creates a table, deploys the case and opens the table", async () => {
  const page = await app.signIn();
  await openPerspective(page, "Case");
  await row(page, "nw-dispute").dblclick();
  const modeler = page.locator("case-modeler");
  const dialog = modeler.getByRole("dialog");
  await deployButton(page).click();
  await page.getByText("has no changes to deploy").waitFor();
  const openPicker = async (stencil: string, property: string) => {
    await modeler.locator(`[data-stencil=${stencil}]`).click();
    await modeler.locator(`[data-property=${property}] button`).click();
  };
  await openPicker("CaseTask", "casereference");
  await dialog.getByText("Water damage").waitFor();
  // The count is read once, without waiting. A list that is still loading would give 0 too, so
  // another entry has to be seen first.
  expect(await dialog.getByText("Disputed decision").count()).toBe(0);
  await page.keyboard.press("Escape");
  // Removes the case task that was added only to open its picker, so that it isn't deployed with
  // the case.
  await page.keyboard.press("Delete");

  await openPicker("DecisionTask", "decisiontablereference");
  await dialog.getByRole("button", { name: "New decision table" }).click();
  await dialog.getByLabel("Name").fill("Appeals");
  await dialog.getByLabel("Key").fill("appeals");
  await dialog.getByRole("button", { name: "Create" }).click();
  const name = page.locator("decision-modeler").getByLabel("Display name");
  await expect.poll(() => name.inputValue()).toBe("Appeals");
  await openPerspective(page, "Case");
  // The deployment at the start was refused for lack of changes, so version 2 can only come from
  // the one made on the way to the new table.
  await row(page, "nw-dispute").getByText("2", { exact: true }).waitFor();
});
