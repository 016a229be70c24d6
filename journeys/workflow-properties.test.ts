import { readFile } from "node:fs/promises";
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { readList, readRecord } from "#base/json";
import {
  addModel,
  appendStep,
  ask,
  deployButton,
  editInPopup,
  middleOf,
  modeler,
  openProcesses,
  property,
  row,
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

async function setUpUserTask(): Promise<void> {
  await editInPopup(page, "assignment", async () => {
    await press("Add");
    await fill("assignee", "t.brenner");
    await fill("candidate group", "Clerks, Managers");
    await popup().getByRole("tab", { name: "Outcomes" }).click();
    await fill("Outcome variable", "decision");
    await press("Add");
    await page.keyboard.type("accept\n\ndecline\n");
  });
  await editInPopup(page, "duedatedefinition", async () => {
    await popup().getByRole("radio", { name: "Fixed time after the start" }).click();
    await fill("Days", "2");
  });
  await editInPopup(page, "executionlisteners", async () => {
    await press("Add");
    await popup().getByRole("combobox", { name: "Event" }).selectOption("end");
    await press("Configure");
    await popup().getByRole("button", { name: "Script" }).click();
    await fill("Script", 'execution.setVariable("title", name + " - " + decision);');
  });
}

async function setUpContentTask(): Promise<void> {
  await (await property(page, "category")).selectOption("folder");
  await (await property(page, "operation")).selectOption("CREATE");
  await (await property(page, "foldername")).fill(expression("title"));
  await (await property(page, "responsevariablename")).fill("folder");
}

async function setUpCallActivity(): Promise<void> {
  await editInPopup(page, "processreference", () =>
    popup().getByRole("radio", { name: "Acknowledge (acknowledge)" }).click(),
  );
  await editInPopup(page, "inparameters", async () => {
    await press("Add");
    await fill("Source expression", expression("folder.name"));
    await fill("Target", "subject");
  });
  await editInPopup(page, "outparameters", async () => {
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
  await page.keyboard.press("ControlOrMeta+a");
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
  await editInPopup(page, "dataproperties", async () => {
    await press("Add");
    await fill("Name", "prefix");
    await fill("Default value", "Filed");
  });
  await start.click();
  await press("Append end event");
  await deployButton(page).click();
  await row(page, "acknowledge").waitFor();

  await addModel(page, "Application");
  const userTask = await appendStep(page, await middleOf(start), "Activities", "UserTask");
  await setUpUserTask();
  const contentTask = await appendStep(page, userTask, "Activities", "CMSContentTask");
  await setUpContentTask();
  await appendStep(page, contentTask, "Structural", "CallActivity");
  await setUpCallActivity();
  await press("Append end event");

  const drawn = await shapes();
  await exportAndImport();
  expect(await shapes()).toEqual(drawn);
  await deployButton(page).click();

  const id = await startInstance(page, "application", { name: "Jens Friis" });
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
  const task = await appendStep(page, start, "Activities", "DecisionTask");
  await press("Append end event");
  await page.mouse.click(...task);
  await (await property(page, "decisiontablereference")).click();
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
