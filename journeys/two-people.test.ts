import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type RunningApp, startApp } from "./running-app.ts";

let app: RunningApp;
let windows: [Page, Page];

beforeAll(async () => {
  app = await startApp();
  windows = [await app.signIn(), await app.signIn("Amara Okafor")];
}, 120_000);
afterAll(() => app.stop());

const details = (page: Page) => page.locator("[data-region=details]");
const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true }).last();
const dialog = (page: Page) => page.getByRole("dialog").last();

test("both edit one object: different attributes stay apart, and the second is asked about the same one", async () => {
  for (const page of windows) {
    for (const folder of ["Claims", "2025", "Motor", "KFZ-2025-04038"])
      await page.getByText(folder, { exact: true }).last().dblclick();
    await page.getByText("Repair estimate Garage.pdf").click();
    await button(page, "Edit").click();
    await page.getByLabel(/^Net amount/).waitFor();
  }
  const [first, second] = windows;
  const edit = (page: Page, label: RegExp, text: string) => details(page).getByLabel(label).fill(text);
  await edit(first, /^Net amount/, "1111");
  await edit(first, /^Mileage/, "5");
  await button(first, "Save").click();
  await first.getByText("Saved Repair estimate Garage.pdf.").waitFor();

  await edit(second, /^Net amount/, "2222");
  await edit(second, /^Name/, "Estimate.pdf");
  await button(second, "Save").click();
  await dialog(second).getByRole("row", { name: "Net amount 1111 2222" }).waitFor();
  await button(second, "Replace").click();
  await second.getByText("Saved Estimate.pdf.").waitFor();
  expect(await details(second).innerText()).toMatch(/2,222.*\b5\b/s);
});

test("both edit one attribute of a type, and what each has changed stays", async () => {
  const [first, second] = windows;
  for (const page of windows) {
    await page.getByRole("tab", { name: "Types" }).click();
    await page.getByRole("grid", { name: "Types" }).getByText("nw_estimate").dblclick();
    await page.getByRole("tab", { name: "Attributes" }).click();
    await page.getByRole("row", { name: /^mileage/ }).dblclick();
    await dialog(page).getByLabel("Display name").waitFor();
  }
  await dialog(first).getByLabel("Display name").fill("Odometer");
  await button(first, "Save").click();
  await first.getByText("Successfully updated attribute mileage").waitFor();
  await dialog(second).getByLabel("Sortable").click();
  await button(second, "Save").click();
  await second.getByText("Successfully updated attribute mileage").waitFor();
  await second.getByRole("row", { name: /^mileage Odometer/ }).waitFor();
});
