/*
 * Takes forms through their life in the browser: creating, designing, drafts, publishing, filling
 * in, export, deletion and import. The tests share one app but sign in anew, so each starts with a
 * page of its own while the forms on the service stay as the tests before have left them.
 * `openForms` leads to the list, and `act` and `exportForm` work on a row of it.
 */
import { readFile } from "node:fs/promises";
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { failNext } from "./failures.ts";
import { row } from "./process-models.ts";
import { type RunningApp, startApp } from "./running-app.ts";

let app: RunningApp;

beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app.stop());

const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true }).last();
const openTab = (page: Page, name: string) => page.getByRole("tab", { name, exact: true }).click();
const control = (page: Page, label: string) =>
  page.locator("kzrd-designer-canvas").getByText(label, { exact: true }).first();

const columnCount = (page: Page) => page.getByRole("textbox", { name: /^Number of columns/ });

/**
 * Waits for a form that is expected in the list, so that the rows are there when a test goes on.
 */
async function openForms(page: Page): Promise<void> {
  await page.locator("[data-region=rail]").getByRole("button", { name: "Forms" }).click();
  await row(page, "claim-assessment").waitFor();
}

async function act(page: Page, text: string, action: string): Promise<void> {
  await row(page, text).hover();
  await row(page, text).getByRole("button", { name: action, exact: true }).click();
}

async function exportForm(page: Page, name: string): Promise<string> {
  // Listens before it clicks, as the download could otherwise start unnoticed.
  const [download] = await Promise.all([page.waitForEvent("download"), act(page, name, "Export")]);
  expect(download.suggestedFilename()).toBe(`claims_${name}.json`);
  return readFile(await download.path(), "utf8");
}

test("a new form is designed, outlasts its window, a second one and a refused save, and is published and filled in", async () => {
  // Changes to the second window halfway through; the helpers get whichever page is current.
  let page = await app.signIn();
  const scripts = new Set<string>();
  page.on("request", (request) => request.url().endsWith(".js") && scripts.add(request.url()));
  // Tells whether code for a tag has been loaded, by fetching the scripts requested so far once
  // more and searching their text.
  const hasLoaded = async (tag: string) => {
    const texts = await Promise.all([...scripts].map(async (address) => (await fetch(address)).text()));
    return texts.some((text) => text.includes(tag));
  };
  // The scripts of the sign-in came before the listener. Loading the page again puts them into the
  // set.
  await page.reload();
  await openForms(page);
  await button(page, "Add new").click();
  await page.getByRole("dialog").getByLabel("Name", { exact: true }).fill("survey");
  await button(page, "Edit as JSON").click();
  const schema = page.getByRole("textbox", { name: "Schema JSON" });
  await schema.fill('{"properties": 5}');
  await page.getByText("A schema must be an object with properties").waitFor();
  expect(await button(page, "Create").isDisabled()).toBe(true);
  const properties = {
    city: { type: "string", title: "City", maxLength: 3 },
    note: { type: "string", title: "Note" },
  };
  await schema.fill(JSON.stringify({ $id: "survey", type: "object", properties }));
  await button(page, "Edit as list").click();
  await button(page, "Details of city").click();
  // Editing the schema has to work without the code of the designer and its controls, which should
  // be requested no sooner than the designer opens.
  expect([await hasLoaded("kzrd-designer-canvas"), await hasLoaded("qz5mc-text-box")]).toEqual([
    false,
    false,
  ]);
  await button(page, "Create").click();
  await control(page, "Note").waitFor();
  expect([await hasLoaded("kzrd-designer-canvas"), await hasLoaded("qz5mc-text-box")]).toEqual([true, true]);

  await openTab(page, "Schema");
  await button(page, "Details of city").click();
  await page.getByLabel("Maximum length").fill("5");
  // The control stays with its property, although another one gets that one's old name.
  await page.getByLabel("Name of city").fill("town");
  const closesAtOnce = () => dispatchEvent(new Event("beforeunload", { cancelable: true }));
  // `dispatchEvent` returns false when a listener has prevented the default, which means that the
  // browser would ask before closing. The name just typed hasn't even been left with Tab yet.
  expect(await page.evaluate(closesAtOnce)).toBe(false);
  await page.keyboard.press("Tab");
  await button(page, "Add property").click();
  await page.getByLabel("Name of property1").fill("city");
  await page.keyboard.press("Tab");
  await page.getByRole("tab", { name: "Design", exact: true }).dblclick();
  await control(page, "Note").waitFor();
  await columnCount(page).fill("6");
  // Refuses the next save as if somebody else had been faster. The route has to be in place before
  // the keys are pressed.
  await failNext(page, /^PATCH /, (route) =>
    route.fulfill({ status: 412, json: { message: "Changed by someone else" } }),
  );
  await page.keyboard.press("ControlOrMeta+s");
  await page.getByRole("alert").filter({ hasText: "Changed by someone else" }).waitFor();

  // Keeps the first window, which is closed only after the second one has been turned away. Both
  // belong to one browser context and so share its storage.
  const closed = page;
  page = await page.context().newPage();
  await page.goto(app.address);
  await button(page, "Continue").click();
  await page.getByRole("tabpanel").getByText("The form is open in another window").waitFor();
  await closed.close();
  await button(page, "Try again").click();
  await control(page, "Note").waitFor();
  await button(page, "Back to Forms").click();
  await act(page, "survey", "Open");
  await button(page, "Keep the draft").click();
  // The save with six columns was refused, so this number can come from the draft alone.
  await expect.poll(() => columnCount(page).inputValue()).toBe("6");
  await button(page, "Publish").click();
  await page.getByText("Published survey.").waitFor();
  // Publishing has to take the open changes along, which leaves nothing to save until the next
  // change.
  expect(await button(page, "Save").isDisabled()).toBe(true);
  await columnCount(page).fill("7");
  expect(await button(page, "Save").isEnabled()).toBe(true);
  await button(page, "Back to Forms").click();

  await act(page, "survey", "Fill in");
  const city = page.getByRole("textbox", { name: "City" });
  // Seven characters, two more than the maximum of five set in the schema above.
  await city.fill("Hamburg");
  await page.emulateMedia({ media: "print" });
  expect([await city.isVisible(), await button(page, "Get form data").isVisible()]).toEqual([true, false]);
  const printed = await page.locator("qz5mc-form-control").first().boundingBox();
  // In a window 1000 px wide, the control has to take more than 900 on paper.
  expect(printed?.width).toBeGreaterThan(0.9 * (page.viewportSize()?.width ?? 0));
  await page.emulateMedia({ media: null });
  await button(page, "Get form data").click();
  // The word boundary keeps a message about `15 characters` from matching.
  await page
    .getByRole("dialog")
    .getByText(/\b5 characters/)
    .first()
    .waitFor({ state: "attached" });
}, 120_000);

