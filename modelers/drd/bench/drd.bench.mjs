/*
 * Compares the median frame time of a drag among 200 decisions with a bound of 16 ms and with the
 * time among 10.
 */
import { measureInBrowser, median, report } from "#tools/bench";

await measureInBrowser("modelers/drd/bench/index.html", async (openPage) => {
  const page = await openPage("measureDrag");
  const frameWith = async (count) => median(await page.evaluate((n) => window.measureDrag(n), count));
  const [few, many] = [await frameWith(10), await frameWith(200)];
  report("dragging among 200 decisions", many, "ms a frame at the median", { below: 16 });
  report("dragging among 200 decisions", many / few, "of the time with 10 decisions");
});
