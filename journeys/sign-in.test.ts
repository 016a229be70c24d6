/*
 * Follows a browser session through sign-in, reload, renewal, refusal and end. The tests put a
 * session into the wanted state by changing its entries in local storage, or by intercepting
 * requests, and then reload the page or dispatch an event so that the app takes notice. They share
 * one app, and what one test does to a refresh token can matter to the next, so their order
 * counts.
 */
import type { Page, Route } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { failNext } from "./failures.ts";
import { type RunningApp, startApp } from "./running-app.ts";
import { openPerspective } from "./screens.ts";

let app: RunningApp;

beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app.stop());

/** Makes the session look old, as after a sleep. */
const age = (page: Page, changes: { token?: string; refreshToken?: string } = {}) =>
  page.evaluate((changed) => {
    // This runs in the page, which can't see the variables of the test, so the changes are passed
    // as an argument. The spread keeps the stored fields, `issued: 0` dates the session to 1970,
    // and the changes come last and win: `{ refreshToken: "" }` empties that field and leaves the
    // token as it was.
    for (const [key, value] of Object.entries(localStorage))
      if (key.startsWith("lib-session "))
        localStorage.setItem(key, JSON.stringify({ ...JSON.parse(value), issued: 0, ...changed }));
  }, changes);

test("a developer signs in, sees the library, and stays signed in when the page loads anew", async () => {
  const page = await app.signIn();
  await page.getByText("Claims").first().waitFor();
  await page.reload();
  await page.getByText("Claims").first().waitFor();
  // `count` doesn't wait. On a page that is still loading it would be 0 in any case, so the wait
  // for "Claims" has to come before it.
  expect(await page.getByRole("button", { name: "Sign in" }).count()).toBe(0);
});

test("a perspective chosen during the start waits for the subscription's configuration", async () => {
  const page = await app.signIn();
  const held: Route[] = [];
  // The handler stores the route without answering it, which leaves the request pending until the
  // test continues it. It is set up before the reload, so that it catches the request of the new
  // start.
  await failNext(page, /lib_app_config_file/, async (route) => void held.push(route));
  await page.reload();
  await openPerspective(page, "View");
  await expect.poll(() => held.length).toBe(1);
  // No tab may be there while the configuration is pending, although the perspective was already
  // chosen.
  expect(await page.getByRole("tab").count()).toBe(0);
  await held[0]?.continue();
  // The viewer only loads with the digest that this configuration lists.
  await page.getByRole("button", { name: "Select publication" }).waitFor();
});

test("a session that can't be renewed for lack of a network goes on once there is one", async () => {
  const page = await app.signIn();
  await page.getByText("Claims").first().waitFor();
  // An old session has to be renewed at the next start, and the route below makes the calls to the
  // platform fail.
  await age(page);
  const platform = /api\.localhost/;
  await page.route(platform, (route) => route.abort());
  await page.reload();
  await page.getByText("You are still signed in").waitFor();
  await page.unroute(platform);
  await page.getByRole("button", { name: "Try again" }).click();
  await page.getByText("Claims").first().waitFor();
});

test("a token that the platform refuses leads to a new sign-in", async () => {
  // The test above has used up the refresh token that the others begin with.
  const page = await app.signIn("Amara Okafor");
  // The status 401 refuses the token itself, unlike the aborted calls of the test before, after
  // which the session could go on.
  const refuse = (route: Route) => route.fulfill({ status: 401, json: { message: "Unknown key" } });
  // An old token is renewed first.
  for (let call = 0; call < 2; call++) await failNext(page, /cms\/service/, refuse);
  await page.reload();
  await page.getByRole("button", { name: "Sign in again" }).waitFor();
  // The handlers are removed before the new sign-in, so that none of them can answer its calls.
  await page.unrouteAll();
  await page.getByRole("button", { name: "Sign in again" }).click();
  await page.getByRole("button", { name: "Miriam Keller" }).click();
  await page.getByText("Claims").first().waitFor();
});

test("a session that ends amid unsaved work is renewed in a popup, also where sign-ins leave the page", async () => {
  const page = await app.signIn();
  await page.evaluate(() => {
    // The window settings have to exist by now: for a missing entry, `JSON.parse("")` throws.
    const own = JSON.parse(sessionStorage.getItem("lib-windowsettings") ?? "");
    sessionStorage.setItem("lib-windowsettings", JSON.stringify({ ...own, "lib-loginmode": "redirect" }));
  });
  await page.getByRole("button", { name: "App Config" }).click();
  const setting = page.getByRole("main").getByRole("textbox").first();
  await setting.fill("Not saved yet");
  // With an empty refresh token the old session can't be renewed silently, so the user has to take
  // part.
  await age(page, { refreshToken: "" });
  await page.evaluate(() => window.dispatchEvent(new Event("focus")));
  // The wait for the popup starts together with the click. If it began after the click, the event
  // could already have passed.
  const [popup] = await Promise.all([
    page.waitForEvent("popup"),
    page.getByRole("button", { name: "Refresh page" }).click(),
  ]);
  await Promise.all([
    popup.waitForEvent("close"),
    popup.getByRole("button", { name: "Miriam Keller" }).click(),
  ]);
  // The text was never stored, so it is still there only if the page wasn't left or reloaded
  // during the sign-in.
  expect(await setting.inputValue()).toBe("Not saved yet");
});

test("a page that the browser has kept isn't shown again after its session has ended", async () => {
  const page = await app.signIn();
  await page.evaluate(() => {
    // `Object.keys` returns a finished list, so removing entries inside the loop skips none.
    for (const key of Object.keys(localStorage))
      if (key.startsWith("lib-session ")) localStorage.removeItem(key);
    // Browsers fire `pageshow` with `persisted` set when they restore a page from the back/forward
    // cache. The scripts of such a page go on where they stopped, without a new start that would
    // look for the session.
    window.dispatchEvent(new PageTransitionEvent("pageshow", { persisted: true }));
  });
  await page.getByRole("button", { name: "Sign in", exact: true }).waitFor();
});
