/*
 * Loads the built elements the way hosts do, from a page of another origin or from their own
 * sample pages, and checks that they get defined, stay within their size, draw, and clean up after
 * themselves. All tests share one browser, but open gives each its own page, which is closed when
 * the test ends. It attaches its listeners before it navigates, so the problems and scripts it
 * hands back cover the whole loading. Their arrays go on filling afterwards, which is why tests
 * check problems last.
 */
import { gzipSync } from "node:zlib";
import type { Browser, Response } from "playwright-core";
import sharp from "sharp";
import { afterAll, beforeAll, describe, expect, onTestFinished, test } from "vitest";
import { type Embeddable, embeddables } from "../tools/vite/embeddables.ts";
import { testedBrowser } from "../tools/vite/tested-browser.ts";
import { twoPagePdf } from "../viewer/testing/files.ts";
import { elementsAddress, serveElements } from "./elements.ts";
import { watchProblems } from "./page-checks.ts";
import { launchBrowser, windowOptions } from "./running-app.ts";

let browser: Browser;

beforeAll(async () => {
  browser = await launchBrowser();
});
afterAll(() => browser.close());

/** Opens an address, and collects its problems and the scripts that were loaded. */
async function open(address: string, html?: string) {
  const page = await browser.newPage(windowOptions());
  onTestFinished(() => page.close());
  const problems = watchProblems(page);
  const scripts: Response[] = [];
  page.on("response", (response) => {
    // Failed requests have no script to measure, so only successful answers are kept.
    if (response.ok() && response.url().endsWith(".js")) scripts.push(response);
  });
  await serveElements(page);
  // With html given, the address is answered here, so its host needn't exist.
  if (html) await page.route(address, (route) => route.fulfill({ contentType: "text/html", body: html }));
  // On a busy machine, the network can be idle before the scripts have run.
  await page.goto(address);
  // In Firefox, running out of time is tolerated after five seconds. In other browsers it fails
  // the test after thirty.
  const idle = page.waitForLoadState("networkidle", { timeout: testedBrowser === "firefox" ? 5000 : 30_000 });
  // In Firefox, the driver at times misses the end of a request.
  await (testedBrowser === "firefox" ? idle.catch(() => {}) : idle);
  // An entry without a tag has nothing to define and counts as defined.
  const isDefined = async (tag?: string) =>
    !tag || page.evaluate((name) => customElements.get(name) !== undefined, tag);
  return { page, problems, scripts, isDefined };
}

/** A page of another origin that imports the given entries. */
function openForeignPage(entries: Embeddable[]) {
  const tags = entries.map(
    ({ name }) => `<script type="module" src="${elementsAddress}/${name}.js"></script>`,
  );
  // The page lies in a subfolder of another origin, so a module that looked for its files relative
  // to the page instead of to itself would miss them.
  return open("http://foreign.test/deep/page", `<!doctype html>${tags.join("")}`);
}

test("all embeddables load side by side in one foreign page", async () => {
  const { page, problems, isDefined } = await openForeignPage(embeddables);
  for (const { tag } of embeddables) await expect.poll(() => isDefined(tag), { message: tag }).toBe(true);
  // The parser puts these scripts into the head, so a child of the body could only have been added
  // by a module.
  expect(await page.evaluate(() => document.body.childElementCount)).toBe(0);
  expect(problems).toEqual([]);
});

test.each(["", "<drd-modeler></drd-modeler>"])(
  "drd-modeler-page.js leaves one modeler on %j",
  async (body) => {
    const script = `<script type="module" src="${elementsAddress}/drd-modeler-page.js"></script>`;
    const { page } = await open("http://foreign.test/page", `<!doctype html><body>${body}${script}`);
    // A button shows that the modeler has been drawn. Counting earlier could miss a second one
    // still to come.
    await page.locator("drd-modeler").getByRole("button").first().waitFor();
    expect(await page.locator("drd-modeler").count()).toBe(1);
  },
);

test("the viewer's built workers render a PDF and a TIFF", async () => {
  const { page, problems } = await open(`${elementsAddress}/viewer.html`);
  const picture = sharp({ create: { width: 144, height: 72, channels: 3, background: "red" } });
  // Sharp takes the resolution in pixels per millimetre. 72 per inch is 72 / 25.4, about 2.83,
  // which makes a pixel one point, so 144 by 72 pixels give the viewBox "0 0 144 72".
  const pointsPerMillimeter = 72 / 25.4;
  const tiff = await picture
    .tiff({ compression: "deflate", xres: pointsPerMillimeter, yres: pointsPerMillimeter })
    .toBuffer();
  for (const [mimeType, content, viewBox] of [
    ["application/pdf", twoPagePdf, "0 0 600 800"],
    ["image/tiff", tiff, "0 0 144 72"],
  ] as const) {
    // The two files differ in their viewBox, so the wait for the second can't be met by the page
    // of the first.
    await page.setInputFiles("#sample-file", { name: "file", mimeType, buffer: Buffer.from(content) });
    await page.locator(`svg[viewBox="${viewBox}"]`).first().waitFor();
    await page.locator("canvas[data-drawn]").first().waitFor();
  }
  expect(problems).toEqual([]);
});

