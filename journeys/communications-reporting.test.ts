/*
 * Follows a letter from editing to the generated PDF, and a query from its text to a dashboard and
 * reports. Both tests share the app but sign in separately. Each puts a refusal before the
 * success, such as unsaved changes, broken JSON or an unlisted script, and then goes on from the
 * same screen, so the state must survive the error. Generated documents are checked through the
 * text that readText takes from the PDF.
 */
import { readFile } from "node:fs/promises";
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { readText } from "#sandbox/documents";
import { type RunningApp, startApp } from "./running-app.ts";
import { openPerspective } from "./screens.ts";

let app: RunningApp;

beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app.stop());

const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true }).last();

async function choose(page: Page, label: string, option: string): Promise<void> {
  await page.getByRole("combobox", { name: label }).click();
  await page.getByRole("option", { name: option }).click();
}

test("a letter is edited in a task, approved, and generated with the given data", async () => {
  const page = await app.signIn();
  await openPerspective(page, "Process");
  await page.getByRole("tab", { name: "Process Tasks" }).click();
  await choose(page, "Model", "Policy renewal");
  await page.getByText("Offer renewal").dblclick();
  // The editor lives in a frame of its own, so its controls are reached through the frame while
  // the buttons of the task stay on the page.
  const editor = page.frameLocator("#documentEditorFrame");
  // The placeholder is saved as it stands and filled in only on generating: with the changed data,
  // the PDF has to read "Stay with us, Ann Ek".
  await editor.getByLabel("Subject").fill("Stay with us, {{customer.name}}");
  // Leaving the task with an unsaved letter has to raise a question, and Cancel keeps both the
  // task and the text.
  await button(page, "Process Tasks").click();
  await page.getByText("The document has changes that aren't saved.").waitFor();
  await button(page, "Cancel").click();
  await button(page, "Renew").click();
  await page.getByText("Save it in the editor first.").waitFor();
  await editor.getByRole("button", { name: "Save" }).click();
  // Completing the task is refused until the letter is saved, so the next click has to wait for
  // this confirmation.
  await editor.getByText("Saved", { exact: true }).waitFor();
  await button(page, "Renew").click();
  await page.getByText("Completed successfully").waitFor();

  await openPerspective(page, "Communications");
  const row = page.getByRole("row", { name: "Renewal offer" });
  await row.getByText("DRAFT").hover();
  await button(page, "Approve").click();
  await row.getByText("APPROVED").dblclick();
  const data = page.getByRole("textbox", { name: "Data" });
  const sample = await data.inputValue();
  // A lone brace can't be parsed. The sample was read beforehand, so it can be put back with just
  // the customer's name changed.
  await data.fill("{");
  await button(page, "Generate").click();
  await page.getByText("The data isn't valid JSON.").waitFor();
  await data.fill(sample.replace("Petra Albers", "Ann Ek"));
  await choose(page, "Output", "PDF");
  const [download] = await Promise.all([page.waitForEvent("download"), button(page, "Generate").click()]);
  expect(download.suggestedFilename()).toBe("communication.pdf");
  expect(await readText(await readFile(await download.path()))).toMatch(/Stay with us, Ann Ek.*424\.88 EUR/s);
});

test("the sample query becomes a dashboard once the engine's script is the listed one, and a narrowed report drops the old figures", async () => {
  const page = await app.signIn();
  await openPerspective(page, "BI & Reporting");
  await page.getByRole("tab", { name: "Headless Query" }).click();
  // The bracket opens a list that is never closed, which makes the YAML invalid.
  await page.getByRole("textbox", { name: "Query" }).fill("columns: [");
  await button(page, "Run query").click();
  await page.getByText("The query isn't valid YAML.").waitFor();
  await button(page, "Sample query").click();
  // The sample would overwrite the query typed above, so the app asks before it replaces the text.
  await button(page, "Replace").click();
  await button(page, "Run query").click();
  await page.getByRole("cell", { name: "Norway" }).first().waitFor();
  // Where the comma is the decimal sign, a spreadsheet takes a copied 17.775 for thousands.
  const decimalSign = await page.evaluate(() => (0.5).toLocaleString().slice(1, -1));
  // For "0,5" the slice above leaves just the comma. The number cells must contain the sign that
  // the browser itself uses.
  const averages = await page.locator("td.number").allInnerTexts();
  expect(averages.flatMap((text) => text.match(/\D/g) ?? [])).toContain(decimalSign);

  // The replaced script has other content, so its digest can't be a listed one. The header lets
  // the page read it from another origin, so that the digest is what fails and not the loading.
  const changed = { body: "window.pellwin = {}", headers: { "access-control-allow-origin": "*" } };
  // Applies to one request only, so "Try again" receives the engine's own script.
  await page.route("**/jsapi", (route) => route.fulfill(changed), { times: 1 });
  await button(page, "Create dashboard").click();
  await page.getByText("doesn't have a digest that the configuration lists").waitFor();
  await button(page, "Try again").click();
  await page.getByRole("table", { name: "Avg Credit Limit by STATUS, COUNTRY" }).waitFor();

  await page.getByRole("tab", { name: "Reports" }).click();
  await button(page, "Process instances").dblclick();
  // A double click normally selects the word under it. On this button no text may end up selected.
  expect(await page.evaluate(() => getSelection()?.type)).not.toBe("Range");
  const last = await page.getByRole("table", { name: "By starter" }).getByRole("row").last().innerText();
  // Page breaks make a report longer, whose end is on paper all the same.
  expect((await readText(await page.pdf({ height: 150 }))).split(/\s+/)).toContain(last.split("\t")[0]);
  await choose(page, "PROCESS", "Complaint");
  await page.getByRole("combobox", { name: "STATUS" }).click();
  // The choice of a process narrows the other filter as well: only states that occur among the
  // complaints may be left, next to "All".
  await expect.poll(() => page.getByRole("option").allInnerTexts()).toEqual(["All", "Running"]);
  await page.keyboard.press("Escape");
  // Figures of the wider selection would be wrong under the new filter, so the table has to
  // disappear until the report is run again.
  await page.getByRole("table", { name: "By process" }).waitFor({ state: "hidden" });
  await button(page, "Run report").click();
  const cells = page.getByRole("table", { name: "By process" }).getByRole("cell");
  await expect.poll(() => cells.allInnerTexts()).toEqual(["Complaint", "1", ""]);
  await page.getByRole("tab", { name: "Dashboards" }).click();
  await page.getByRole("tab", { name: "Reports" }).click();
  // Switching tabs and coming back has to keep both the filter and the result, without another
  // run.
  await expect.poll(() => cells.allInnerTexts()).toEqual(["Complaint", "1", ""]);
});
