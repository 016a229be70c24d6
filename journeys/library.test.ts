import { createHash } from "node:crypto";
import { createReadStream } from "node:fs";
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type RunningApp, startApp } from "./running-app.ts";

let app: RunningApp;

beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app.stop());

const names = (page: Page) => page.locator("tr[aria-rowindex] td.name");

const row = (page: Page, name: string) =>
  page.locator("tr[aria-rowindex]").filter({ has: page.locator("td.name").getByText(name, { exact: true }) });

const loaded = (page: Page) => page.locator("[aria-busy=false] tr[aria-rowindex]").first().waitFor();

async function enter(page: Page, ...folders: string[]): Promise<void> {
  for (const folder of folders) {
    await row(page, folder).dblclick();
    await page.getByLabel("Path").locator("strong").getByText(folder, { exact: true }).waitFor();
    await loaded(page);
  }
}

const selected = (page: Page) => page.locator("tr[aria-selected=true]");

test("up from a folder leads to the page that holds it, and a link to an object to its page", async () => {
  const page = await app.signIn();
  await enter(page, "Claims");
  await enter(page, await names(page).first().innerText());
  await enter(page, "Motor");
  await page.getByRole("button", { name: "next page" }).click();
  await page.getByText(/^26–\d+ of/).waitFor();
  await loaded(page);
  const name = await names(page).nth(3).innerText();
  const opened = page.waitForRequest((request) =>
    /instances\/folder\/\w+\/[^/]+$/.test(request.headers().qvproxyurl ?? ""),
  );
  await enter(page, name);
  const id = (await opened).headers().qvproxyurl?.split("/").at(-1);
  await page.keyboard.press("Alt+ArrowUp");
  await selected(page).waitFor();
  expect(await selected(page).innerText()).toContain(name);
  await page.getByText(/^26–\d+ of/).waitFor();

  await page.goto(`${app.address}/?id=${id}&action=automationload`);
  await page.getByRole("button", { name: "Back to Library" }).click();
  await selected(page).waitFor();
  expect(await selected(page).innerText()).toContain(name);
  await page.getByText(/^26–\d+ of/).waitFor();

  const customConfig = JSON.stringify({ library: { tabs: [{ name: "library_types" }] } });
  await page.route("**/electron", (route) =>
    route.fulfill({ json: { ignoreSubConfig: true, customConfig } }),
  );
  await page.goto(`${app.address}/?id=${id}`);
  await page.getByRole("tab", { name: "Browse", selected: true }).waitFor();
});

test("what was recycled comes back by key, while its list is on the screen", async () => {
  const page = await app.signIn();
  await enter(page, "Internal", "Training");
  const handbook = row(page, "Claims handbook.pdf");
  await handbook.click();
  await page.keyboard.press("Delete");
  await page.getByRole("dialog").getByRole("button", { name: "Recycle", exact: true }).click();
  await handbook.waitFor({ state: "detached" });
  await row(page, "Fraud patterns.pdf").dblclick();
  await page.getByRole("button", { name: "Back to Library" }).waitFor();
  await page.keyboard.press("Control+z");
  await page.getByRole("button", { name: "Back to Library" }).click();
  await row(page, "Fraud patterns.pdf").waitFor();
  expect(await handbook.count()).toBe(0);
  await page.keyboard.press("Control+z");
  await handbook.waitFor();
});

test("a large file arrives in parts, of which one that failed comes again alone", async () => {
  const page = await app.signIn();
  // The subscription's configuration would win over this browser's.
  await page.route("**/electron", async (route) =>
    route.fulfill({ json: { ...(await (await route.fetch()).json()), ignoreSubConfig: true } }),
  );
  await page.evaluate(() =>
    localStorage.setItem("lib-configdata", JSON.stringify({ library: { split_from_size: 3_000_000 } })),
  );
  await page.reload();
  await enter(page, "Internal");
  let refused = 0;
  const sums: string[] = [];
  const ranges: string[] = [];
  await page.route("**/proxy", async (route) => {
    const { range } = route.request().headers();
    if (range) ranges.push(range);
    if (range?.startsWith("bytes=6000000-") && refused++ === 0) return route.fulfill({ status: 503 });
    return route.continue();
  });
  for (const inParts of [true, false]) {
    if (!inParts) {
      await page.evaluate(() => localStorage.removeItem("lib-configdata"));
      // It comes back to the same folder.
      await page.reload();
    }
    const file = row(page, "Claims statistics.csv");
    await file.click();
    const download = page.waitForEvent("download");
    await file.getByRole("button", { name: "Download" }).click();
    if (inParts) await page.getByRole("listitem").getByRole("button", { name: "Try again" }).click();
    sums.push(await checksum(await (await download).path()));
  }
  expect(ranges).toHaveLength(6);
  expect(sums[0]).toBe(sums[1]);
});

async function checksum(path: string): Promise<string> {
  const hash = createHash("sha256");
  for await (const piece of createReadStream(path)) hash.update(piece);
  return hash.digest("hex");
}
