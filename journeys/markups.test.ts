/*
 * Drives the viewer in a real browser page, with mouse and keyboard, against a running app and its
 * sandbox. openViewer builds a page with the viewer and one publication in it; the small locators
 * and boxOf find things on it, and drag turns points into mouse moves. The single test is one long
 * story: places on the sheet, counts and nth positions depend on the steps before, so a step that
 * is added, dropped or moved shifts the numbers after it. After saving, a second page is opened
 * and compared with the first.
 */
import type { Locator, Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { ViewerHandle } from "#viewer";
import { type RunningApp, requestToken, startApp } from "./running-app.ts";

/**
 * Exists only inside the page, where openViewer puts it on window. Use it in functions handed to
 * evaluate; in the test process the name is declared but has no value.
 */
declare const viewer: ViewerHandle;

let app: RunningApp;
let authorization: string;

beforeAll(async () => {
  app = await startApp();
  authorization = `Bearer ${await requestToken(app)}`;
});
afterAll(() => app.stop());

const slots = (names: string) => names.split(" ").map((component) => ({ component }));
const layout = {
  topToolbar: "toolbar",
  toolbar: { center: slots("ZoomOutButton ZoomInButton ZoomExtentsButton RotateButton") },
  container: { component: "FullSizeSplitPane", layoutKey: "split" },
  split: {
    activeTab: "MarkupPane",
    panes: [{ component: "TabContainer", layoutKey: "tabs" }, ...slots("PageContainer")],
  },
  tabs: { tabs: slots("MarkupPane StampRasterPane TakeoffPane NavigationPane") },
};

/** A page of its own that shows a sample publication in the viewer, with the sandbox's services. */
async function openViewer(fileName: string): Promise<Page> {
  const page = await (await app.open()).newPage();
  await page.goto(new URL("elements/viewer.html", app.address).href);
  // The function is sent to the page as text and runs there, so it can't see this module's
  // variables. What it needs comes in through the second argument, which must be serializable.
  await page.evaluate(
    async ({ host, authorization, layout, fileName }) => {
      document.body.innerHTML = '<div id="root" style="position: fixed; inset: 0"></div>';
      const read = async (path: string) =>
        (
          await fetch(`${host}/publication/api/v1/publications${path}`, { headers: { authorization } })
        ).json();
      const all: { id: string }[] = Object.values<{ id: string }[]>((await read(""))._embedded).flat();
      const { id } = all.find((publication) => JSON.stringify(publication).includes(fileName)) ?? {};
      // As text, since the test runner would rewrite the import.
      const { default: entry } = await new Function("return import('./viewer.js')")();
      const options = {
        userName: "m.keller",
        searchHost: host,
        searchApiPrefix: "highlight/search",
        publishingHost: host,
      };
      Object.assign(window, { viewer: entry({ id: "root", options, isolated: true }) });
      viewer.setHttpHeaders({ authorization });
      viewer.setMarkupHost(host);
      await viewer.enableMarkups();
      viewer.setLayout(layout);
      // Listens before the publication is added: an event that fired in between would be missed,
      // and the wait below would not end.
      const loaded = new Promise((resolve) => addEventListener("cantrixView-markupsLoaded", resolve));
      viewer.addPublication(await read(`/${id}?embed=page_links`));
      await loaded;
    },
    { host: app.sandbox, authorization, layout, fileName },
  );
  await button(page, "Fit page").click();
  await page.locator(".qv-ny-text-layer span").first().waitFor();
  return page;
}

/**
 * Exact, since names contain one another: a loose "Line" would also find "Polyline" and "Freehand
 * line", and a click on several matches fails.
 */
const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true });
const tab = (page: Page, name: string) => page.getByRole("button", { name }).first();
const layer = (page: Page) => page.locator(".qv-ny-markup-layer").first();
const drawn = (page: Page) => page.locator(".qv-ny-markups > g");
const shapes = (page: Page) => drawn(page).locator("> :not(.qv-ny-markup-target)");

/**
 * Fails at once for an element without a box, so callers can reckon with plain numbers. A box at x
 * 10 with width 40 has its center at x 30.
 */
async function boxOf(locator: Locator) {
  const { x, y, width, height } = (await locator.boundingBox()) ?? expect.unreachable();
  return { x, y, width, height, center: { x: x + width / 2, y: y + height / 2 } };
}

type Point = { x: number; y: number };

async function drag(page: Page, from: Point, ...through: Point[]) {
  await page.mouse.move(from.x, from.y);
  await page.mouse.down();
  for (const { x, y } of through) await page.mouse.move(x, y);
  await page.mouse.up();
}

