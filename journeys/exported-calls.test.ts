/*
 * Runs the calls that a signed-in page has made a second time, outside the browser, and compares
 * the status codes. Both tests use the one page that `beforeAll` leaves with the API Drawer open,
 * so that setup has to come first.
 */
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { exportCalls, runCollection } from "./exported-collection.ts";
import { type RunningApp, startApp } from "./running-app.ts";

let app: RunningApp;
let page: Page;

beforeAll(async () => {
  app = await startApp();
  page = await app.signIn();
  await page.getByText("Claims").first().waitFor();
  await page.keyboard.press("ControlOrMeta+j");
});
afterAll(() => app.stop());

test("calls exported to a Postman collection run there as they ran here", async () => {
  const answers = runCollection(await exportCalls(page));
  expect(answers.length).toBeGreaterThan(3);
  // A request without an answer has status 0 in `runCollection`, so it turns up here as well.
  expect(answers.filter(([, status]) => status !== 200)).toEqual([]);
});

test("an exported collection gets a token of its own once the secrets are entered", async () => {
  const file = await exportCalls(page, async () => {
    await page.getByRole("switch", { name: "Authentication calls" }).click();
    await page.getByRole("button", { name: "Password" }).click();
  });
  const account = {
    client_id: "claims-service",
    client_secret: "claims-service-secret",
    password: "sandbox",
  };
  const answers = runCollection(file, account);
  // The order counts: the request for the token has to come before the calls that need it.
  expect(answers[0]).toEqual(["get-access-token", 200]);
  expect(answers.filter(([, status]) => status !== 200)).toEqual([]);
});
