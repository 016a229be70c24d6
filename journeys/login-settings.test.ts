import { readFile } from "node:fs/promises";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { text } from "node:stream/consumers";
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type RunningApp, startApp } from "./running-app.ts";
import { openPerspective } from "./screens.ts";

let app: RunningApp;

beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app.stop());

const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true });
const choosePerson = (page: Page, name = "Miriam Keller") => page.getByRole("button", { name }).click();
const inApp = (page: Page) => page.getByRole("navigation", { name: "Perspectives" }).waitFor();

test("a link that signs in at once comes back without asking for it again", async () => {
  const page = await (await app.open()).newPage();
  await page.goto(`${app.address}/?action=viewTask&id=7&autologin=true`);
  await choosePerson(page);
  await inApp(page);
  expect(page.url()).toBe(`${app.address}/?action=viewTask&id=7`);
});

test("a popup signs in a window that keeps its tokens to itself", async () => {
  const page = await (await app.open()).newPage();
  await page.goto(app.address);
  await button(page, "Session").click();
  const [popup] = await Promise.all([page.waitForEvent("popup"), button(page, "Sign in").click()]);
  await choosePerson(popup);
  await inApp(page);
  await page.reload();
  await inApp(page);
  expect(
    await page.evaluate(() => Object.keys(localStorage).filter((key) => key.startsWith("lib-session "))),
  ).toEqual([]);
});

test("the file of the organization browser signs in to the tenant that was picked there", async () => {
  const page = await (await app.open()).newPage();
  await page.goto(app.address);
  const [browser] = await Promise.all([
    page.waitForEvent("popup"),
    button(page, "Organization browser").click(),
  ]);
  await button(browser, "Sign in").click();
  await choosePerson(browser);
  await browser.getByText("Nordwind Insurance").click();
  await button(browser, "Sign in to Nordwind Insurance").click();
  await choosePerson(browser);
  await browser.getByText("Claims").click();
  await browser.getByText("Nordwind Test").click();
  const [download] = await Promise.all([
    browser.waitForEvent("download"),
    button(browser, "Save settings file").click(),
  ]);
  const name = download.suggestedFilename();
  expect(name).toBe("lumetry_Settings_Claims_Nordwind Test.json");

  const buffer = await readFile(await download.path());
  await page.getByLabel("Settings file").setInputFiles({ name, mimeType: "text/plain", buffer });
  await page.getByText(`The form comes from ${name}.`).waitFor();
  await button(page, "Redirect").click();
  await button(page, "Sign in").click();
  await choosePerson(page);
  await inApp(page);
  await page.getByRole("button", { name: /^nordwind-test .*Login settings$/ }).waitFor();
});

test("a window sends nothing to the tenant that another window has signed in to", async () => {
  const first = await app.signIn();
  const second = await first.context().newPage();
  await second.goto(app.address);
  await button(second, "Miriam Keller").click();
  await button(second, "Sign out").click();
  await first.getByRole("dialog", { name: "Session expired" }).waitFor();
  await button(first, "Cancel").click();
  await button(first, "Miriam Keller").click();
  await button(first, "Sign in").waitFor();
  await first.keyboard.press("Escape");

  await second.getByLabel("Tenant ID").fill("nordwind-test");
  await button(second, "Redirect").click();
  await button(second, "Sign in").click();
  await choosePerson(second);
  await inApp(second);
  await first.getByRole("tab", { name: "Types" }).click();
  await button(first, "Sign in again").waitFor();

  await first.reload();
  await button(first, "Sign in").waitFor();
  expect(await first.getByLabel("Tenant ID").inputValue()).toBe("nordwind-dev");
});

test("windows stay with their own tenant and place when they load anew, and one signs out alone", async () => {
  const first = await app.signIn();
  await openPerspective(first, "Process");
  const second = await first.context().newPage();
  await second.goto(app.address);
  await openPerspective(second, "Forms");
  await second.getByRole("button", { name: /Login settings$/ }).click();
  await second.getByLabel("Tenant ID").fill("maris-orders");
  await second.getByLabel("Client ID").fill("orders-console");
  await button(second, "Redirect").click();
  await button(second, "Save and sign in").click();
  await choosePerson(second);
  await inApp(second);

  for (const [page, tenant, client, tab] of [
    [first, "nordwind-dev", "claims-console", "Process Models"],
    [second, "maris-orders", "orders-console", "Forms"],
  ] as const) {
    await page.reload();
    await page.getByRole("tab", { name: tab, selected: true }).waitFor();
    await page.getByRole("button", { name: new RegExp(`^${tenant} .*Login settings$`) }).click();
    expect(await page.getByLabel("Client ID").inputValue()).toBe(client);
    await page.keyboard.press("Escape");
  }

  await button(second, "Miriam Keller").click();
  await button(second, "Sign out").click();
  await second.getByLabel("Tenant ID").waitFor();
  await first.reload();
  await inApp(first);
});

