import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { cutConnection, failNext, loseResponse, sendWebPage } from "./failures.ts";
import { type RunningApp, startApp } from "./running-app.ts";
import { openPerspective } from "./screens.ts";

let app: RunningApp;

beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app.stop());

const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true }).last();
const rows = (page: Page, name: string) =>
  page.getByRole("grid", { name: "Objects" }).getByText(name, { exact: true });

async function openInternal(person?: string): Promise<Page> {
  const page = await app.signIn(person);
  await rows(page, "Internal").dblclick();
  await rows(page, "Claims statistics.csv").waitFor();
  return page;
}

test("an edit survives a change of tab and a save that is answered with a web page", async () => {
  const page = await openInternal();
  await rows(page, "Claims statistics.csv").click();
  await button(page, "Edit").click();
  await page.getByLabel(/^Description/).fill("Checked");
  await page.getByRole("tab", { name: "Search" }).click();
  await button(page, "Cancel").click();

  await failNext(page, /^PATCH/, sendWebPage);
  await button(page, "Save").click();
  await page.getByText("answered with a web page").waitFor();
  expect(await page.getByLabel(/^Description/).inputValue()).toBe("Checked");
  await button(page, "Save").click();
  await page.getByText("Saved Claims statistics.csv.").waitFor();
  await button(page, "Edit").waitFor();
});

test("a creation whose response is lost isn't repeated, and a failed read doesn't leave the folder", async () => {
  const page = await openInternal();
  await button(page, "New document: more options").click();
  await page.getByRole("menuitem", { name: "New folder" }).click();
  await page.getByRole("dialog").getByLabel(/^Name/).fill("Drafts");
  await failNext(page, /^POST/, loseResponse);
  await failNext(page, /^GET .*Drafts/, cutConnection);
  await button(page, "Create").click();
  // Screen readers get it too, although the dialog is open.
  await page.getByRole("alert").getByText("Network Error").waitFor();

  await failNext(page, /^GET .*cms_any\//, cutConnection);
  await button(page, "Create").click();
  await rows(page, "Drafts").waitFor();
  expect(await rows(page, "Drafts").count()).toBe(1);
  expect(await rows(page, "Audit report.pdf").count()).toBe(1);
});

test("an edit is left alone by a list in a dialog, and by someone else's lock", async () => {
  const page = await openInternal();
  const other = await openInternal("Amara Okafor");
  await rows(page, "Claims statistics.csv").click();
  await button(page, "Edit").click();
  await page.getByLabel(/^Description/).fill("Draft");
  await page.locator("[data-region=details]").getByRole("button", { name: "More" }).click();
  await page.getByRole("menuitem", { name: "History" }).click();
  await page.getByRole("dialog").getByRole("row").nth(1).click();
  await page.getByRole("dialog").getByRole("row", { selected: true }).waitFor();
  await button(page, "Close").click();

  await rows(other, "Claims statistics.csv").click();
  await button(other, "Lock").click();
  await button(other, "Unlock").waitFor();
  await button(page, "Reload").click();
  await page.getByText("can't be changed now").waitFor();
  expect(await page.getByLabel(/^Description/).inputValue()).toBe("Draft");
});

test("an ACL is imported and deleted once, although the responses are lost", async () => {
  const page = await app.signIn();
  await page.getByRole("tab", { name: "ACLs" }).click();
  await button(page, "Import JSON").click();
  const text = page.getByRole("textbox", { name: "Import JSON" });
  await text.fill('{ "name": "Reviewers" }');
  await button(page, "Save").click();
  await page.getByText('The definition must be in "objJson".').waitFor();
  await text.fill('{ "objJson": { "name": "Reviewers" } }');
  await failNext(page, /^POST/, loseResponse);
  await button(page, "Save").click();
  const row = page.getByRole("row", { name: "Reviewers" });
  await row.press("Delete");

  await failNext(page, /^DELETE/, loseResponse);
  await button(page, "Delete").click();
  await page.getByText("Network Error").waitFor();
  await button(page, "Delete").click();
  await page.getByRole("dialog").waitFor({ state: "detached" });
  await row.waitFor({ state: "detached" });
});

test("a new version keeps what was changed while its dialog was open", async () => {
  const [page, other] = [await openInternal(), await openInternal()];
  await rows(page, "Audit report.pdf").click();
  await page.getByRole("tab", { name: "Versions" }).click();
  await button(page, "New version").click();
  await page.getByRole("dialog").getByLabel(/^Name/).fill("Audit.pdf");
  await page
    .locator("input[type=file]")
    .setInputFiles({ name: "a.txt", mimeType: "text/plain", buffer: Buffer.from("a") });

  await rows(other, "Audit report.pdf").click();
  await button(other, "Edit").click();
  await other.getByLabel(/^Description/).fill("Final");
  await button(other, "Save").click();
  await other.getByText("Saved Audit report.pdf.").waitFor();

  const sent = page.waitForRequest(
    (request) => request.headers().qvproxyurl?.endsWith("nextVersion") === true,
  );
  await button(page, "Create").click();
  expect((await sent).postDataJSON()).toMatchObject({ name: "Audit.pdf", description: "Final" });
});

test("a perspective that is opened while the host is away says so in its place, and can be tried again", async () => {
  const page = await openInternal();
  const host = `${app.address}/**`;
  await page.route(host, (route) => route.abort());
  await openPerspective(page, "Retention");
  await page.getByText("The screen could not be loaded.").waitFor();
  await page.unroute(host);
  await button(page, "Try again").click();
  await page.getByText("Insurance policies, end of contract").waitFor();
});

test("signing out asks while a file is uploaded, and then stops the upload", async () => {
  const page = await openInternal("Jonas Lindqvist");
  await failNext(page, /^POST .*files/, async () => {});
  await button(page, "New document").click();
  await page
    .locator("input[type=file]")
    .setInputFiles({ name: "a.txt", mimeType: "text/plain", buffer: Buffer.from("a") });
  await button(page, "Create").click();
  await page.getByRole("dialog").waitFor({ state: "detached" });
  await page.getByRole("tab", { name: "Search" }).click();

  await button(page, "Jonas Lindqvist").click();
  await button(page, "Sign out").click();
  await page.getByText("lost: Upload a.txt.").waitFor();
  await button(page, "Sign out").click();
  await button(page, "Sign in").waitFor();
});

test("a download of the wrong size fails", async () => {
  const page = await openInternal();
  await rows(page, "Claims statistics.csv").hover();
  await failNext(page, /^GET .*(stream|download)/, (route) => route.fulfill({ body: "short" }));
  await button(page, "Download").click();
  await page.getByText(/^Received 5 of \d+ bytes/).waitFor();
});
