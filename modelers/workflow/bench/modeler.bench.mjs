/*
 * Drives the benchmark page in a browser and reports start time, memory, editing and typing. The
 * functions that it calls on `window` run inside the page, and their numbers come back through
 * `evaluate`. Starts get fresh pages; the later measurements share one page and build on its open
 * modeler, so their order matters.
 */
import { measureInBrowser, median, pageMetrics, report } from "#tools/bench";

await measureInBrowser("modelers/workflow/bench/index.html", async (openPage) => {
  // The first start in a page is what users wait for, so each has a page of its own.
  const starts = { "workflow-modeler": [], "empty-element": [] };
  for (let round = 0; round < 15; round++) {
    for (const [tag, times] of Object.entries(starts)) {
      const page = await openPage("start");
      times.push(await page.evaluate((name) => window.start(name), tag));
      await page.close();
    }
  }
  // Relies on the order of the keys in `starts`: the modeler first, then the empty element.
  const [modeler, empty] = Object.values(starts).map(median);
  report("start with the usual model", modeler, "ms", { below: 300 });
  report("start with the usual model", modeler / empty, "of the time for an empty element");

  const page = await openPage("start");
  await page.evaluate(() => window.start("workflow-modeler"));
  // Ten models are opened before the first heap reading, so that what is set up only once doesn't
  // count as growth.
  await page.evaluate(() => window.openModels(10));
  const before = await pageMetrics(page);
  await page.evaluate(() => window.openModels(200));
  report("open 200 models", (await pageMetrics(page)).heap - before.heap, "MB more heap", { below: 10 });

  const deleting = await page.evaluate(() => window.deleteAndUndo());
  report("delete one of 1,000 shapes and undo", deleting, "ms of work until both are painted", { below: 50 });

  for (const rows of [5, 500]) {
    await page.evaluate((count) => window.openDataObjects(count), rows);
    await page.locator("[data-property=dataproperties] button").click();
    await page.getByText("amount0", { exact: true }).click();
    // The second key takes back the first, so each round begins with the same row. The letter and
    // Backspace do the same for the text.
    const moving = await timeKeys(page, ["ArrowDown", "ArrowUp"]);
    await page.getByRole("dialog").getByLabel("Name").click();
    const typing = await timeKeys(page, ["a", "Backspace"]);
    report(`list popup with ${rows} rows: select the next row`, moving, "ms of work until painted", {
      below: 50,
    });
    report(`list popup with ${rows} rows: type a letter`, typing, "ms of work until painted", { below: 50 });
    // Closes the popup without keeping anything, which frees the page for the next row count.
    await page.getByRole("button", { name: "Cancel" }).click();
  }
});

/** The page's work for a key: the median over ten rounds. */
async function timeKeys(page, keys) {
  const times = [];
  // Repeats the pair ten times, so two keys give 20 times for the median.
  for (const key of Array(10).fill(keys).flat()) {
    const start = await page.evaluate(() => window.threadTime());
    await page.keyboard.press(key);
    // The clock is read only after the next paint, so rendering that the key caused is included.
    const end = await page.evaluate(() => window.nextPaint().then(window.threadTime));
    times.push(end - start);
  }
  return median(times);
}
