/*
 * Runs the form page's functions in a browser and reports their times, mostly as ratios to a
 * baseline measured in the same rounds. Ratios depend less on the machine than milliseconds do, so
 * the `atMost` limits sit on them. The last part compares the page's heap and node count before
 * and after many forms have come and gone.
 */
import { readFileSync } from "node:fs";
import { measureInBrowser, pageMetrics, report } from "#tools/bench";

await measureInBrowser("forms/controls/bench/forms-page.ts", async (openPage) => {
  const page = await openPage("openForm");
  // The strings are read once and served from memory, so requests for locales don't add disk reads
  // to the times.
  const strings = readFileSync("locales/ui-runtime.en.json", "utf8");
  await page.route("**/locales/*", (route) =>
    route.fulfill({ contentType: "application/json", body: strings }),
  );

  /** The best of several rounds for each call of the page, taken in turn. */
  async function fastest(...calls) {
    // Infinity loses to any real time, so the first round fills each place.
    const times = calls.map(() => Number.POSITIVE_INFINITY);
    for (let round = 0; round < 7; round++) {
      // Each round makes every call once, so a slow spell of the machine touches all of them and
      // not just one side of a ratio.
      for (const [index, call] of calls.entries()) {
        times[index] = Math.min(
          times[index],
          await page.evaluate(([name, ...values]) => window[name](...values), call),
        );
      }
    }
    return times;
  }

  // Four times the controls may take at most five times as long, which lets through roughly linear
  // growth but not quadratic growth.
  const [plain, large, huge] = await fastest(["openPlainForm", 500], ["openForm", 500], ["openForm", 2000]);
  report("open 500 controls", large, "ms");
  report("open 500 controls", large / plain, "of the time for a plain form", { atMost: 10 });
  report("open 2,000 controls", huge / large, "of the time for 500", { atMost: 5 });

  // The same single commit in a small and a large form shows whether its cost grows with the
  // number of controls.
  const [amongFew, amongMany] = await fastest(["commit", 20], ["commit", 500]);
  report("commit a value among 500 controls", amongMany, "ms");
  report("commit a value among 500 controls", amongMany / amongFew, "of the time among 20", { atMost: 2 });

  const [table, grid, withControls] = await fastest(
    ["openPlainTable", 1000],
    ["openGrid", 1000],
    ["openGrid", 1000, true],
  );
  report("open a grid of 1,000 rows and 8 columns", grid, "ms");
  report("open a grid of 1,000 rows and 8 columns", grid / table, "of the time for a plain table", {
    atMost: 5,
  });
  report("the same with check and delete columns", withControls / table, "of the time for a plain table");

  const before = await pageMetrics(page);
  await page.evaluate(() => window.openAndRemove(200));
  const after = await pageMetrics(page);
  report("open and remove 200 forms", after.heap - before.heap, "MB more heap", { below: 10 });
  report("open and remove 200 forms", after.nodes - before.nodes, "more nodes");
});