test("in right-to-left pages of any language, no button covers a value, and arrows point outwards", async () => {
  const { page } = await open(`${elementsAddress}/form-controls.html`);
  await page.locator('main[aria-busy="false"]').waitFor();
  const entries = page.locator(":is(.kzr-input, .kzr-select, .kzr-multiselect):visible");
  // Waits for the 51st visible field, so the check below can't pass on a page that is still empty
  // or half built.
  await entries.nth(50).waitFor();
  // The direction changes after the controls are drawn, and the language stays English, so they
  // must follow dir and not the language.
  await page.evaluate(() => Object.assign(document.documentElement, { dir: "rtl", lang: "en" }));
  const covered = await entries.evaluateAll((inputs) =>
    inputs.flatMap((input) => {
      const { left, right } = input.getBoundingClientRect();
      const { paddingLeft, paddingRight } = getComputedStyle(input);
      // The span in which a value can stand. A field from 100 to 300 with paddings of 10 and 30
      // gives 110 to 270.
      const [start, end] = [left + Number.parseFloat(paddingLeft), right - Number.parseFloat(paddingRight)];
      const buttons = [...(input.parentElement?.querySelectorAll(":scope > button") ?? [])];
      const covers = (button: Element) => {
        const box = button.getBoundingClientRect();
        // One pixel of overlap is allowed for rounding, and hidden buttons have no width. In the
        // span 110 to 270, a button from 272 to 298 is fine, but one from 102 to 126 covers the
        // value.
        return box.width > 0 && box.left < end - 1 && box.right > start + 1;
      };
      // Returns ids, so a failure names the fields concerned.
      return buttons.some(covers) ? [input.id] : [];
    }),
  );
  expect(covered).toEqual([]);
  const scales = await page
    .locator(".kzr-omni-button")
    .evaluateAll((all) => all.map((one) => getComputedStyle(one).scale));
  // "-1 1" mirrors a button horizontally. The set must hold just this value, so a single
  // unmirrored button fails, and so does finding none.
  expect(new Set(scales)).toEqual(new Set(["-1 1"]));
});

// Only Chromium's own protocol counts listeners.
test.skipIf(testedBrowser === "firefox").each(embeddables.filter(({ tag, isLazy }) => tag && !isLazy))(
  "$name leaves nothing behind, however often it is added and removed",
  async (entry) => {
    const { page, isDefined } = await openForeignPage([entry]);
    await expect.poll(() => isDefined(entry.tag)).toBe(true);
    const protocol = await page.context().newCDPSession(page);
    // Metrics are collected only after this, so it comes before the first count.
    await protocol.send("Performance.enable");
    /** Adds one element ten times, while the host keeps what it has read. */
    const countListeners = async () => {
      await page.evaluate(async (tag) => {
        // Kept on the global object, so later calls add the same element again, and the model last
        // read stays referenced. If that model held on to parts of the element, their listeners
        // would survive the collection.
        const host = globalThis as { element?: HTMLElement; model?: unknown };
        host.element ??= Object.assign(document.createElement(tag), {
          style: "display: block; height: 600px",
        });
        for (let time = 0; time < 10; time++) {
          document.body.append(host.element);
          // Gives the element time to set itself up, since removing it at once could skip the very
          // work that has to be undone.
          await new Promise((resolve) => setTimeout(resolve, 150));
          host.model = Reflect.get(host.element, "processModelJSON");
          host.element.remove();
        }
      }, entry.tag ?? "");
      // Discarded nodes keep their listeners in the count until they are collected.
      await protocol.send("HeapProfiler.collectGarbage");
      const { metrics } = await protocol.send("Performance.getMetrics");
      // Without this metric the result is NaN, which fails the comparison instead of passing as
      // zero.
      return metrics.find(({ name }) => name === "JSEventListeners")?.value ?? Number.NaN;
    };
    // The first count comes after ten rounds, so listeners that are set up once and kept are part
    // of the limit.
    const first = await countListeners();
    // Each attempt adds and removes the element ten more times. With a listener lost per round the
    // count would climb by ten each time and never come back to the limit.
    await expect.poll(countListeners, { timeout: 30_000 }).toBeLessThanOrEqual(first);
  },
);

describe.each(embeddables)("$name", (entry) => {
  test("loads alone and within its size", async () => {
    const { problems, scripts, isDefined } = await openForeignPage([entry]);
    // Importing a lazy entry must not define its element yet. The others define theirs on import.
    if (entry.isLazy) expect(await isDefined(entry.tag)).toBe(false);
    else await expect.poll(() => isDefined(entry.tag)).toBe(true);
    expect(problems).toEqual([]);
    const sizes = await Promise.all(scripts.map(async (script) => gzipSync(await script.body()).length));
    // Sizes are compressed ones in units of 1000 bytes, summed over the scripts the page loaded,
    // including those a module fetches itself. With no script at all, reduce throws and the test
    // fails.
    expect(sizes.reduce((sum, size) => sum + size) / 1000).toBeLessThan(entry.maxSize);
  });

  test("shows on its sample page", async () => {
    const { page, problems, isDefined } = await open(`${elementsAddress}/${entry.name}.html`);
    const shown = page.locator(entry.selector ?? entry.tag ?? "");
    await shown.first().waitFor();
    // Once shown, lazy elements have to be defined too, unlike after the mere import above.
    expect(await isDefined(entry.tag)).toBe(true);
    expect(problems).toEqual([]);
  });
});