const dragged =
  "Rectangle,Ellipse,Line,Freehand line,Freehand shape,Cloud,Cross out,Scratch out,Highlight area,Change mark,Redact area";
const clicked = "Polyline,Polygon,Cloud polygon,Arc";

test("every kind is drawn with the mouse, edited, saved and exported, and stays in place", async () => {
  const page = await openViewer("agreement version 1");
  const sheet = await boxOf(layer(page));
  let cell = 0;
  /** Three points in the next free place below the text. */
  function nextPlace(): [Point, Point, Point] {
    // Six places in a row, 100 pixels apart; a shape takes at most 70 by 60. Place 7 lies at 40 +
    // 1 * 100 = 140 from the left and 420 + 1 * 100 = 520 from the top. The counter goes up in the
    // second expression, after the first has read it.
    const [x, y] = [sheet.x + 40 + (cell % 6) * 100, sheet.y + 420 + Math.floor(cell++ / 6) * 100];
    return [
      { x, y },
      { x: x + 50, y: y + 10 },
      { x: x + 70, y: y + 60 },
    ];
  }
  async function use(tool: string, byClicks = false) {
    const points = nextPlace();
    await button(page, tool).click();
    if (!byClicks) return drag(page, ...points);
    for (const { x, y } of points) await page.mouse.click(x, y);
    // The arc is complete with its third point, while the other kinds take further points until
    // Enter ends them.
    if (tool !== "Arc") await page.keyboard.press("Enter");
  }

  const comment = page.getByRole("textbox", { name: "Add comment" });
  for (const tool of dragged.split(",")) {
    await use(tool);
    if (tool === "Change mark") expect(await comment.evaluate((field) => field.matches(":focus"))).toBe(true);
  }
  for (const tool of clicked.split(",")) await use(tool, true);
  await use("Text");
  await page.keyboard.type("Ask the board first");
  await page.keyboard.press("Escape");
  // Without a click into the field, where Backspace would delete the markup.
  await page.keyboard.type("Which board?!");
  // Removes the exclamation mark from the comment. If the key reached the drawing instead, the
  // count of 29 below would be one short.
  await page.keyboard.press("Backspace");
  // What is typed stays with its markup.
  await shapes(page).first().click();
  await shapes(page).last().click();
  await button(page, "Add comment").click();
  // Elsewhere, Backspace would delete the markup.
  expect(await comment.evaluate((field) => field.matches(":focus"))).toBe(true);
  const word = (text: string) => page.locator(".qv-ny-text-layer span", { hasText: text }).first();
  for (const [tool, text] of [
    ["Highlight text", "Labor"],
    ["Underline text", "estimate"],
    ["Strike through text", "replacement"],
    ["Redaction", "Payments"],
  ] as const) {
    const { x, width, center } = await boxOf(word(text));
    await button(page, tool).click();
    await drag(page, { x: x + 2, y: center.y }, { x: x + width - 2, y: center.y });
    if (tool !== "Highlight text") continue;
    // While the tool is still chosen, too.
    await page.mouse.click(center.x, center.y);
    await comment.waitFor();
  }
  await page.getByRole("textbox", { name: "Term to redact" }).fill("Autohaus");
  await button(page, "Redact all matches").click();
  await page.getByText('Redacted matches of "Autohaus": 1').waitFor();

  await tab(page, "Takeoff").click();
  for (const tool of ["Measure line", "Measure rectangle", "Measure ellipse", "Count"]) await use(tool);
  for (const tool of ["Measure path", "Measure polygon"]) await use(tool, true);
  await tab(page, "Stamps").click();
  await use("Approved");
  // The wait for the chooser starts before the click, or the event could pass unnoticed.
  const [chooser] = await Promise.all([
    page.waitForEvent("filechooser"),
    button(page, "Choose image").click(),
  ]);
  await chooser.setFiles({
    name: "logo.png",
    mimeType: "image/png",
    buffer: await button(page, "Approved").screenshot(),
  });
  await button(page, "logo.png").waitFor();
  await drag(page, ...nextPlace());
  // 11 dragged, 4 clicked, 1 text, 4 on words, 1 found by its term, 6 from the takeoff pane and 2
  // stamps make 29.
  expect(await shapes(page).count()).toBe(29);

  // The rectangle is moved and stretched; the ellipse is deleted.
  const before = await boxOf(shapes(page).first());
  await drag(page, before.center, { x: before.center.x, y: before.center.y - 60 });
  const handle = (await boxOf(page.locator("[data-handle=right]"))).center;
  await drag(page, handle, { x: handle.x + 30, y: handle.y });
  const after = await boxOf(shapes(page).first());
  // Adding 0 turns a rounded -0 into 0, which toEqual would otherwise tell apart.
  expect(
    [after.x - before.x, after.y - before.y, after.width - before.width].map(
      (change) => Math.round(change) + 0,
    ),
  ).toEqual([0, -60, 30]);
  await shapes(page).nth(1).click();
  await page.keyboard.press("Delete");

  // The two freehand shapes are selected by a box, moved together, grouped and turned.
  const [first, second] = [await boxOf(shapes(page).nth(2)), await boxOf(shapes(page).nth(3))];
  // With the ellipse gone, the freehand kinds are at positions 2 and 3. The box ends in the middle
  // of the second one, so touching a shape has to be enough to select it.
  await drag(page, { x: first.x - 10, y: first.y - 20 }, second.center);
  await drag(page, first.center, { x: first.center.x, y: first.center.y - 30 });
  await button(page, "Group").click();
  const group = drawn(page).first().locator("> g").last();
  const level = await boxOf(group);
  // A drop level with the center, to its right, makes a quarter turn, so the height afterwards
  // equals the width before.
  await drag(page, (await boxOf(page.locator("[data-handle=rotate]"))).center, {
    x: level.center.x + 80,
    y: level.center.y,
  });
  const turned = await boxOf(group);
  expect(Math.abs(level.y - (first.y - 30)) + Math.abs(turned.height - level.width)).toBeLessThan(2);
  await page.keyboard.press("ControlOrMeta+s");
  await page.getByText("Markups saved").waitFor();

  const reopened = await openViewer("agreement version 1");
  // 29 less the deleted ellipse is 28, and the two grouped shapes now count as one.
  expect(await shapes(reopened).count()).toBe(27);
  // Attributes are sorted, so their order doesn't matter; the order of the elements does, as it
  // decides what lies on top.
  const pictureOf = (shown: Page) =>
    drawn(shown)
      .locator("*")
      .evaluateAll((elements) =>
        elements.map((element) => [
          element.textContent,
          ...[...element.attributes].map(({ name, value }) => `${name}=${value}`).sort(),
        ]),
      );
  expect(await pictureOf(reopened)).toEqual(await pictureOf(page));
  await tab(reopened, "Markups").click();
  await reopened.getByRole("option", { name: "Ask the board first" }).click();
  await reopened.getByText("Which board?").waitFor();
  // A click on the markup itself opens them too.
  await tab(reopened, "Markups").click();
  await reopened.getByText("Which board?").waitFor({ state: "hidden" });
  await shapes(reopened).filter({ hasText: "Ask" }).first().click();
  await reopened.getByText("Which board?").waitFor();

  // The center of each markup that zooms with the page, in shares of the page's width and height.
  const centers = () =>
    layer(reopened).evaluate((element) => {
      const page = element.getBoundingClientRect();
      return [...element.querySelectorAll(":scope > svg:first-child > g > *")].map((shape) => {
        const { x, y, width, height } = shape.getBoundingClientRect();
        return { x: (x + width / 2 - page.x) / page.width, y: (y + height / 2 - page.y) / page.height };
      });
    });
  const upright = await centers();
  await button(reopened, "Rotate clockwise").click();
  // A clockwise quarter turn takes (x, y) to (1 - y, x): a center at (0.2, 0.1) moves to (0.9,
  // 0.2). Polled, since the page may turn some time after the click.
  await expect
    .poll(centers)
    .toEqual(upright.map(({ x, y }) => ({ x: expect.closeTo(1 - y), y: expect.closeTo(x) })));

  const highlight = drawn(reopened).locator("path[fill-opacity='0.5']");
  const highlighted = reopened.locator(".qv-ny-text-layer span", { hasText: "Labor" }).first();
  for (const step of ["Zoom in", "Rotate clockwise"]) {
    await button(reopened, step).click();
    // Distance in pixels between the centers of the highlight and its words: 3 across and 2 down
    // give about 3.6, which still passes.
    const offset = async () => {
      const [{ center: one }, { center: other }] = [await boxOf(highlight), await boxOf(highlighted)];
      return Math.hypot(one.x - other.x, one.y - other.y);
    };
    await expect.poll(offset, { message: step }).toBeLessThan(4);
  }
  expect(await reopened.evaluate(() => viewer.exportDocument())).toMatchObject({ success: true });
});
