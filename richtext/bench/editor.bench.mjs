import { readFileSync } from "node:fs";
import { measureInBrowser, median, pageMetrics, report } from "#tools/bench";

await measureInBrowser("richtext/bench/editor-page.ts", async (openPage) => {
  const page = await openPage("prepareTyping");
  const body = readFileSync("locales/ui-richtext-editor.en.json", "utf8");
  await page.route("**/locales/*", (route) => route.fulfill({ contentType: "application/json", body }));
  const call = (name, ...values) =>
    page.evaluate(([name, values]) => window[name](...values), [name, values]);

  /** The least result of each measurement over several rounds, taken in turn. */
  async function best(...measurements) {
    const results = measurements.map(() => []);
    for (let round = 0; round < 5; round++) {
      for (const [index, measure] of measurements.entries()) results[index].push(await measure());
    }
    return results.map((values) => Math.min(...values));
  }

  // The first editors load the plugins and fill the shared caches.
  await call("createAndDestroy", 3);
  await page.waitForLoadState("networkidle");
  const before = await pageMetrics(page);
  await call("createAndDestroy", 200);
  const after = await pageMetrics(page);
  const leaks = "create and destroy 200 editors";
  report(leaks, after.listeners - before.listeners, "more listeners", { atMost: 0 });
  report(leaks, after.heap - before.heap, "MB more heap", { below: 10 });
  report(leaks, after.nodes - before.nodes, "more nodes");

  const typing = (isBare) => async () => {
    await call("prepareTyping", isBare, 2000);
    await page.keyboard.type("the quick brown fox jumps", { delay: 45 });
    return median(await call("takeKeyTimes"));
  };
  const [bare, withPlugins] = await best(typing(true), typing(false));
  const key = "a key among 2,000 paragraphs with all plugins";
  report(key, withPlugins, "ms until painted");
  report(key, withPlugins / bare, "of the time in a bare editable element", { atMost: 2 });

  const [small, large] = await best(
    () => call("timeGetHtml", 2000),
    () => call("timeGetHtml", 8000),
  );
  report("getHtml of 2,000 new paragraphs", small, "ms");
  report("getHtml of 8,000 new paragraphs", large / small, "of the time for 2,000", { atMost: 6 });
});
