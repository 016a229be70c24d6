/*
 * Measures the editor in a browser page on three counts: what 200 created and destroyed editors
 * leave behind, how long a key press takes to paint compared with a bare editable element, and how
 * the time of getHtml grows with the document. Each part calls functions that the page puts on its
 * window, and passes the numbers to report with their limits. The parts share one page, so the
 * plugins loaded by the first editors are there for the later parts.
 */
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
    // Each round runs all measurements once, so a slow spell of the machine doesn't hit just one
    // of them.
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

  const text = "the quick brown fox";
  async function timeKey(isBare, subscriberTime = 0) {
    // This also empties the list of key times, so takeKeyTimes finds exactly the 19 keys of the
    // text or throws.
    await call("prepareTyping", isBare, 2000, subscriberTime);
    await page.keyboard.type(text, { delay: 45 });
    return median(await call("takeKeyTimes", text));
  }
  const rounds = [];
  for (let round = 0; round < 7; round++)
    rounds.push({ bare: await timeKey(true), editor: await timeKey(false) });
  const bare = median(rounds.map((round) => round.bare));
  // The ratio is formed within a round, where both times were taken close together: 12 ms against
  // 8 ms gives 1.5.
  const ratio = median(rounds.map((round) => round.editor / round.bare));
  const key = "a key among 2,000 paragraphs";
  report(`${key} in a bare editable element`, bare, "ms until painted");
  report(`${key} with all plugins`, ratio, "of that time", { atMost: 2 });
  // Shows that the measurement notices slow work.
  report(
    `${key} with a subscriber that is too slow`,
    (await timeKey(false, 3 * bare)) / bare,
    "of that time",
    { atLeast: 2 },
  );

  const [small, large] = await best(
    () => call("timeGetHtml", 2000),
    () => call("timeGetHtml", 8000),
  );
  report("getHtml of 2,000 new paragraphs", small, "ms");
  // Four times the paragraphs take about 4 times as long if the work grows evenly, but 16 times if
  // it grows with the square.
  report("getHtml of 8,000 new paragraphs", large / small, "of the time for 2,000", { atMost: 6 });
});
