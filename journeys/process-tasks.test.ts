/*
 * Takes process tasks through their whole life in a browser: claimed, filled in, completed,
 * delegated and resolved, with failed calls and other people's changes in between. The tests share
 * one running app, and each gets its page from `openProcesses`. `act` and `start` work on
 * whichever list is on screen, so the right tab has to be open before they are called. Calls
 * through `ask` go around the screens: they play the other person, or read what the server holds.
 */
import type { Page, Route } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { cutConnection, failNext, loseResponse, sendWebPage } from "./failures.ts";
import { ask, openProcesses, row } from "./process-models.ts";
import { type RunningApp, startApp } from "./running-app.ts";

let app: RunningApp;

beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app.stop());

/**
 * Takes the last match, because a row's action and the dialog it opens can have the same name. In
 * `start`, "Start" is both.
 */
const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true }).last();
const countRows = (page: Page) => page.locator("tbody tr[aria-rowindex]").count();
const amountField = (page: Page) => page.getByRole("textbox", { name: "Nettobetrag in EUR" });
const openTab = (page: Page, name: string) => page.getByRole("tab", { name, exact: true }).click();

/**
 * The row is looked up anew for the hover and for the click, so a list that renders again in
 * between leaves no stale element.
 */
async function act(page: Page, text: string, action: string): Promise<void> {
  await row(page, text).hover();
  await row(page, text).getByRole("button", { name: action, exact: true }).click();
}

/** Starts the model in the open list, and shows the tasks of the new instance. */
async function start(page: Page, key: string, name: string): Promise<void> {
  await act(page, key, "Start");
  await page.getByLabel("Instance name").fill(name);
  await button(page, "Start").click();
  // Waits for the notice, which is the only source of the ID: "Instance started with id: 42" is
  // split at ": " and gives "42".
  const notice = await page.getByText("Instance started with id:").innerText();
  await openTab(page, "Process Tasks");
  await page.getByLabel("Instance ID").fill(notice.split(": ")[1] ?? "");
  await page.keyboard.press("Enter");
  // The filtered list arrives some time after Enter, hence the poll. It fits only models that
  // begin with a single open task.
  await expect.poll(() => countRows(page)).toBe(1);
}

test("a claim is assessed, approved and signed, and is then found in the history", async () => {
  const page = await openProcesses(app);
  await start(page, "nw-claim-intake", "Hail damage");
  await act(page, "Assess claim", "Claim");
  await row(page, "m.keller").waitFor();
  await act(page, "Assess claim", "Open");
  // The form shows before its value is loaded. The format is German: a point for thousands, a
  // comma for decimals.
  await expect.poll(() => amountField(page).inputValue()).toBe("4.862,4");
  // An amount this high fails the validation, so nothing is completed and the form stays open for
  // the next entry.
  await amountField(page).fill("2000000");
  await button(page, "COMPLETE").click();
  await page.getByText("There are problems in the form validation").waitFor();
  // The comma is the decimal sign, so the history further down has to show the number 7980.5.
  await amountField(page).fill("7980,50");
  await page.getByRole("combobox", { name: "Schadenart" }).fill("Ha");
  await page.getByRole("option", { name: "Hagel" }).click();
  // Leaving a form with entries asks first. Cancel has to keep the form, or the next click would
  // find no COMPLETE.
  await openTab(page, "Process History");
  await button(page, "Cancel").click();
  await button(page, "COMPLETE").click();

  await act(page, "Approve payout", "Open");
  await button(page, "Reduce").waitFor();
  await button(page, "Approve").click();
  // This task is approved from the list, without opening its form.
  await act(page, "Sign settlement", "Approve");
  await row(page, "Sign settlement").waitFor({ state: "detached" });
  expect(await page.title()).toBe("KZR Lumetry");

  await openTab(page, "Process History");
  await openTab(page, "Instances");
  // The instance has ended with its last task, so it is looked for among the finished ones, by the
  // name that `start` gave it.
  await page.getByLabel("Finished only").click();
  await act(page, "Hail damage", "Details");
  const variables = page.getByRole("table", { name: "Variables" });
  // A row's accessible name is the text of its cells joined by spaces, so one string checks them
  // all.
  await variables.getByRole("row", { name: "netAmount double False 7980.5" }).waitFor();
  await variables.getByRole("row", { name: "damageType string False hail" }).waitFor();
  await variables.getByRole("row", { name: "payout string False Approve" }).waitFor();
  await page.emulateMedia({ media: "print" });
  // Whatever scrolls or clips on paper cuts off what page breaks have moved down.
  expect(
    await variables.evaluate((table) => getComputedStyle(table.closest("main") ?? table).overflowY),
  ).toBe("visible");
  await page.emulateMedia({ media: null });
  await openTab(page, "Diagram");
  await page.getByAltText("Diagram of the instance").waitFor();
  await openTab(page, "Tasks");
  // The three tasks done above: assess, approve and sign.
  await expect.poll(() => countRows(page)).toBe(3);
});

