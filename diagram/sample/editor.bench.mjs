/*
 * Runs the editor's measurements in a browser page and reports each figure. It then opens and
 * closes 100 models and reports how many nodes, listeners and megabytes of heap they leave behind,
 * with zero as the goal for the first two.
 */
import { measureInBrowser, pageMetrics, report } from "#tools/bench";

await measureInBrowser("diagram/sample/bench.html", async (openPage) => {
  const page = await openPage("measure");
  for (const figure of await page.evaluate(() => window.measure())) report(...figure);

  // The first models fill caches that stay.
  await page.evaluate(() => window.openAndClose(10));
  const before = await pageMetrics(page);
  await page.evaluate(() => window.openAndClose(100));
  const after = await pageMetrics(page);
  const name = "open and close 100 models";
  report(name, after.nodes - before.nodes, "nodes stay", { atMost: 0 });
  report(name, after.listeners - before.listeners, "listeners stay", { atMost: 0 });
  report(name, after.heap - before.heap, "MB stay");
});