test("an open window keeps its entries while others sign in, in another's name or with other settings", {
  timeout: 120_000,
}, async () => {
  const first = await app.signIn();
  await button(first, "App Config").click();
  const entry = first.getByLabel("Name of library_browse");
  await entry.fill("Folders");
  const second = await first.context().newPage();
  await second.goto(app.address);
  const signInAs = async (signedIn: string, next: string) => {
    await button(second, signedIn).click();
    await button(second, "Sign out").click();
    await button(second, "Redirect").click();
    await button(second, "Sign in").click();
    await choosePerson(second, next);
    await inApp(second);
  };
  await signInAs("Miriam Keller", "Amara Okafor");
  const replaced = first.getByRole("dialog", { name: "Signed in as another person" });
  await replaced.getByText("Amara Okafor has signed in").waitFor();
  await signInAs("Amara Okafor", "Miriam Keller");
  await replaced.waitFor({ state: "detached" });

  await second.getByRole("button", { name: /Login settings$/ }).click();
  await button(second, "Session").click();
  await button(second, "Popup").click();
  await button(second, "Save and sign in").click();
  await second.getByRole("button", { name: "Miriam Keller" }).waitFor();
  expect(await button(first, "Refresh page").count()).toBe(0);
  await first.evaluate(() => {
    for (const key of Object.keys(localStorage))
      if (key.startsWith("lib-session ")) localStorage.removeItem(key);
    window.dispatchEvent(new Event("focus"));
  });
  const platform = /api\.localhost/;
  await first.route(platform, (route) => route.abort());
  await button(first, "Refresh page").click();
  await first.getByRole("dialog", { name: "Signing in failed" }).waitFor();
  await first.unroute(platform);
  const [popup] = await Promise.all([first.waitForEvent("popup"), button(first, "Try again").click()]);
  await choosePerson(popup);
  await button(first, "Miriam Keller").click();
  await button(first, "Sign out").waitFor();
  expect(await entry.inputValue()).toBe("Folders");
});

test("a configuration that is applied to the subscription counts from the next start, with what others have set", {
  timeout: 120_000,
}, async () => {
  const page = await app.signIn();
  const other = await page.context().newPage();
  await other.goto(app.address);
  const set = async (window: Page, label: string, value: string) => {
    await button(window, "App Config").click();
    await window.getByLabel(label).fill(value);
    await button(window, "Apply to current subscription").click();
    await button(window, "Apply").click();
    await window.getByText("The configuration is stored for the subscription.").waitFor();
  };
  await button(other, "App Config").waitFor();
  await set(page, "Name of library_browse", "Folders");
  await set(other, "Publication tag", "document");
  await page.evaluate(() => localStorage.removeItem("lib-configdata"));
  await page.reload();
  await page.getByRole("tab", { name: "Folders" }).waitFor();

  await button(page, "App Config").click();
  await button(page, "Move Process up").click();
  await page.getByRole("row", { name: "library_browse" }).getByRole("button", { name: "Disabled" }).click();
  await button(page, "Save").click();
  await button(page, "Close").click();
  const perspectives = page.getByRole("navigation", { name: "Perspectives" });
  expect(await perspectives.innerText()).toMatch(/Process.*Library/s);
  await page.getByLabel("Value of Name").fill("Audit report");
  await page.keyboard.press("ControlOrMeta+Enter");
  await page.getByText("Audit report.pdf").click({ button: "right" });
  await page.getByRole("menuitem", { name: "Show in folder" }).click();
  await page.getByText("This needs the tab Folders, which is disabled or hidden.").waitFor();
});

test("after another address is saved, an open app keeps its session, which no window takes there", async () => {
  const received: string[] = [];
  const other = createServer(async (request, response) => {
    received.push(`${request.url} ${request.headers.authorization} ${await text(request)}`);
    response.setHeader("access-control-allow-origin", "*").end("{}");
  }).listen(0, "127.0.0.1");
  await new Promise((resolve) => other.on("listening", resolve));
  const address = `http://127.0.0.1:${(other.address() as AddressInfo).port}`;

  const first = await app.signIn();
  await first.evaluate(() => window.addEventListener("beforeunload", (event) => event.preventDefault()));
  await first.getByRole("button", { name: /Login settings$/ }).click();
  await first.getByLabel("Base URL").fill(address);
  first.once("dialog", (question) => question.dismiss());
  await button(first, "Save and sign in").click();

  const second = await first.context().newPage();
  await second.goto(app.address);
  await button(second, "Sign in").waitFor();
  await first.keyboard.press("Escape");
  await Promise.all([
    first.waitForResponse((answer) => answer.url().endsWith("/proxy") && answer.ok()),
    first.getByRole("tab", { name: "Types" }).click(),
  ]);
  expect(received.filter((call) => /Bearer|token/.test(call))).toEqual([]);
  other.close();
});
