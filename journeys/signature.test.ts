/*
 * Runs the signature screen end to end, with its signing popup, links to documents, brandings,
 * e-mails and a start from a bare token. Requests are replaced, cut or robbed of their answer on
 * the way, and the tests then check that the work goes on and that nothing is done twice. The app
 * page and the popup report to each other through an entry in local storage, which the first test
 * also overwrites to imitate another tab. Results are checked outside the page too, in the
 * downloaded file and in the sandbox's list of mails.
 */
import { readFile } from "node:fs/promises";
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { readText } from "#sandbox/documents";
import { cutConnection, failNext, loseResponse } from "./failures.ts";
import { type RunningApp, startApp } from "./running-app.ts";
import { openPerspective } from "./screens.ts";

let app: RunningApp;

beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app.stop());

/**
 * An exact name keeps "Sign" apart from "Signed file". Of several matches the last in the document
 * is taken, which lets a button in a dialog win over one of the same name that stands before it.
 */
const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true }).last();

/**
 * Returns once the popup shows its "Sign" button, so callers can act in it at once. The wait for
 * the popup is started along with the click, so that its event isn't missed.
 */
async function popupOf(page: Page, name: string): Promise<Page> {
  const [popup] = await Promise.all([page.waitForEvent("popup"), button(page, name).click()]);
  await button(popup, "Sign").waitFor();
  return popup;
}

test("a file of the library is signed in the popup, after a first one was closed unsigned", async () => {
  const page = await app.signIn();
  await page.getByText("Internal", { exact: true }).dblclick();
  await page.getByText("Audit report.pdf").click({ button: "right" });
  await page.getByRole("menuitem", { name: "Signature" }).click();

  // The replaced script has another digest than the configured one and must be refused. `times: 1`
  // ends the replacement after one request, so the next attempt gets the real script.
  await page.route("**/signature.js", (route) => route.fulfill({ body: "window.changed = true" }), {
    times: 1,
  });
  await page.getByLabel("Document name").fill("Audit.pdf");
  await button(page, "Upload and sign").click();
  await page.getByText("doesn't have a digest that the configuration lists").waitFor();

  // The document whose confirmation is lost is found, and not uploaded again.
  await failNext(page, /^POST .*\/documents\/$/, loseResponse);
  await (await popupOf(page, "Upload and sign")).close();
  await page.getByText("closed without a signature. The request is still open.").waitFor();

  // The request from the closed popup is still open, so this button opens its window again instead
  // of uploading the document once more.
  const popup = await popupOf(page, "Open signing window");
  // The window of another tab has returned. This one is looked at every 300 ms.
  await page.evaluate(() => localStorage.setItem("libApp_signPopup", "PopupClosed|another"));
  // A wait of 500 ms is longer than the interval of 300 ms, so the entry of the other tab has been
  // looked at before the next line checks that signing goes on.
  await page.waitForTimeout(500);
  expect(await page.getByText("Signing is in progress").isVisible()).toBe(true);
  await Promise.all([popup.waitForEvent("close"), button(popup, "Sign").click()]);
  const [download] = await Promise.all([page.waitForEvent("download"), button(page, "Signed file").click()]);
  // The name comes from the one typed above: "Audit.pdf" becomes "Audit (signed).pdf".
  expect(download.suggestedFilename()).toBe("Audit (signed).pdf");
  // The `s` flag lets the dots cross line breaks. The pattern also fixes the order: the content,
  // then the heading of the signatures, then the signer.
  expect(await readText(await readFile(await download.path()))).toMatch(
    /Audit report.*Signatures.*Miriam Keller/s,
  );
  expect(await page.evaluate(() => localStorage.getItem("libApp_signPopup"))).toBe("reset");
});

test("a link finds a document on the third page, brandings keep their logo and are deleted once, and an e-mail goes out", async () => {
  const page = await app.signIn();
  await page.goto(`${app.address}/?action=popupredirect&id=UUID|51600001-0000-4000-8000-000000000025`);
  await page.getByRole("heading", { name: "Settlement agreement CL-24012.pdf" }).waitFor();

  await page.getByRole("tab", { name: "Brandings" }).click();
  await page.getByText("Nordwind Sign").dblclick();
  await page.getByRole("dialog").getByLabel("Product name").fill("Claims Sign");
  await button(page, "Save").click();
  // The logo is shown in a frame, so its presence in the renamed row shows that saving another
  // field has kept it.
  await page.getByRole("row", { name: "Claims Sign" }).locator("iframe").waitFor();

  const partner = page.getByRole("row", { name: "Nordwind Partner Sign" });
  await partner.click({ button: "right" });
  await page.getByRole("menuitem", { name: "Delete" }).click();
  await failNext(page, /^DELETE .*\/brandings\//, loseResponse);
  await button(page, "Delete").click();
  // The answer to the deletion is lost, yet the dialog has to close and the row has to go, as
  // after a confirmed deletion.
  await page.getByRole("dialog").waitFor({ state: "detached" });
  await partner.waitFor({ state: "detached" });

  await openPerspective(page, "Messaging");
  // The separators differ and the last one has nothing after it. The result still has to be two
  // recipients, without an empty third.
  await page.getByLabel(/^To/).fill("ann@x.example, bo@x.example;");
  await page.getByLabel("Subject").fill("Your claim");
  await failNext(page, /emails$/, cutConnection);
  await button(page, "Send").click();
  await button(page, "Send again").click();
  await page.getByText("Successfully sent email job.").waitFor();
  const mails = (await (await fetch(`${app.sandbox}/sandbox/mail`)).json()) as {
    to: string;
    subject: string;
  }[];
  // The list has exactly one mail for each address. Had the cut attempt also been delivered, there
  // would be more than these two.
  expect(mails.filter(({ subject }) => subject === "Your claim").map(({ to }) => to)).toEqual([
    "ann@x.example",
    "bo@x.example",
  ]);
});

test("a demo, which has no subscription's configuration, runs the services' scripts", async () => {
  const signedIn = await app.signIn();
  // The token is taken from the first request that carries one while the perspective opens.
  // Playwright gives header names in lower case.
  const [call] = await Promise.all([
    signedIn.waitForRequest((request) => "authorization" in request.headers()),
    openPerspective(signedIn, "Communications"),
  ]);
  const page = await (await app.open()).newPage();
  // The token goes into the fragment of the address without its "Bearer " prefix, and this page
  // starts with it instead of a sign-in.
  await page.goto(`${app.address}/#token=${call.headers().authorization?.replace("Bearer ", "")}`);
  await openPerspective(page, "BI & Reporting");
  await button(page, "Process instances").click();
  await page.getByRole("table", { name: "By process" }).waitFor();

  await openPerspective(page, "Signature");
  // The wait for the file chooser has to be running when the button is clicked. The file then
  // comes from memory, so none is needed on disk.
  const [chooser] = await Promise.all([
    page.waitForEvent("filechooser"),
    button(page, "Choose file").click(),
  ]);
  await chooser.setFiles({ name: "Note.txt", mimeType: "text/plain", buffer: Buffer.from("Agreed") });
  await (await popupOf(page, "Upload and sign")).getByText("You sign as m.keller@nw.example").waitFor();
});