// Two calls with four failures each make eight rounds before the completion that counts, hence the
// longer timeout.
test("a link opens a task, whose entries outlast every failure until it is completed once", {
  timeout: 120_000,
}, async () => {
  const page = await openProcesses(app);
  const { id } = await ask(page, "/workflow/v1/process-instances", {
    processDefinitionKey: "nw-claim-intake",
  });
  // Asks the server, not the page, so a task that was completed in spite of an error message would
  // be noticed.
  const openTasks = async () => {
    const { _embedded } = await ask(page, `/workflow/v1/tasks?processInstanceId=${id}`);
    return (_embedded as { tasks: { id: string; name: string }[] }).tasks;
  };
  const [task] = await openTasks();
  // Completing it would claim it first.
  await ask(page, `/workflow/v1/tasks/${task?.id}`, { action: "claim", assignee: "m.keller" });
  await page.goto(`${app.address}?action=viewTask&id=${task?.id}`);
  const amount = amountField(page);
  await amount.fill("9000");

  const refuse = (route: Route) => route.fulfill({ status: 500, json: { message: "Refused" } });
  // Pairs each way to fail with the message that the page has to show for it.
  const failures: [fail: (route: Route) => Promise<void>, message: RegExp][] = [
    [cutConnection, /Code: ERR_NETWORK/],
    [refuse, /Refused/],
    [sendWebPage, /web page/],
    [(route) => route.fulfill({ body: "" }), /answer is empty/],
  ];
  // COMPLETE first stores the amount with a PUT and then completes the task with a POST. Each of
  // them fails in turn.
  for (const call of [/^PUT .*netAmount$/, /^POST .*\/tasks\//]) {
    for (const [fail, message] of failures) {
      await failNext(page, call, fail);
      await button(page, "COMPLETE").click();
      // Messages of earlier rounds may still be there, so the newest one counts.
      await page.getByRole("alert").filter({ hasText: message }).last().waitFor();
      // The button has to be enabled again before the next round can click it.
      await button(page, "COMPLETE").and(page.locator(":enabled")).waitFor();
      expect(await amount.inputValue()).toBe("9.000");
    }
    // `toMatchObject` also compares the length of arrays: exactly one task is open, and it is
    // still the first.
    expect(await openTasks()).toMatchObject([{ name: "Assess claim" }]);
  }
  // Here the page has to report success although the call's answer is lost, and the process must
  // have moved on by one task only.
  await failNext(page, /^POST .*\/tasks\//, loseResponse);
  await button(page, "COMPLETE").click();
  await page.getByText("Completed successfully the task").waitFor();
  const [next] = await openTasks();
  expect(next?.name).toBe("Approve payout");

  // Somebody else claims the next one while the list is open, and then completes it.
  const listed = row(page, "Approve payout").first();
  await listed.hover();
  await ask(page, `/workflow/v1/tasks/${next?.id}`, { action: "claim", assignee: "a.okafor" });
  await listed.getByRole("button", { name: "Approve", exact: true }).click();
  await page.getByText("The task is assigned to a.okafor.").waitFor();
  await listed.hover();
  await ask(page, `/workflow/v1/tasks/${next?.id}`, { action: "complete", outcome: "Approve" });
  await listed.getByRole("button", { name: "Open", exact: true }).click();
  await page.getByText("Approve payout has already ended.").waitFor();
});

test("a business model is imported, published and started, and its task delegated and resolved", async () => {
  const page = await openProcesses(app);
  const { _embedded } = await ask(page, "/workflow/v1/runtime/models?key=nw-fraud-check&latestVersion=true");
  const [model] = (_embedded as { models: { id: string }[] }).models;
  const { modelContent } = await ask(page, `/workflow/v1/runtime/models/${model?.id}`);
  await openTab(page, "Business Models");
  await button(page, "Import JSON").click();
  await page.getByRole("dialog").getByLabel("Name", { exact: true }).fill("Audit");
  // The key is replaced in the whole text, so that the import makes a model of its own and leaves
  // the one it was copied from alone.
  const json = JSON.stringify(modelContent).replaceAll("nw-fraud-check", "audit");
  await page.getByRole("textbox", { name: "Import JSON" }).fill(json);
  await button(page, "Save").click();
  await act(page, "Audit", "Publish");
  await page.getByText("Published Audit.").waitFor();
  await start(page, "Audit", "First audit");

  // The task is another person's.
  await act(page, "Investigate", "Delegate");
  await page.getByText("The task returns to y.tanaka").waitFor();
  await page.getByLabel("User").fill("s.haddad");
  await button(page, "Delegate").click();
  // The row is looked for only once the dialog with the same user name is gone.
  await page.getByRole("dialog").waitFor({ state: "detached" });
  await act(page, "s.haddad", "Resolve");
  await row(page, "s.haddad").waitFor({ state: "detached" });

  await openTab(page, "Business Models");
  await act(page, "Audit", "More");
  await page.getByRole("menuitem", { name: "Delete all versions" }).click();
  // Somebody else saves it once more.
  const flow = { deploymentSpace: "TENANT", name: "Audit", definition: JSON.parse(json) };
  // It has the same key, so it becomes version 2 while the question about deleting is still open.
  // The first Delete therefore leads to a new question, and only the second one deletes.
  await ask(page, "/workflow/v1/definition/workflow-definitions", { action: "save", flow });
  await button(page, "Delete").click();
  await page.getByText("Delete version 2 of Audit").waitFor();
  await button(page, "Delete").click();
  await row(page, "Audit").waitFor({ state: "detached" });
});
