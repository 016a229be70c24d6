import type { Page } from "playwright-core";
import { afterAll, beforeAll, describe, test, vi } from "vitest";
import { findSeriousViolations, watchProblems } from "./page-checks.ts";
import { type RunningApp, startApp } from "./running-app.ts";
import { screens } from "./screens.ts";

vi.setConfig({ testTimeout: 120_000, maxConcurrency: 3 });

let app: RunningApp;

beforeAll(async () => {
  app = await startApp();
  // Later windows share this session.
  await closeWindow(await app.signIn());
});
afterAll(() => app.stop());

const closeWindow = (page: Page) => page.context().close();

/** The migration asks in this way whether the destination has a type. */
const isLookup = (problem: string) => /^404 GET .*\/workspace\/types\//.test(problem);

const settled = (page: Page) =>
  page.waitForFunction(() => !document.querySelector("main :is([aria-busy=true], [role=progressbar])"));

describe.concurrent("without an error, a failed call or a serious accessibility finding", () => {
  test("every tab of every perspective", async ({ expect }) => {
    const page = await app.signIn();
    const problems = watchProblems(page);
    const tabs = page.locator("[data-region=tabs]").getByRole("tab");
    for (const perspective of await page.locator("[data-region=rail] section button").all()) {
      await perspective.click();
      for (const tab of await tabs.all()) {
        await tab.click();
        await settled(page);
        const place = `${await perspective.innerText()}, ${await tab.innerText()}`;
        const findings = [...(await findSeriousViolations(page)), ...problems.splice(0)];
        expect.soft(findings, place).toEqual([]);
      }
    }
    await closeWindow(page);
  }, 300_000);

  test.for(screens)("$name", async ({ open }, { expect }) => {
    const page = await app.signIn();
    const problems = watchProblems(page);
    await open(page);
    const findings = await findSeriousViolations(page);
    await closeWindow(page);
    expect([...findings, ...problems.filter((problem) => !isLookup(problem))]).toEqual([]);
  });
});
