/*
 * Follows one scanned invoice through the whole app: text recognition, a document type, a form, a
 * decision table, a process, a signature, the viewer and a migration. It is a single test, cut
 * into functions that share the signed-in `page` and go on from the screen the previous one has
 * left. Their order is fixed, since each needs what came before: the process refers to the
 * published form and the imported table, and the instance to the ID of the stored file.
 */
import { readFile } from "node:fs/promises";
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { readList, readRecord } from "#base/json";
import { readText } from "#sandbox/documents";
import { exportCalls, runCollection } from "./exported-collection.ts";
import { addForm, dropComponent, publishForm, setProperty } from "./form-designs.ts";
import { chooseSource, connectDestination } from "./migration-steps.ts";
import {
  addModel,
  appendStep,
  ask,
  deployButton,
  editInPopup,
  middleOf,
  modeler,
  property,
  row,
  startInstance,
} from "./process-models.ts";
import { type RunningApp, requestToken, startApp } from "./running-app.ts";
import { openPerspective } from "./screens.ts";

let app: RunningApp;
/**
 * Shared by all functions here, which is why they take no page as a parameter.
 */
let page: Page;

beforeAll(async () => {
  app = await startApp();
  page = await app.signIn();
});
afterAll(() => app.stop());

const button = (name: string) => page.getByRole("button", { name, exact: true }).last();
const tab = (name: string) => page.getByRole("tab", { name, exact: true });
/**
 * The last dialog is the one opened most recently, if several are open.
 */
const dialog = () => page.getByRole("dialog").last();
const option = (name: string | RegExp) => page.getByRole("option", { name });

/**
 * Builds a process expression. The first dollar sign is escaped, so `expression("desk")` gives the
 * literal text ${desk}.
 */
const expression = (text: string) => `\${${text}}`;

/**
 * With the hit policy FIRST the order of the rules matters. "Harbour" matches both and gets "Motor
 * North" from the first. Any other workshop falls through to "-", which matches everything, and
 * gets "Motor".
 */
const deskTable = `<definitions xmlns="https://www.omg.org/spec/DMN/20191111/MODEL/" name="Desks" namespace="nordwind">
  <decision id="repair-desk" name="Repair desk"><decisionTable hitPolicy="FIRST">
    <input label="Workshop"><inputExpression typeRef="string"><text>workshop</text></inputExpression></input>
    <output name="desk" typeRef="string"/>
    <rule><inputEntry><text>"Harbour"</text></inputEntry><outputEntry><text>"Motor North"</text></outputEntry></rule>
    <rule><inputEntry><text>-</text></inputEntry><outputEntry><text>"Motor"</text></outputEntry></rule>
  </decisionTable></decision></definitions>`;

async function defineType(): Promise<void> {
  await tab("Types").click();
  await button("Add new").click();
  // The pattern also fits the label Namespace, so the first match is taken.
  await dialog().getByLabel(/^Name/).first().fill("repair_invoice");
  await dialog()
    .getByLabel(/^Namespace/)
    .click();
  await option(/^Nordwind/).click();
  await button("Add attribute").click();
  // Types into whatever has the focus, and so relies on the new attribute's name field having it.
  await page.keyboard.type("workshop");
  await button("Create").click();
  await page.getByText("Created the type repair_invoice.").waitFor();
}

/** Turns a scan of the sample data into a searchable PDF. */
async function captureScan(): Promise<Buffer> {
  await tab("Browse").click();
  await page.getByText("Supplier invoices", { exact: true }).dblclick();
  await page.getByText("Repair invoice Harbour 20417 scan.tif").click({ button: "right" });
  await page.getByRole("menuitem", { name: "Capture" }).click();
  await button("Recognize text").click();
  // The wait for the download starts together with the click, so that the event can't be missed.
  // The button appears only when the text is recognized, hence the minute for both.
  const [download] = await Promise.all([
    page.waitForEvent("download", { timeout: 60_000 }),
    page.getByRole("button", { name: /^Download / }).click({ timeout: 60_000 }),
  ]);
  await button("Back to Library").click();
  return readFile(await download.path());
}

