/*
 * Follows process instances through suspension, termination, retries, failures and the way to
 * their tasks. The tests share one app and find instances by the start of a row's accessible name.
 * Failures are produced in two ways: a fault registered in the sandbox, or an answer put in place
 * of a call of the page itself.
 */
import type { Page, Request } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { failNext } from "./failures.ts";
import { type RunningApp, startApp } from "./running-app.ts";

let app: RunningApp;

beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app.stop());

async function openInstances(): Promise<Page> {
  const page = await app.signIn();
  await page.getByRole("button", { name: "Process" }).click();
  await page.getByRole("tab", { name: "Process Instances" }).click();
  return page;
}

/** The target of a proxied call. */
const address = (request: Request): string => request.headers().qvproxyurl ?? "";

/**
 * The name becomes part of a regular expression, so callers can pass patterns but have to escape
 * brackets and dots. It is anchored at the start of the row, where the instance's name stands.
 */
const row = (page: Page, name: string) => page.getByRole("row", { name: new RegExp(`^${name}`) });

async function act(page: Page, name: string, action: string): Promise<void> {
  await row(page, name).hover();
  await row(page, name).getByRole("button", { name: action, exact: true }).click();
}

test("the list follows what is done to an instance", async () => {
  const page = await openInstances();
  // The digits that may vary are left open: "KFZ-2031-08855 Claim intake (v. 2)" would match.
  const name = "KFZ-\\d+-08855 Claim intake \\(v\\. \\d+\\)";
  await act(page, name, "Suspend");
  // The text right after the name turns to "True" on suspending and back to "False" on activating.
  await row(page, `${name} True`).waitFor();
  await act(page, name, "Activate");
  await row(page, `${name} False`).waitFor();
  await act(page, name, "Terminate");
  await page.getByRole("dialog").getByRole("button", { name: "Terminate" }).click();
  await page.getByRole("dialog").waitFor({ state: "detached" });
  await row(page, name).waitFor({ state: "detached" });
});

test("a failed step is tried again, a variable comes in, and a picture that is refused says why", async () => {
  const page = await openInstances();
  // The wait is set up before the double click that causes the request, and its result is read
  // further down for the address of the diagram.
  const drawn = page.waitForRequest((request) => address(request).endsWith("/diagram"));
  await row(page, "KFZ-\\d+-08853").dblclick();
  const picture = page.getByAltText("Diagram of the instance");
  await picture.waitFor();
  const before = await picture.getAttribute("src");
  await page.getByRole("button", { name: "Try again" }).click();
  await page.getByRole("list", { name: "Executions" }).getByText("Assess claim").waitFor();
  // A new `src` shows that the picture was fetched again after the retry. Waiting for it also
  // keeps that fetch from running into the fault set next.
  await expect.poll(() => picture.getAttribute("src")).not.toBe(before);

  // The browser calls the proxy, so the path for the fault comes from the target address in the
  // header, not from the request's own URL.
  const body = JSON.stringify({
    path: new URL(address(await drawn)).pathname,
    status: 503,
    body: { message: "The drawing service rests" },
  });
  const headers = { "content-type": "application/json" };
  await fetch(`${app.sandbox}/sandbox/faults`, { method: "POST", headers, body });
  await page.getByRole("button", { name: "Add variables" }).click();
  const dialog = page.getByRole("dialog");
  await dialog.getByLabel("Name").fill("priority");
  await dialog.getByLabel("Value").fill("high");
  await dialog.getByRole("button", { name: "Inject" }).click();
  // The variable has to arrive even though the picture that is redrawn with it gets refused.
  await page.getByRole("table", { name: "Variables" }).getByText("priority").waitFor();
  const refusal = page.getByRole("alert").filter({ hasText: "ERROR" });
  expect(await refusal.innerText()).toContain("The drawing service rests");
});

test("a message leads to the started instance, and the instance to its open task", async () => {
  const page = await openInstances();
  await page.getByRole("tab", { name: "Process Models" }).click();
  await act(page, "Claim intake", "Start");
  const dialog = page.getByRole("dialog");
  await dialog.getByLabel("Instance name").fill("Broken window");
  await dialog.getByRole("button", { name: "Start" }).click();
  await page.getByRole("status").getByRole("button", { name: "Show" }).click();
  await page.getByAltText("Diagram of the instance").waitFor();

  await page.getByRole("button", { name: "Back to Process Instances" }).click();
  await row(page, "Broken window").click();
  await page.getByRole("button", { name: "Assess claim" }).click();
  await page.getByRole("button", { name: "COMPLETE" }).waitFor();

  // The page shows both texts of this job in its message, so they have to agree with the last line
  // of the test.
  const job = { id: "j", elementName: "Assess claim", exceptionMessage: "The timer has no time" };
  // Has to be in place before the start, after which the page asks for failed jobs.
  await failNext(page, /^GET .*\/failedasync-jobs/, (route) =>
    route.fulfill({ json: { _embedded: { "failedasync-jobs": [job] } } }),
  );
  await page.getByRole("tab", { name: "Process Models" }).click();
  await act(page, "Claim intake", "Start");
  // `dialog` is a locator and is looked up anew on each use, so it finds this second dialog too.
  await dialog.getByRole("button", { name: "Start" }).click();
  await page.getByText("It has failed at Assess claim: The timer has no time").waitFor();
});
