/*
 * Builds, runs, saves and links automations in the editor, and checks what their links and row
 * buttons do. The tests share one app but sign in separately. Steps are numbered from 0, and an
 * input can refer to an earlier step's result, as in ${0.capture.fileId}. The locators address
 * steps by position and inputs by name, and readSteps turns the editor's state into plain data
 * that can be compared before and after a reload. Two tests replace the stored automation on its
 * way to the page, to see how the app treats content it didn't write.
 */
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type RunningApp, requestToken, startApp } from "./running-app.ts";
import { openAutomation } from "./screens.ts";

let app: RunningApp;

beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app.stop());

const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true }).last();
const steps = (page: Page) => page.getByRole("list", { name: "Steps" }).getByRole("button");
const value = (page: Page, input: string) => page.getByRole("combobox", { name: `Value of ${input}` });
/**
 * The backslash keeps the first dollar sign as text, so reference("currentId") gives
 * "${currentId}".
 */
const reference = (path: string) => `\${${path}}`;

async function choose(page: Page, field: string, option: string) {
  await page.getByRole("combobox", { name: field }).click();
  await page.getByRole("option", { name: option }).click();
}

/** What the editor shows for each step. */
async function readSteps(page: Page): Promise<unknown[]> {
  const read: unknown[] = [];
  for (const [position, step] of (await steps(page).all()).entries()) {
    await step.click();
    // Without this wait, the inputs of the step shown before could be read for the one just
    // clicked.
    await page.getByRole("heading", { name: `Step ${position}:` }).waitFor();
    // Both properties are needed: the value of a checkbox is the same whether it is checked or
    // not.
    read.push(
      await page
        .locator(".panel input")
        .evaluateAll((inputs: HTMLInputElement[]) => inputs.map(({ value, checked }) => [value, checked])),
    );
  }
  return read;
}

test("a document is captured, goes through a workflow and is sent for signature", async () => {
  const page = await app.signIn();
  await openAutomation(page, "Towing invoice Nordring 55140.pdf");
  await button(page, "Add step").click();
  await choose(page, "Value of file", reference("currentId"));
  await button(page, "Add step").click();
  await choose(page, "Action", "Start workflow");
  await choose(page, "Workflow", "Classify document");
  // This is step 1 and it refers to step 2, which hasn't run yet when this one starts. The first
  // run therefore has to stop here with a message.
  await value(page, "fileId").fill(reference("2.capture.fileId"));
  await page.getByLabel("Start asynchronously").check();
  await page.getByLabel("Wait until it has ended").check();
  await page.getByLabel("Variable to show").fill("Status");
  await button(page, "Add step").click();
  await choose(page, "Action", "Upload for signature");
  await choose(page, "Value of file", "fileId as a capture file");

  await button(page, "Run").click();
  await page.getByRole("alert").getByText("Step 2 has no result.").waitFor();
  // The pattern fixes the order of the states: step 0 done, step 1 failed, step 2 never started.
  // Its s flag lets the dots cross line breaks.
  expect((await steps(page).allInnerTexts()).join()).toMatch(/Done.*Failed.*Pending/s);

  // No step is clicked first, so after the failed run the editor has to be showing the inputs of
  // the step that failed.
  await value(page, "fileId").fill(reference("0.capture.fileId"));
  await button(page, "Run").click();
  await steps(page).nth(2).getByText("Done").waitFor();
  await steps(page).nth(1).click();
  expect(await page.getByRole("region", { name: "Input" }).innerText()).toMatch(/fileId\s+string\s+\S+PDF/);
  expect(await page.getByRole("region", { name: "Result" }).innerText()).toMatch(
    /documentType\s+string\s+Invoice/,
  );

  await page.keyboard.press("ControlOrMeta+j");
  await button(page, "Whole screen").click();
  // The workflow's own call of the capture service is among them.
  for (const call of [
    "session/files",
    "process-instances",
    "historic-process",
    "services/classify",
    "v1/documents",
  ])
    await page.getByRole("option").filter({ hasText: call }).first().waitFor();
});

