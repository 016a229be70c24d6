/*
 * Measures opening and filtering a long list for four control types in one page, and reports each
 * median against a limit of 100 ms.
 */
import { measureInBrowser, report } from "#tools/bench";

await measureInBrowser("forms/controls/bench/options-page.ts", async (openPage) => {
  const page = await openPage("measureList");
  for (const type of ["select-box", "type-ahead", "combo-box", "multi-select"]) {
    const times = await page.evaluate((name) => window.measureList(name), type);
    for (const [action, time] of Object.entries(times))
      report(`A ${type} of 10,000 options, ${action}`, time, "ms at the median", { below: 100 });
  }
});
