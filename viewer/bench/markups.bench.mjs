/*
 * Compares the median zoom frame with no markups and with 1,000, each in a fresh page, so that the
 * difference shows what the markups themselves cost.
 */
import { measureInBrowser, median, report } from "#tools/bench";

await measureInBrowser("viewer/bench/markups-page.ts", async (openPage) => {
  const frames = {};
  for (const count of [0, 1000]) {
    const page = await openPage("measureZoom");
    frames[count] = median(await page.evaluate((markups) => window.measureZoom(markups), count));
    await page.close();
  }
  const name = "Zooming a page with 1,000 markups";
  report(name, frames[1000], "ms a frame at the median", { below: 16 });
  report(name, frames[1000] - frames[0], "ms more than without markups");
});
