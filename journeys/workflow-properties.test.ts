import { readFile } from "node:fs/promises";
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { readList, readRecord } from "#base/json";
import {
  addModel,
  ask,
  drag,
  middleOf,
  modeler,
  openProcesses,
  row,
  saveButton,
  startInstance,
} from "./process-models.ts";
import { type RunningApp, startApp } from "./running-app.ts";

let app: RunningApp;
let page: Page;

beforeAll(async () => {
  app = await startApp();
  page = await openProcesses(app);
});
afterAll(() => app.stop());

const expression = (text: string) => `\${${text}}`;
const popup = () => modeler(page).getByRole("dialog");
const press = (name: string) => modeler(page).getByRole("button", { name, exact: true }).last().click();
const fill = (label: string, text: string) =>
  popup().getByRole("textbox", { name: label, exact: true }).fill(text);
const shapes = () =>
  page.evaluate(() => document.querySelector("workflow-modeler")?.processModelJSON?.childShapes);

/** The control of a property of the selection, on whichever tab it is. */
async function property(id: string) {
  const control = modeler(page).locator(`[data-property=${id}] :is(input, textarea, select, button)`).first();
  for (const tab of ["Basic", "Advanced"]) {
    if (!(await control.isVisible())) await modeler(page).getByRole("tab", { name: tab }).click();
  }
  return control;
}

async function editInPopup(id: string, edit: () => Promise<unknown>): Promise<void> {
  await (await property(id)).click();
  await edit();
  await press("Save");
  await popup().waitFor({ state: "detached" });
}

/** Drops a step from the palette to the right of `from`, connects the two, and leaves the new step selected. */
async function append(from: [number, number], group: string, stencil: string): Promise<[number, number]> {
  const place: [number, number] = [from[0] + 160, from[1]];
  const entry = modeler(page).locator(`[data-stencil=${stencil}]`);
  if (!(await entry.isVisible())) await press(group);
  await entry.scrollIntoViewIfNeeded();
  await drag(page, entry, place);
  await page.mouse.click(...from);
  await drag(page, modeler(page).getByRole("button", { name: "Connect", exact: true }), place);
  await page.mouse.click(...place);
  return place;
}

async function setUpUserTask(): Promise<void> {
  await editInPopup("assignment", async () => {
    await fill("assignee", "t.brenner");
    await fill("candidate group", "Clerks, Managers");
    await popup().getByRole("tab", { name: "Outcomes" }).click();
    await fill("Outcome variable", "decision");
    await press("Add");
    await page.keyboard.type("accept\n\ndecline\n");
  });
  await editInPopup("duedatedefinition", async () => {
    await popup().getByRole("radio", { name: "Fixed time after the start" }).click();
    await fill("Days", "2");
  });
  await editInPopup("executionlisteners", async () => {
    await press("Add");
    await popup().getByRole("combobox", { name: "Event" }).selectOption("end");
    await press("Configure");
    await popup().getByRole("button", { name: "Script" }).click();
    await fill("Script", 'execution.setVariable("title", name + " - " + decision);');
  });
}

async function setUpContentTask(): Promise<void> {
  await (await property("category")).selectOption("folder");
  await (await property("operation")).selectOption("CREATE");
  await (await property("foldername")).fill(expression("title"));
  await (await property("responsevariablename")).fill("folder");
}

async function setUpCallActivity(): Promise<void> {
  await editInPopup("processreference", () =>
    popup().getByRole("radio", { name: "Acknowledge (acknowledge)" }).click(),
  );
  await editInPopup("inparameters", async () => {
    await press("Add");
    await fill("Source expression", expression("folder.name"));
    await fill("Target", "subject");
  });
  await editInPopup("outparameters", async () => {
    await press("Add");
    await fill("Source expression", `${expression("prefix")}: ${expression("subject")}`);
    await fill("Target", "receipt");
  });
}

/** Exports the model, deletes its shapes, and imports the file. */
async function exportAndImport(): Promise<void> {
  await press("Export");
  await popup().getByRole("tab", { name: "XML" }).click();
  const [download] = await Promise.all([page.waitForEvent("download"), press("Download XML")]);
  await modeler(page).locator("#svg-startEvent1").click();
  await page.keyboard.press("Control+a");
  await page.keyboard.press("Delete");
  expect(await shapes()).toEqual([]);
  await press("Import");
  const file = {
    name: download.suggestedFilename(),
    mimeType: "text/xml",
    buffer: await readFile(await download.path()),
  };
  await popup().locator("input[type=file]").setInputFiles(file);
  await popup().waitFor({ state: "detached" });
}

test("what is set in the property panel survives export and import, and takes effect when the process runs", async () => {
  const start = modeler(page).locator("#svg-startEvent1");
  await addModel(page, "Acknowledge");
  await editInPopup("dataproperties", async () => {
    await press("Add");
    await fill("Name", "prefix");
    await fill("Default value", "Filed");
  });
  await start.click();
  await press("Append end event");
  await saveButton(page).click();
  await row(page, "acknowledge").waitFor();

  await addModel(page, "Application");
  const userTask = await append(await middleOf(start), "Activities", "UserTask");
  await setUpUserTask();
  const contentTask = await append(userTask, "Activities", "CMSContentTask");
  await setUpContentTask();
  await append(contentTask, "Structural", "CallActivity");
  await setUpCallActivity();
  await press("Append end event");

  const drawn = await shapes();
  await exportAndImport();
  expect(await shapes()).toEqual(drawn);
  await saveButton(page).click();

  const id = await startInstance(page, "application", "Jens Friis");
  const { _embedded } = await ask(page, `/workflow/v1/tasks?processInstanceId=${id}`);
  const task = readRecord(readList(readRecord(_embedded).tasks)[0]);
  expect(task).toMatchObject({ assignee: "t.brenner", candidateGroups: ["Clerks", "Managers"] });
  expect(Date.parse(`${task.dueDate}`) - Date.parse(`${task.createTime}`)).toBe(2 * 24 * 3_600_000);

  const complete = (outcome: string) =>
    ask(page, `/workflow/v1/tasks/${task.id}`, { action: "complete", outcome });
  expect(JSON.stringify(await complete("postpone"))).toContain("accept or decline");
  await complete("decline");
  const history = `/workflow-history/v1/historic-process-instances/${id}?includeProcessVariables=true`;
  await expect
    .poll(() => ask(page, history), { timeout: 20_000 })
    .toMatchObject({
      endTime: expect.any(String),
      variables: expect.arrayContaining([
        expect.objectContaining({ name: "receipt", value: "Filed: Jens Friis - decline" }),
      ]),
    });
}, 180_000);

test("a decision task's picker creates a table, saves the process and opens the table", async () => {
  await addModel(page, "Rating");
  const start = await middleOf(modeler(page).locator("#svg-startEvent1"));
  const task = await append(start, "Activities", "DecisionTask");
  await press("Append end event");
  await page.mouse.click(...task);
  await (await property("decisiontablereference")).click();
  await popup().getByText("Claim severity").waitFor();
  await press("New decision table");
  await fill("Name", "Rates");
  await fill("Key", "nw-fraud-risk");
  await press("Create");
  await popup().getByText("Fraud risk already has the key").waitFor();
  await fill("Key", "rates");
  await press("Create");
  await expect
    .poll(() => page.locator("decision-modeler").getByLabel("Display name").inputValue())
    .toBe("Rates");
  await page.getByRole("tab", { name: "Process Models" }).click();
  await row(page, "rating").waitFor();
});
