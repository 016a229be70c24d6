/*
 * Opens every tab of every perspective and each listed screen, and expects neither problems nor
 * serious accessibility findings. The tests run concurrently and borrow windows from a shared
 * list: takeWindow resets a used one or signs in a new one, and a test puts its window back once
 * its screen has been checked. The storage saved in beforeAll is what makes a used window look
 * freshly signed in.
 */
import type { Page } from "playwright-core";
import { afterAll, beforeAll, describe, test, vi } from "vitest";
import { findSeriousViolations, watchProblems } from "./page-checks.ts";
import { type RunningApp, startApp } from "./running-app.ts";
import { screens } from "./screens.ts";

// With at most three tests at a time, no more than three windows are in use at once.
vi.setConfig({ testTimeout: 120_000, maxConcurrency: 3 });

let app: RunningApp;

/** The page's storage right after signing in. */
let signedIn: Record<string, string>;

/** Windows whose screen has been checked. A new window would take longer than most checks. */
const freeWindows: Page[] = [];

beforeAll(async () => {
  app = await startApp();
  const page = await app.signIn();
  signedIn = await page.evaluate(() => ({ ...localStorage }));
  freeWindows.push(page);
});
afterAll(() => app.stop());

/** A window that shows the first screen, and remembers no other one. */
async function takeWindow(): Promise<Page> {
  const page = freeWindows.pop();
  if (!page) return app.signIn();
  // Drops the listeners that the previous test's watchProblems left on this page.
  page.removeAllListeners();
  // Storage belongs to the origin, so it can be reset from an image of the same address, where no
  // script of the app runs that could write its state back.
  await page.goto(`${app.address}/icon.svg`);
  await page.evaluate((entries) => {
    sessionStorage.clear();
    localStorage.clear();
    Object.assign(localStorage, entries);
  }, signedIn);
  await page.goto(app.address);
  await page.getByRole("tablist").first().waitFor();
  return page;
}

/** The migration asks in this way whether the destination has a type. */
const isLookup = (problem: string) => /^404 GET .*\/workspace\/types\//.test(problem);

const settled = (page: Page) =>
  page.waitForFunction(() => !document.querySelector("main :is([aria-busy=true], [role=progressbar])"));

describe.concurrent("without an error, a failed call or a serious accessibility finding", () => {
  test("every tab of every perspective", async ({ expect }) => {
    const page = await takeWindow();
    const problems = watchProblems(page);
    const tabs = page.locator("[data-region=tabs]").getByRole("tab");
    for (const perspective of await page.locator("[data-region=rail] section button").all()) {
      await perspective.click();
      for (const tab of await tabs.all()) {
        await tab.click();
        await settled(page);
        const place = `${await perspective.innerText()}, ${await tab.innerText()}`;
        // Emptying the list with splice charges each problem to the tab during which it arose. The
        // soft expectation below lets the remaining tabs be checked after a finding.
        const findings = [...(await findSeriousViolations(page)), ...problems.splice(0)];
        expect.soft(findings, place).toEqual([]);
      }
    }
    freeWindows.push(page);
  }, 300_000);

  test.for(screens)("$name", async ({ open }, { expect }) => {
    const page = await takeWindow();
    const problems = watchProblems(page);
    await open(page);
    const findings = await findSeriousViolations(page);
    // Returned before the expectation, so a finding doesn't cost a window. If opening or checking
    // throws, the window stays out of the list.
    freeWindows.push(page);
    expect([...findings, ...problems.filter((problem) => !isLookup(problem))]).toEqual([]);
  });
});
