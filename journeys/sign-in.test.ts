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

test("a session that can't be renewed for lack of a network goes on once there is one", async () => {
  const page = await app.signIn();
  await page.getByText("Claims").first().waitFor();
  await page.evaluate(() => localStorage.setItem("ROCP_tokenExpire", "0"));
  const platform = /api\.localhost/;
  await page.route(platform, (route) => route.abort());
  await page.reload();
  await page.getByText("You are still signed in").waitFor();
  await page.unroute(platform);
  await page.getByRole("button", { name: "Try again" }).click();
  await page.getByText("Claims").first().waitFor();
});
