import { execFileSync } from "node:child_process";
import { readFileSync } from "node:fs";
import type { Page } from "playwright-core";

/**
 * Saves the calls of the open API Drawer as a Postman collection, after the panel has been filled in. The browser
 * removes its folder of downloads when it ends.
 */
export async function exportCalls(page: Page, fillIn: () => Promise<void> = async () => {}): Promise<string> {
  await page.getByRole("button", { name: "Export", exact: true }).click();
  await fillIn();
  const [download] = await Promise.all([
    page.waitForEvent("download"),
    page.getByRole("button", { name: /^Export \d+ calls/ }).click(),
  ]);
  return download.path();
}

/** Runs a collection as its user would, and returns the status of each answer by the name of its request. */
export function runCollection(
  file: string,
  variables: Record<string, string> = {},
): [name: string, status: number][] {
  const report = `${file}-report.json`;
  const given = Object.entries(variables).flatMap(([name, value]) => ["--env-var", `${name}=${value}`]);
  const reporter = ["--reporters", "json", "--reporter-json-export", report];
  execFileSync(process.execPath, ["node_modules/newman/bin/newman.js", "run", file, ...reporter, ...given]);
  const { run } = JSON.parse(readFileSync(report, "utf8"));
  return run.executions.map(({ item, response }: { item: { name: string }; response?: { code: number } }) => [
    item.name,
    response?.code ?? 0,
  ]);
}