/** Stores the invoice in a folder of its own, and returns its ID. */
async function fileInvoice(content: Buffer): Promise<string> {
  // The list gets the focus back a frame after it shows.
  await page.locator("tr:focus").waitFor();
  await page.keyboard.press("Alt+ArrowUp");
  // Until the folder above is there, a new folder would go into this one.
  await row(page, "Supplier invoices").waitFor();
  await button("New document: more options").click();
  await page.getByRole("menuitem", { name: "New folder" }).click();
  await dialog().getByLabel(/^Name/).fill("Repairs");
  await button("Create").click();
  await row(page, "Repairs").dblclick();
  // The path has to show the new folder first, or the document would be created in the one above.
  await page.getByLabel("Path").locator("strong").getByText("Repairs").waitFor();
  await button("New document").click();
  await dialog().getByRole("combobox").first().click();
  // The type made by `defineType` now has its namespace's prefix, nw_.
  await option(/nw_repair_invoice/).click();
  const file = { name: "Harbour.pdf", mimeType: "application/pdf", buffer: content };
  await page.locator("[role=dialog] input[type=file]").setInputFiles(file);
  await dialog()
    .getByLabel(/^workshop/)
    .fill("Harbour");
  await button("Create").click();
  await page.getByText("Created Harbour.pdf.").waitFor();
  const { _embedded } = await ask(page, "/cms/instances/file/nw_repair_invoice");
  // The type is new and this is its only document, so the first entry is the invoice.
  return `${readRecord(readList(readRecord(_embedded).collection)[0]).id}`;
}

async function drawProcess(): Promise<void> {
  await openPerspective(page, "Process");
  await tab("Decision Models").click();
  // Listens for the file chooser before the click that opens it.
  const [chooser] = await Promise.all([
    page.waitForEvent("filechooser"),
    button("Import from files...").click(),
  ]);
  await chooser.setFiles({ name: "desks.dmn", mimeType: "text/xml", buffer: Buffer.from(deskTable) });
  await dialog().getByText("imported").waitFor();
  // The dialog's own button; a notification in front of it has another.
  await dialog().getByRole("button", { name: "Close" }).first().click();

  await tab("Process Models").click();
  await addModel(page, "Repair invoice");
  const start = await middleOf(modeler(page).locator("#svg-startEvent1"));
  // `appendStep` starts from a point on the canvas and returns the middle of the new step, from
  // which the next one is appended.
  const decision = await appendStep(page, start, "Activities", "DecisionTask");
  await editInPopup(page, "decisiontablereference", () =>
    modeler(page)
      .getByRole("radio", { name: /Repair desk/ })
      .click(),
  );
  const check = await appendStep(page, decision, "Activities", "UserTask");
  // `approveTask` finds the task by this name.
  await modeler(page).getByRole("textbox", { name: "Name", exact: true }).fill("Check invoice");
  await modeler(page).getByRole("combobox", { name: "Form" }).click();
  await option("invoice-check").click();
  await appendStep(page, check, "Activities", "CMSContentTask");
  for (const [name, value] of [
    ["category", "file"],
    ["operation", "UPDATE"],
  ] as const) {
    await (await property(page, name)).selectOption(value);
  }
  // The instance is started with the variable `invoice`, the ID of the stored file, so the step
  // updates that document.
  await (await property(page, "fileid")).fill(expression("invoice"));
  // Takes the desk from the decision. For the workshop "Harbour" the file becomes "Motor
  // North.pdf", the name that the later steps look for.
  await (await property(page, "filename")).fill(`${expression("desk")}.pdf`);
  await modeler(page).getByRole("button", { name: "Append end event" }).click();
  await deployButton(page).click();
}

/** Has the API Drawer keep all calls from now on, however many are made. */
async function keepAllCalls(): Promise<void> {
  // The shortcut opens the drawer here and closes it at the end. Clearing drops the calls made so
  // far, so the export begins with those of the task.
  await page.keyboard.press("ControlOrMeta+j");
  await button("Settings").click();
  await page.getByRole("textbox", { name: /^Limit/ }).fill("0");
  await button("Clear").click();
  await page.keyboard.press("ControlOrMeta+j");
}

