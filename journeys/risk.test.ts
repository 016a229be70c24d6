/*
 * Runs the risk analysis and text mining on sample letters, and checks what they find, which calls
 * they make and which version they read. The tests share one running app but sign in to pages of
 * their own. A document is opened from the folder's list with `open`, so a test has to go back to
 * the library before it opens the next.
 */
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type RunningApp, startApp } from "./running-app.ts";

let app: RunningApp;

beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app.stop());

const press = (page: Page, name: string) => page.getByRole("button", { name, exact: true }).last().click();

async function open(page: Page, file: string, action: string): Promise<void> {
  await page.getByText(file).first().click({ button: "right" });
  await page.getByRole("menuitem", { name: action }).click();
}

async function choose(page: Page, field: string, option: string): Promise<void> {
  await page.getByRole("combobox", { name: field }).click();
  await page.getByRole("option", { name: option }).click();
}

test("a letter's personal data is found, and its web address is called only on a click", async () => {
  const page = await app.signIn();
  const calls: Record<string, string>[] = [];
  // Answers in place of the web address in the letter and keeps the headers of each call. Other
  // calls through the proxy go on as usual.
  await page.route("**/proxy", (route) => {
    const headers = route.request().headers();
    if (!headers.qvproxyurl?.startsWith("https://photos.example/")) return route.fallback();
    calls.push(headers);
    // The call is already in the list here, so the first gets 404 and the second 200.
    return route.fulfill({ status: calls.length === 1 ? 404 : 200, body: "" });
  });
  await page.getByText("Letters", { exact: true }).dblclick();
  await open(page, "Letter of thanks.pdf", "Risk analysis");
  await page.getByText("The scan has no findings.").waitFor();
  await press(page, "Library");

  await open(page, "Letter from Nina Albers.pdf", "Risk analysis");
  const findings = page.getByRole("region", { name: "Findings" });
  expect(await findings.innerText()).toMatch(/Health: 100.*Email: nina.*CreditCard: 4111111111111111/s);
  // Showing the findings alone must not call the address.
  expect(calls).toEqual([]);
  await press(page, "Check addresses");
  await findings.getByText("accident | is not reachable (404)").waitFor();
  await press(page, "Check addresses");
  await findings.getByText("accident | is reachable (200)").waitFor();
  // Two clicks, two calls, and neither passes the user's authorization on to the foreign address.
  expect(calls.map(({ authorization }) => authorization)).toEqual([undefined, undefined]);
  await press(page, "Library");

  await open(page, "Letter from Nina Albers.pdf", "Text mining");
  await choose(page, "Profile", "payment");
  await press(page, "Run");
  const report = page.getByRole("region", { name: "Risk report" });
  // No line break may follow CreditCard up to the end, so it has to be on the report's last line.
  expect(await report.innerText()).toMatch(/status: high.*PII risk\s+IBAN: DE89.*CreditCard[^\n]*$/s);

  await choose(page, "Endpoint", "Classify");
  await choose(page, "Action", "Video");
  await press(page, "Run");
  await page.getByText("The sandbox doesn't analyze videos").waitFor();
  // A refused run leaves the earlier report in place.
  expect(await report.innerText()).toContain("status: high");
});

test("an analysis reads the version that somebody has added since the list was loaded", async () => {
  const [page, other] = [await app.signIn(), await app.signIn("Amara Okafor")];
  // Both lists are loaded before the new version exists, so the first page knows only the old one.
  for (const each of [page, other]) await each.getByText("Letters", { exact: true }).dblclick();
  await open(page, "Letter of thanks.pdf", "Risk analysis");
  await page.getByText("The scan has no findings.").waitFor();

  await other.getByText("Letter of thanks.pdf").first().click();
  await other.getByRole("tab", { name: "Versions" }).click();
  await press(other, "New version");
  // The old version has no findings, so the address in this text can only come from the new one.
  const buffer = Buffer.from("Reach me at nina.albers@mail.example");
  await other.locator("input[type=file]").setInputFiles({ name: "a.txt", mimeType: "text/plain", buffer });
  await press(other, "Create");
  // The version has to be stored before the other page scans again.
  await other.getByText("has a new version.").waitFor();

  await press(page, "Scan again");
  await page.getByText("Email: nina.albers@mail.example").waitFor();
});
