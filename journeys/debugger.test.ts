/*
 * Drives the debugger in a real browser against one running app that both tests share. Each test
 * opens its own page through openDebugger, which sets a breakpoint on one element before the run
 * starts. The outcome is read from the debug panel, from border colours in the drawing, and from a
 * count of temporary models. That count covers the app and not one page, so a model left over from
 * an earlier run would upset the exact numbers expected here.
 */
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { ask, modeler, openProcesses, row } from "./process-models.ts";
import { type RunningApp, startApp } from "./running-app.ts";

let app: RunningApp;

beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app.stop());

const panel = (page: Page) => page.getByRole("complementary", { name: "Debug" });
const press = (page: Page, name: string) => page.getByRole("button", { name, exact: true }).click();
/**
 * Computed styles give colours in rgb() form, so expected values must be written that way,
 * whatever notation the style sheet uses.
 */
const borderOf = (page: Page, id: string) =>
  modeler(page)
    .locator(`#svg-${id} [id$=bg_frame]`)
    .evaluate((frame) => getComputedStyle(frame).stroke);
/**
 * %25 is an encoded percent sign, so the filter arrives as "tmp-%": keys that start with "tmp-".
 */
const temporaryModels = async (page: Page) =>
  (await ask(page, "/workflow/v1/runtime/models?keyLike=tmp-%25")).page;

/** Starts debugging a model of which one element has a breakpoint. */
async function openDebugger(): Promise<Page> {
  const page = await openProcesses(app);
  await row(page, "nw-claim-intake").hover();
  await press(page, "Debug");
  await press(page, "Set breakpoints");
  await page.locator("#hoverbox_covered").click();
  await press(page, "Select");
  return page;
}

test("a model is stepped through on its drawing, also after the network has failed", async () => {
  const page = await openDebugger();
  // The network fails after the first element has started.
  await page.route("**/proxy", (route) =>
    route.request().headers().qvproxyurl?.includes("historic") ? route.abort() : route.fallback(),
  );
  await press(page, "Continue");
  await panel(page).getByRole("alert").waitFor();
  // The route must go before "Check again", or the repeated request would be aborted as well.
  await page.unrouteAll();
  await press(page, "Check again");
  await panel(page).getByText("Halted").waitFor();
  await panel(page).getByText("HTTP result of Look up policy").waitFor();
  expect(await temporaryModels(page)).toMatchObject({ totalElements: 0 });
  expect(await borderOf(page, "lookUpPolicy")).toBe("rgb(102, 187, 106)");
  expect(await borderOf(page, "covered")).toBe("rgb(66, 165, 245)");
});

test("a changed value decides the way on, and no temporary model outlasts its window", async () => {
  const page = await openDebugger();
  await press(page, "Continue");
  await panel(page).getByText("Halted").waitFor();
  await press(page, "Change netAmount");
  await page.getByRole("dialog").getByLabel("Value").fill("9000");
  await page.keyboard.press("Enter");
  await press(page, "Continue");
  await page.getByRole("dialog").getByRole("button", { name: "Complete" }).click();
  await page.getByRole("dialog", { name: "Complete Approve payout" }).waitFor();
  expect(await temporaryModels(page)).toMatchObject({ totalElements: 1 });

  // Another window leaves the model alone until its own window has closed.
  const other = await page.context().newPage();
  await other.goto(app.address);
  await row(other, "nw-claim-intake").waitFor();
  expect(await temporaryModels(other)).toMatchObject({ totalElements: 1 });
  await page.close();
  await other.reload();
  // The clean-up shows no sign on the page, so the count is polled.
  await expect.poll(() => temporaryModels(other), { timeout: 10_000 }).toMatchObject({ totalElements: 0 });

  // That window's model opens again in the debugger, and closing it cleans up at once.
  await press(other, "Continue");
  await other.getByRole("dialog").getByRole("button", { name: "Cancel" }).click();
  await other.getByRole("button", { name: "Close", exact: true }).first().click();
  await expect.poll(() => temporaryModels(other), { timeout: 10_000 }).toMatchObject({ totalElements: 0 });
});