test("saved steps come back by link, and a link runs them once the user agrees", async () => {
  const page = await app.signIn();
  await openAutomation(page, "Towing invoice Nordring 55140.pdf");
  await button(page, "Open").click();
  await page.getByRole("dialog").getByText("Classify and sign", { exact: true }).dblclick();
  await steps(page).nth(1).click();
  // The change makes the saved copy differ from the automation that was opened, so the comparison
  // after following the link also proves that the edit was stored.
  await page.getByLabel("Variable to show").fill("documentType");
  const edited = await readSteps(page);
  await button(page, "Save as").click();
  await page.getByRole("dialog").getByLabel("Name").fill("Sign invoice");
  await button(page, "Save").click();
  await button(page, "Show link").click();
  await page.getByRole("menuitem", { name: "Link that opens it" }).click();
  const link = await page.getByRole("textbox", { name: "Link" }).inputValue();
  await page.goto(link);
  await page.getByRole("heading", { name: "Sign invoice" }).waitFor();
  expect(await readSteps(page)).toEqual(edited);

  // Only the action in the link changes, so it points to the same saved automation but asks to run
  // it.
  await page.goto(link.replace("automationload", "automationrun"));
  const question = page.getByRole("dialog", { name: "Run Sign invoice" });
  await question.getByText("m.keller@nw.example").waitFor();
  expect(await question.getByRole("listitem").allInnerTexts()).toContain("file: The current object");
  await question.getByRole("button", { name: "Cancel" }).click();
  // Cancelling must leave the steps in the editor, and starting them from there has to ask the
  // same question again.
  await button(page, "Run").click();
  await question.getByRole("button", { name: "Run" }).click();
  // The page was reached by a link and not from a document, so the input "The current object" has
  // nothing to stand for.
  await page.getByRole("alert").getByText("There is no current object.").waitFor();
  // The address no longer holds the running action, so a reload would just open the steps.
  expect(page.url()).toContain("action=automationload");
});

test("no link writes anything by itself", async () => {
  const headers = { authorization: `Bearer ${await requestToken(app)}` };
  // Asks the sandbox directly for the id of an entry with the given name. If no entry has the
  // name, reading its id throws and the test ends there. The callers ask for up to 1000 entries,
  // so that the wanted one is on the first page.
  const find = async (path: string, list: string, name: string): Promise<string> => {
    const answer = await fetch(`${app.sandbox}${path}`, { headers });
    return (await answer.json())._embedded[list].find((entry: { name: string }) => entry.name === name).id;
  };
  const files = "/cms/instances/file/cms_file?page=1&items-per-page=1000";
  const automation = await find(files, "collection", "Classify and sign");
  const document = await find(files, "collection", "Claims handbook.pdf");
  const task = await find("/workflow/v1/tasks?offset=0&count=1000", "tasks", "Assess claim");

  const page = await app.signIn();
  const written: string[] = [];
  // Attached after signing in, so that the requests of the sign-in itself don't count. The proxy
  // header is preferred because it tells where a call was bound for.
  page.on("request", (request) => {
    if (request.method() !== "GET") written.push(request.headers().qvproxyurl ?? request.url());
  });
  // The name ends in U+202E, which reverses the direction of the text after it, and the value asks
  // for the access token. The warning about step 0 has to appear all the same.
  const variableMappings = [{ name: "note\u202e", type: "string", value: `\${token}` }];
  // Each stored file is answered with this one-step automation, and all other requests take their
  // usual way through fallback.
  await page.route("**/*", (route) =>
    route.request().headers().qvproxyurl?.endsWith("/stream")
      ? route.fulfill({
          json: [{ runAction: "workflow", componentName: "classifyDocument", variableMappings }],
        })
      : route.fallback(),
  );
  for (const [link, shown] of [
    [`action=automationrun&id=${automation}`, "Step 0 would get your access token"],
    [`action=signature&id=${document}`, "Upload and sign"],
    [`action=popupredirect&id=${document}`, "Upload and sign"],
    [`action=viewTask&id=${task}`, "Assess claim"],
  ]) {
    await page.goto(`${app.address}/?${link}`);
    await page
      .getByText(shown ?? "")
      .first()
      .waitFor();
    // The expected text can appear before the last request has gone out, so the page has to fall
    // quiet before the next link is opened.
    await page.waitForLoadState("networkidle");
  }
  expect(written).toEqual([]);
});

test("a row button asks for its input and runs; a damaged file says so", async () => {
  const page = await app.signIn();
  await page.getByText("Automations", { exact: true }).waitFor();
  await page.getByText("Supplier invoices", { exact: true }).dblclick();
  const pressButton = async () => {
    await page.getByText("Glass invoice Alpenglas 77310.pdf").click({ button: "right" });
    await page.getByRole("menuitem", { name: "Privacy check" }).click();
  };

  // The answer breaks off in the middle of a key, so it can't be parsed as JSON.
  await page.route("**/*", (route) =>
    route.request().headers().qvproxyurl?.endsWith("/stream")
      ? route.fulfill({ body: '[{"runAc' })
      : route.fallback(),
  );
  await pressButton();
  await page.getByText("does not appear to be a valid automation configuration").waitFor();
  // From here the actual file is delivered again, which lets "Try again" succeed without reopening
  // anything.
  await page.unrouteAll();

  await button(page, "Try again").click();
  // The vertical bar has to reach the result unchanged, as the last expectation shows; text that
  // is cut at such a sign would lose "March".
  await page.getByRole("dialog").getByLabel("reason").fill("Audit | March");
  await button(page, "DONE").click();
  await steps(page).nth(2).getByText("Done").waitFor();
  expect(await page.getByRole("region", { name: "Result" }).innerText()).toMatch(
    /Alpenglas.*Audit \| March/s,
  );
});
