import { afterAll, beforeAll, expect, test } from "vitest";
import { type RunningApp, startApp } from "./running-app.ts";

let app: RunningApp;

beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app.stop());

test("a developer signs in, sees the library, and stays signed in when the page loads anew", async () => {
  const page = await app.signIn();
  await page.getByText("Claims").first().waitFor();
  await page.reload();
  await page.getByText("Claims").first().waitFor();
  expect(await page.getByRole("button", { name: "Sign in" }).count()).toBe(0);
});