async function approveTask(instance: string): Promise<void> {
  await tab("Process Tasks").click();
  // Limits the list to this instance, so that no other task called "Check invoice" can be opened.
  await page.getByLabel("Instance ID").fill(instance);
  await page.keyboard.press("Enter");
  await row(page, "Check invoice").dblclick();
  await page.getByRole("textbox", { name: "Remark" }).fill("Parts and hours are right");
  await button("COMPLETE").click();
  await page.getByText("Completed successfully the task").waitFor();
}

async function signInvoice(): Promise<string> {
  await row(page, "Motor North.pdf").click({ button: "right" });
  await page.getByRole("menuitem", { name: "Signature" }).click();
  // Popup, closing and download are each awaited together with the click that causes them, as an
  // event that comes before anyone listens is lost.
  const [popup] = await Promise.all([page.waitForEvent("popup"), button("Upload and sign").click()]);
  await Promise.all([popup.waitForEvent("close"), popup.getByRole("button", { name: "Sign" }).click()]);
  const [download] = await Promise.all([page.waitForEvent("download"), button("Signed file").click()]);
  await button("Back to Library").click();
  return readText(await readFile(await download.path()));
}

test("a scanned invoice gets a type, is approved in a process of its own, signed, viewed and migrated", async () => {
  await defineType();
  // The scan is captured first. That ends in the library, in the folder from which `fileInvoice`
  // goes up.
  const invoice = await fileInvoice(await captureScan());

  await addForm(page, "invoice-check", "claims");
  await dropComponent(page, "Text", [0.12, 40], "remark");
  await setProperty(page, "Label text", "Remark");
  await publishForm(page, "invoice-check");
  await drawProcess();
  // `workshop` feeds the decision table, `invoice` the step that renames the file.
  const instance = await startInstance(page, "repair-invoice", { workshop: "Harbour", invoice });
  await keepAllCalls();
  await approveTask(instance ?? "");

  await openPerspective(page, "Library");
  // The flag s lets the dot cross line breaks. The recognized text has to come first, then the
  // signatures with the signer.
  expect(await signInvoice()).toMatch(/Harbour.*Signatures.*Miriam Keller/s);
  await row(page, "Motor North.pdf").dblclick();
  // The text layer exists only because the capture made the scan searchable.
  await page.locator(".qv-ny-text-layer").getByText("Harbour").first().waitFor();
  await button("Back to Library").click();

  await page.keyboard.press("ControlOrMeta+j");
  const answers = runCollection(await exportCalls(page));
  expect(answers.length).toBeGreaterThan(10);
  // The instance has ended with its task. So it can't be read again, and only the task can't be claimed and completed again.
  const readsInstance = (name: string) => name.startsWith(`GET /workflow/v1/process-instances/${instance}`);
  const sentToTask = [expect.stringMatching(/^POST .*\/tasks\//), 404];
  // The order is that of the calls: claiming the task, storing the remark, completing the task.
  // All three get 404 when run again.
  expect(answers.filter(([name, status]) => status >= 300 && !readsInstance(name))).toEqual([
    sentToTask,
    [expect.stringMatching(/^PUT .*\/variables\//), 404],
    sentToTask,
  ]);
  await page.keyboard.press("ControlOrMeta+j");

  await chooseSource(page, "Repairs");
  await connectDestination(page);
  await button("Start").click();
  await page.getByText("Migration finished.").waitFor();
  // The copy is read from the destination with a token of its own, not through the page.
  const headers = { authorization: `Bearer ${await requestToken(app, "nordwind-test")}` };
  const copies = await fetch(`${app.sandbox}/cms/instances/file/nw_repair_invoice`, { headers });
  // One entry in the array means exactly one copy. It has to keep the new name and the property.
  expect(await copies.json()).toMatchObject({
    _embedded: { collection: [{ name: "Motor North.pdf", properties: { workshop: "Harbour" } }] },
  });
}, 300_000);
