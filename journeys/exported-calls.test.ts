import { execFileSync } from "node:child_process";
import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type RunningApp, startApp } from "./running-app.ts";

let app: RunningApp;
let page: Page;
const folder = mkdtempSync(join(tmpdir(), "lumetry-exports-"));

beforeAll(async () => {
  app = await startApp();
  page = await app.signIn();
  await page.getByText("Claims").first().waitFor();
  await page.keyboard.press("Control+j");
});
afterAll(async () => {
  await app.stop();
  rmSync(folder, { recursive: true, force: true });
});

/** Saves the drawer's calls as a Postman collection, after the panel has been filled in. */
async function exportCalls(fillIn: () => Promise<void>): Promise<string> {
  await page.getByRole("button", { name: "Export", exact: true }).click();
  await fillIn();
  const [download] = await Promise.all([
    page.waitForEvent("download"),
    page.getByRole("button", { name: /^Export \d+ calls/ }).click(),
  ]);
  const file = join(folder, download.suggestedFilename());
  await download.saveAs(file);
  return file;
}

/** Runs a collection as its user would, and returns the status of each answer by the name of its request. */
function run(collection: string, variables: Record<string, string> = {}): [name: string, status: number][] {
  const report = join(folder, "report.json");
  const given = Object.entries(variables).flatMap(([name, value]) => ["--env-var", `${name}=${value}`]);
  const reporter = ["--reporters", "json", "--reporter-json-export", report];
  execFileSync(process.execPath, [
    "node_modules/newman/bin/newman.js",
    "run",
    collection,
    ...reporter,
    ...given,
  ]);
  const { run: result } = JSON.parse(readFileSync(report, "utf8"));
  return result.executions.map(
    ({ item, response }: { item: { name: string }; response?: { code: number } }) => [
      item.name,
      response?.code ?? 0,
    ],
  );
}

test("calls exported to a Postman collection run there as they ran here", async () => {
  const answers = run(await exportCalls(async () => {}));
  expect(answers.length).toBeGreaterThan(3);
  expect(answers.filter(([, status]) => status !== 200)).toEqual([]);
});

test("an exported collection gets a token of its own once the secrets are entered", async () => {
  const file = await exportCalls(async () => {
    await page.getByRole("switch", { name: "Authentication calls" }).click();
    await page.getByRole("button", { name: "Password" }).click();
  });
  const account = {
    client_id: "claims-service",
    client_secret: "claims-service-secret",
    password: "sandbox",
  };
  const answers = run(file, account);
  expect(answers[0]).toEqual(["get-access-token", 200]);
  expect(answers.filter(([, status]) => status !== 200)).toEqual([]);
});
