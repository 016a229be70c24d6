import { createHash } from "node:crypto";
import { createReadStream } from "node:fs";
import type { Download, Page, Route } from "playwright-core";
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
  const screen = page.viewportSize() ?? { width: 1280, height: 720 };
  await page.setViewportSize({ ...screen, height: 500 });
  await page.emulateMedia({ media: "print" });
  // Paper takes the rows that the window has no room for.
  expect(await page.evaluate(() => document.documentElement.scrollHeight)).toBeGreaterThan(700);
  // The details take no room from its last columns.
  await page.getByRole("complementary", { name: "Motor" }).waitFor();
  expect((await page.getByRole("grid").first().boundingBox())?.width).toBeGreaterThan(0.9 * screen.width);
  await page.emulateMedia({ media: null });
  await page.setViewportSize(screen);
  await page.getByRole("button", { name: "next page" }).click();
  await page.getByText(/^26–\d+ of/).waitFor();
  await loaded(page);
  const name = await names(page).nth(3).innerText();
  const opened = page.waitForRequest((request) =>
    /instances\/folder\/\w+\/[^/]+$/.test(request.headers().qvproxyurl ?? ""),
  );
  await enter(page, name);
  const id = (await opened).headers().qvproxyurl?.split("/").at(-1);
  // As after a press beside the rows.
  await page.evaluate(() => document.activeElement instanceof HTMLElement && document.activeElement.blur());
  await page.keyboard.press("Alt+ArrowUp");
  await selected(page).waitFor();
  // Copied rows go into a spreadsheet, so nothing but a tab ends the name.
  expect(await selected(page).innerText()).toContain(`${name}\t`);
  await page.getByText(/^26–\d+ of/).waitFor();

  await page.goto(`${app.address}/?id=${id}&action=automationload`);
  await page.getByRole("button", { name: "Back to Library" }).click();
  await selected(page).waitFor();
  expect(await selected(page).innerText()).toContain(name);
  await page.getByText(/^26–\d+ of/).waitFor();
  // The link counts once.
  await page.reload();
  await selected(page)
    .or(page.getByText(/^1–\d+ of/))
    .first()
    .waitFor();
  expect(await page.getByRole("button", { name: "Back to Library" }).count()).toBe(0);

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
  await page.keyboard.press("ControlOrMeta+z");
  await page.getByRole("button", { name: "Back to Library" }).click();
  await row(page, "Fraud patterns.pdf").waitFor();
  expect(await handbook.count()).toBe(0);
  await page.keyboard.press("ControlOrMeta+z");
  await handbook.waitFor();

  await handbook.click();
  await page.keyboard.press("Delete");
  await page.getByRole("dialog").getByRole("button", { name: "Recycle", exact: true }).click();
  await handbook.waitFor({ state: "detached" });
  await row(page, "Fraud patterns.pdf").click();
  await page.getByRole("button", { name: "Edit", exact: true }).click();
  await page.getByLabel(/^Description/).fill("Wrong");
  await page.getByRole("button", { name: "Save", exact: true }).click();
  await page.getByText("Saved Fraud patterns.pdf.").waitFor();
  // It was meant for the edit.
  await page.keyboard.press("ControlOrMeta+z");
  await page.getByText("There is nothing to undo.").waitFor();
});

test("a large file is saved while its parts arrive, of which one that failed comes again alone", async () => {
  const page = await openWithParts();
  const ranges: string[] = [];
  page.on("request", (request) => ranges.push(request.headers().range ?? ""));
  const allow = await refusePart(page);
  const download = await startDownload(page);
  await allow();
  await page.getByRole("listitem").getByRole("button", { name: "Try again" }).dblclick();
  const sum = await checksum(await download.path());
  expect(ranges.filter(Boolean)).toHaveLength(6);

  await page.evaluate(() => {
    for (const key of Object.keys(localStorage))
      if (key.startsWith("lib-configdata")) localStorage.removeItem(key);
  });
  // It comes back to the same folder.
  await page.reload();
  expect(await checksum(await (await startDownload(page)).path())).toBe(sum);
});

test("of a large file that doesn't arrive whole, nothing is left", async () => {
  const page = await openWithParts();
  const allow = await refusePart(page);
  const transfers = page.getByRole("region", { name: "Transfers" });
  const canceled = await startDownload(page);
  await transfers.getByRole("button", { name: "Cancel" }).click();
  expect(await canceled.failure()).toBe("canceled");

  const canceledInBrowser = await startDownload(page);
  await canceledInBrowser.cancel();
  await transfers.waitFor({ state: "detached" });

  const left = await startDownload(page);
  await page.reload();
  expect(await left.failure()).toBe("canceled");

  await allow();
  await page.route("**/proxy", (route) =>
    route.request().method() === "HEAD"
      ? route.fulfill({ headers: { "content-length": "12000000" } })
      : route.fallback(),
  );
  const short = await startDownload(page);
  await page.getByText(/^Received 12000000 of \d+ bytes/).waitFor();
  expect(await short.failure()).toBe("canceled");
});

/** The folder "Internal" in a browser that downloads files in parts of three megabytes. */
async function openWithParts(): Promise<Page> {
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
  return page;
}

/** Lets the third part of every file fail, until the result is called. */
async function refusePart(page: Page): Promise<() => Promise<void>> {
  const refuse = (route: Route) =>
    route.request().headers().range?.startsWith("bytes=6000000-")
      ? route.fulfill({ status: 503 })
      : route.fallback();
  await page.route("**/proxy", refuse);
  return () => page.unroute("**/proxy", refuse);
}

async function startDownload(page: Page): Promise<Download> {
  const file = row(page, "Claims statistics.csv");
  await file.click();
  const download = page.waitForEvent("download");
  await file.getByRole("button", { name: "Download" }).click();
  return download;
}

async function checksum(path: string): Promise<string> {
  const hash = createHash("sha256");
  for await (const piece of createReadStream(path)) hash.update(piece);
  return hash.digest("hex");
}
