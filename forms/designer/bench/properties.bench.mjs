/*
 * Compares the time to show a control's properties in a form of 5 controls with that in a form of
 * 200. The ratio shows whether the work grows with the form, apart from the machine's speed.
 */
import { measureInBrowser, median, report } from "#tools/bench";

await measureInBrowser("forms/designer/bench/properties-page.ts", async (openPage) => {
  const page = await openPage("measureSelection");
  // In turns, so that a busy machine slows both alike.
  const times = { 5: [], 200: [] };
  for (const count of [5, 200, 5, 200, 5, 200])
    times[count].push(...(await page.evaluate((controls) => window.measureSelection(controls), count)));
  const [few, many] = [median(times[5]), median(times[200])];
  report("Showing a control's properties, 5 controls", few, "ms at the median");
  report("Showing a control's properties, 200 controls", many, "ms at the median", { below: 100 });
  report("Showing a control's properties, 200 controls against 5", many / few, "times", { below: 2 });
});
