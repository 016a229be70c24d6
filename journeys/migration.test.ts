/*
 * Takes a migration from its first run to a second one that clears its failures. The sandbox is
 * told to refuse an upload, so the first page ends with a failure to inspect and export. The
 * exported file is the sole link to the second sign-in, which loads it and continues until no
 * failures are left.
 */
import { readFileSync } from "node:fs";
import { afterAll, beforeAll, expect, test } from "vitest";
import { chooseSource, connectDestination } from "./migration-steps.ts";
import { type RunningApp, startApp } from "./running-app.ts";

let app: RunningApp;

beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app.stop());

test("a migration lists its failure, is exported, and is finished from the file in another window", async () => {
  const page = await app.signIn();
  await chooseSource(page, "Internal", "Training");
  await connectDestination(page);
  // Set before Start, so that the refusal is in place when uploads begin; its message returns in
  // the failure's text.
  const fault = { method: "POST", path: "/v3/files/fromStream", status: 507, body: { message: "Disk full" } };
  await fetch(`${app.sandbox}/sandbox/faults`, {
    method: "POST",
    headers: { "content-type": "application/json" },
    body: JSON.stringify(fault),
  });
  await page.getByRole("button", { name: "Start" }).click();
  await page.getByText(/^Migration finished, but \d+ items? failed/).waitFor();

  await page.getByRole("tab", { name: /^Failures/ }).click();
  await page.getByText("Error: Cannot upload the file (Disk full)").dblclick();
  await page.getByRole("grid", { name: "Calls" }).getByText("507", { exact: true }).waitFor();
  // Collapsing its parent takes the selection from the failed version.
  await page.getByRole("treeitem", { expanded: true }).first().locator(".caret").click();
  await page.getByText(/^All calls/).waitFor();

  // Listening starts before the close, which is not awaited. Dismissing the question keeps the
  // page open for the export.
  const question = page.waitForEvent("dialog");
  void page.close({ runBeforeUnload: true });
  await (await question).dismiss();
  const [download] = await Promise.all([
    page.waitForEvent("download"),
    page.getByRole("button", { name: "Export", exact: true }).first().click(),
  ]);
  const file = await download.path();
  // Neither the client secret nor a bearer token may end up in the exported file.
  expect(readFileSync(file, "utf8")).not.toMatch(/claims-service-secret|Bearer ey/);

  const other = await app.signIn();
  await other.getByRole("tab", { name: "Migration" }).click();
  await other.locator("input[type=file]").setInputFiles(file);
  await other.getByRole("button", { name: "Continue" }).click();
  await other.getByText("Migration finished.").waitFor();
  await other.getByRole("tab", { name: "Failures (0)" }).waitFor();
});