test("an exported form comes back the same after its deletion, and a broken file changes nothing", async () => {
  const page = await app.signIn();
  await openForms(page);
  const exported = await exportForm(page, "fraud-report");
  await act(page, "fraud-report", "More");
  await page.getByRole("menuitem", { name: "Delete all versions" }).click();
  await button(page, "Delete").click();
  // The first attempt goes without Force and has to be refused; the form disappears with the
  // second one.
  await page.getByText("force must be true if allVersions is true").first().waitFor();
  await page.getByLabel("Force").click();
  await button(page, "Delete").click();
  await row(page, "fraud-report").waitFor({ state: "detached" });

  const file = JSON.parse(exported);
  const withoutDesign = { ...file, data: { ...file.data, content: { ...file.data.content, design: {} } } };
  // One good file and three broken ones: text that isn't JSON, an object without the expected
  // content, and a form without a design. The messages below come in the same order.
  const texts = [exported, "{", "{}", JSON.stringify(withoutDesign)];
  const [chooser] = await Promise.all([
    page.waitForEvent("filechooser"),
    button(page, "Import from files...").click(),
  ]);
  // The files go in together, so the good one has to be imported in spite of the others.
  await chooser.setFiles(
    texts.map((text, at) => ({ name: `${at}.json`, mimeType: "text/plain", buffer: Buffer.from(text) })),
  );
  for (const message of ["Not a valid JSON", "Invalid form import parameters", "Invalid form design"])
    await page.getByRole("dialog").getByText(message).waitFor();
  // A notification has a button of that name too.
  await page.keyboard.press("Escape");
  await page.getByRole("dialog").waitFor({ state: "detached" });
  // Leaves out what surrounds `data` in the file, and compares the form itself.
  expect(JSON.parse(await exportForm(page, "fraud-report")).data).toEqual(file.data);
  expect(await page.getByRole("list", { name: "Unsaved drafts" }).count()).toBe(0);

  await page.keyboard.press("ControlOrMeta+j");
  await page.getByRole("option").filter({ hasText: "exportForm" }).first().click();
  const selected = page.getByRole("option", { selected: true });
  const exportId = await selected.getAttribute("id");
  await button(page, "Run again").click();
  // The repeated call becomes the selected one. Its new id shows that the status read next isn't
  // that of the old call.
  await expect.poll(() => selected.getAttribute("id")).not.toBe(exportId);
  // The `s` flag lets the dots run across line breaks between the name and the status.
  expect(await selected.innerText()).toMatch(/exportForm.*\bok\b/s);
});

test("an import replaces a form of the service only after a question", async () => {
  const page = await app.signIn();
  await openForms(page);
  const file = JSON.parse(await exportForm(page, "claim-assessment"));
  // Changes nothing but the name shown in the list, where the test can see whether the import has
  // happened.
  const changed = { ...file, data: { ...file.data, displayName: "Changed elsewhere" } };
  const displayName = row(page, "claim-assessment").getByText("Changed elsewhere");
  await button(page, "Import JSON").click();
  await page.getByRole("textbox", { name: "Import JSON" }).fill(JSON.stringify(changed));
  await button(page, "Save").click();
  await button(page, "Replace").waitFor();
  await button(page, "Cancel").click();
  // Cancelling closes the question but keeps the text entered, so saving again brings the question
  // back.
  expect(await displayName.count()).toBe(0);
  await button(page, "Save").click();
  await button(page, "Replace").click();
  await displayName.waitFor();
});
