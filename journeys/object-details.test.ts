/*
 * Walks through the details of an object: renditions, locking, traits, relations and policies, and
 * finally the creation of a workspace. One app serves all tests here, and most of them work on the
 * same PDF, so what one test leaves behind is there for the next. Each signs in for its own page,
 * mostly through `openDetails`, and then waits for visible results before it takes the next step,
 * because the interface updates asynchronously.
 */
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type RunningApp, startApp } from "./running-app.ts";

let app: RunningApp;

beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app.stop());

const details = (page: Page) => page.locator("[data-region=details]");
const dialog = (page: Page) => page.getByRole("dialog");
/**
 * The exact match matters, as a plain name also matches longer ones that contain it. Looking
 * inside the dialog keeps apart buttons that have the same name in the details.
 */
const button = (page: Page, name: string) => dialog(page).getByRole("button", { name, exact: true });

/** Signs in, and opens a tab with the details of a file in "Internal / Training". */
async function openDetails(name: string, tab: string): Promise<Page> {
  const page = await app.signIn();
  // Folders are opened with a double click, while the file below gets a single one, which selects
  // it and fills the details.
  await page.getByText("Internal", { exact: true }).dblclick();
  await page.getByText("Training", { exact: true }).dblclick();
  await page.getByText(name, { exact: true }).click();
  await details(page).getByRole("tab", { name: tab }).click();
  return page;
}

test("a JSON rendition is added, shows as a tree, gets another name and goes", async () => {
  const page = await openDetails("Claims handbook.pdf", "Renditions");
  await page.getByRole("button", { name: "Add rendition" }).click();
  // One chapter is enough: its title "Motor" is what the tree has to show.
  const buffer = Buffer.from('{"chapters": [{"title": "Motor"}]}');
  const file = { name: "contents.json", mimeType: "application/json", buffer };
  await dialog(page).locator("input[type=file]").setInputFiles(file);
  await button(page, "Add").click();

  const row = (name: string) => details(page).getByRole("row", { name });
  await row("contents.json").dblclick();
  await details(page).getByRole("tree").getByText("Motor").waitFor();

  // The keys go to whatever has the focus, so the row needs it before F2, and again before Delete.
  await row("contents.json").focus();
  await page.keyboard.press("F2");
  // Just the stem is typed, yet the row has to become "chapters.json": the extension survives the
  // renaming.
  await page.keyboard.type("chapters");
  await page.keyboard.press("Enter");
  // The row has the name already while it is being typed.
  await page.getByRole("grid", { name: "Renditions" }).getByText("chapters.json").waitFor();

  await row("chapters.json").focus();
  await page.keyboard.press("Delete");
  await button(page, "Delete").click();
  await dialog(page).waitFor({ state: "detached" });
  await row("chapters.json").waitFor({ state: "detached" });
});

test("who locks a file can still edit it, and unlock it", async () => {
  const page = await openDetails("Claims handbook.pdf", "Properties");
  // Without `exact`, "Lock" would also match "Unlock", because names are compared as substrings
  // regardless of case.
  const action = (name: string) => details(page).getByRole("button", { name, exact: true });
  await action("Lock").click();
  await action("Unlock").waitFor();
  // `isEnabled` looks once and doesn't wait for a change, so the appearance of "Unlock" has to
  // come first.
  expect(await action("Edit").isEnabled()).toBe(true);
  await action("Unlock").click();
  await action("Lock").waitFor();
});

test("a trait that wasn't added yet isn't lost by saving", async () => {
  const page = await openDetails("Claims handbook.pdf", "Properties");
  const action = (name: string) => details(page).getByRole("button", { name, exact: true });
  await action("Edit").click();
  await action("Add new trait").click();
  await details(page).getByRole("combobox", { name: "Trait" }).click();
  await page.getByRole("option", { name: /nw_review/ }).click();
  await details(page).getByLabel("Instance name").fill("second");
  // This save comes while the trait is still being added. The form has to stay open and offer the
  // trait's "Remark"; the second save then ends the editing, which brings back "Edit".
  await action("Save").click();
  await details(page).getByLabel("Remark").fill("Checked");
  await action("Save").click();
  await action("Edit").waitFor();
  await details(page).getByText("nw_review / second").waitFor();
});

test("a relation shows on both objects, and leads from one to the other", async () => {
  const page = await openDetails("Claims handbook.pdf", "Relations");
  await details(page).getByRole("button", { name: "New relation" }).click();
  await button(page, "Target: Choose an object").click();
  // Two dialogs are open here, so this one is picked by its name. Once the double click has chosen
  // the target, `dialog(page)` has to match a single dialog again.
  await page.getByRole("dialog", { name: "Select target" }).getByText("Fraud patterns.pdf").dblclick();
  await dialog(page).getByLabel("Name *", { exact: true }).fill("See also");
  await button(page, "Create").click();
  await details(page).getByRole("row", { name: "To Fraud patterns.pdf" }).dblclick();
  // The double click above has moved on to the other object, where the same relation is listed
  // from its opposite end.
  await details(page).getByRole("row", { name: "From Claims handbook.pdf" }).waitFor();
  expect(await details(page).getByRole("heading").first().innerText()).toBe("Fraud patterns.pdf");
});

test("a policy is approved in the developer's name, and sent back to review in nobody's", async () => {
  const page = await openDetails("Claims handbook.pdf", "Policies");
  await details(page).getByRole("button", { name: "Add policy" }).click();
  await dialog(page).getByRole("combobox").click();
  await page.getByRole("option", { name: "Supplier invoices" }).click();
  await button(page, "Add").click();
  // Collecting starts after the policy was added, so the list holds just the PUT bodies of the two
  // changes below.
  const sent: unknown[] = [];
  page.on("request", (request) => {
    if (request.method() === "PUT") sent.push(request.postDataJSON());
  });
  // Each action is pressed twice, first in the details and then in the dialog that confirms it.
  // Waiting for the dialog to go keeps the two rounds apart.
  for (const action of ["Approve", "Send to review"]) {
    await details(page).getByRole("button", { name: action }).click();
    await button(page, action).click();
    await dialog(page).waitFor({ state: "detached" });
  }
  // The order counts, and so do the nulls: sending a policy back has to clear approver and date
  // explicitly, as a missing field would not equal null. The date differs on each run, so its type
  // is all that is compared.
  expect(sent).toEqual([
    { approved_date: expect.any(String), approved_state: "approved", approver: "m.keller" },
    { approved_date: null, approved_state: "review", approver: null },
  ]);
});

test("the only template of a workspace is chosen at once, and the new workspace opens", async () => {
  const page = await app.signIn();
  await page.getByRole("button", { name: "New document: more options" }).click();
  await page.getByRole("menuitem", { name: "New workspace" }).click();
  await dialog(page).getByRole("combobox").first().click();
  await page.getByRole("option", { name: /^Audit/ }).click();
  // Nobody picks this template in the test; choosing the workspace type has to bring it up.
  await dialog(page).getByText("Yearly audit").waitFor();
  await dialog(page).getByLabel("Name *", { exact: true }).fill("Audit of the archive");
  await button(page, "Create").click();
  await page.getByLabel("Path").locator("strong").getByText("Audit of the archive").waitFor();
});
