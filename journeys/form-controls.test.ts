/*
 * Opens a sample page of the form elements in a real browser and checks it for accessibility,
 * narrow windows, print and completeness. One browser serves the whole run, while each test opens
 * a page of its own through `openSamplePage`. The query chooses theme, state and language. The
 * helper waits for the forms and makes a test fail on script errors in its page.
 */
import type { Browser, Page } from "playwright-core";
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from "vitest";
import { elementsAddress, serveElements } from "./elements.ts";
import { findSeriousViolations } from "./page-checks.ts";
import { launchBrowser, windowOptions } from "./running-app.ts";

// Checking the contrast of every text on the page takes a while.
vi.setConfig({ testTimeout: 180_000 });

let browser: Browser;

beforeAll(async () => {
  browser = await launchBrowser();
});
afterAll(() => browser.close());

async function openSamplePage(query: string, width = 1100): Promise<Page> {
  const page = await browser.newPage(windowOptions({ width, height: 700 }));
  const errors: string[] = [];
  page.on("pageerror", (error) => errors.push(error.message));
  // Runs when the test is over, whether it has passed or not. Errors that the page throws late,
  // during the test itself, therefore count too.
  onTestFinished(async () => {
    await page.close();
    expect(errors).toEqual([]);
  });
  // The address exists just through this route, so the route has to be there before the page is
  // opened.
  await serveElements(page);
  await page.goto(`${elementsAddress}/form-controls.html?${query}`);
  await waitForForms(page);
  return page;
}

const waitForForms = (page: Page) => page.locator('main[aria-busy="false"]').waitFor();

test.each([
  ["YELQLight", "invalid"],
  ["YELQLight", "read-only"],
  ["YELQDark", "invalid"],
  ["YELQDark", "disabled"],
  ["RODevezoz", "invalid"],
])("the sample page has no serious accessibility finding in %s, %s", async (theme, state) => {
  const page = await openSamplePage(`theme=${theme}&state=${state}`);
  expect(await findSeriousViolations(page)).toEqual([]);
});

test.each(["YELQLight", "RODevezoz"])("nothing but grids scrolls sideways at 360 px in %s", async (theme) => {
  const page = await openSamplePage(`theme=${theme}&state=invalid&locale=de`, 360);
  // Names the elements that stick out. The page and the form controls do so when their content is
  // wider than they are, the others when their right edge lies beyond the window: at 360 px, an
  // edge at 372 counts. Hidden elements and those in a grid are left out.
  const findTooWide = () =>
    page.locator("html, [data-qz5], qz5mc-form-control").evaluateAll((elements) =>
      elements
        .filter((element) => element.checkVisibility({ visibilityProperty: true }))
        .filter((element) => !element.hasAttribute("data-is-in-grid"))
        .filter((element) =>
          element.matches("html, qz5mc-form-control")
            ? element.scrollWidth > element.clientWidth
            : element.getBoundingClientRect().right > innerWidth,
        )
        .map((element) => `${element.localName}#${element.id}`),
    );
  // Polls, so that a layout which is still settling gets time to reach the empty list.
  await expect.poll(findTooWide, { timeout: 20_000 }).toEqual([]);
});

test("paper shows what closed panes and hidden tabs hold, and no toolbar", async () => {
  const page = await openSamplePage("theme=YELQLight");
  // The answers below keep this order: two fields that the screen hides, then the toolbar that it
  // shows. Print turns each of the three around.
  const parts = ["#police_input", "#email_input", ".editor-toolbar"].map((part) =>
    page.locator(part).first(),
  );
  const areVisible = () => Promise.all(parts.map((part) => part.isVisible()));
  await expect.poll(areVisible).toEqual([false, false, true]);
  await page.emulateMedia({ media: "print" });
  expect(await areVisible()).toEqual([true, true, false]);
});

test("the sample page shows every exported element and every control type", async () => {
  const page = await openSamplePage("theme=RODevezoz");
  // The tags still to be seen. The script is a string because its import has to be resolved by the
  // browser. A class without a tag is dropped if another one extends it; otherwise it stays as
  // null, which no element can match, and the test fails.
  const missing = new Set(
    await page.evaluate<string[]>(`import("./form-controls.js").then((exported) => [
      ...Object.values(exported)
        .filter((value) => value.prototype instanceof HTMLElement)
        // Base classes have no tag.
        .filter((element, _, all) => customElements.getName(element) || !all.some((other) => other.prototype instanceof element))
        .map((element) => customElements.getName(element)),
      ...Object.values(KZRState.ComponentMapper.componentMapping),
    ])`),
  );
  const findMissing = async () => {
    const shown = await page
      .locator("*")
      .evaluateAll((elements) => elements.map(({ localName }) => localName));
    // Tags are just taken out, so what several looks at the page have found adds up.
    for (const tag of shown) missing.delete(tag);
    return [...missing];
  };
  await page.locator(".kzr-select-button-date").first().click();
  await page.locator("qz5mc-date-picker-popup").first().waitFor({ state: "attached" });
  // Notes what the first theme shows, popup included, before the other theme takes its place.
  await findMissing();

  // The two theme families page a grid with different controls.
  await page.getByLabel("Theme").selectOption("YELQLight");
  await waitForForms(page);
  await page
    .locator('#photos input[type="file"]')
    .setInputFiles({ name: "receipt.txt", mimeType: "text/plain", buffer: Buffer.from("12.50") });
  await page.getByRole("button", { name: "Open a dialog" }).press("Enter");
  await expect.poll(findMissing, { timeout: 20_000 }).toEqual([]);
});
