import { measureInBrowser, median, report } from "#tools/bench";

await measureInBrowser("perspectives/forms/schema/bench/schema-page.tsx", async (openPage) => {
  const page = await openPage("measureEditor");
  // In turns, so that a busy machine slows both alike.
  const results = { 100: [], 1000: [] };
  for (const count of [100, 1000, 100, 1000, 100, 1000])
    results[count].push(await page.evaluate((properties) => window.measureEditor(properties), count));
  const opening = (count) => median(results[count].map((result) => result.opening));
  const typing = (count) => median(results[count].flatMap((result) => result.typing));
  report("Opening the schema of 1,000 properties", opening(1000), "ms", { below: 1000 });
  report("Typing a digit among 100 properties", typing(100), "ms");
  report("Typing a digit among 1,000 properties", typing(1000), "ms", { below: 100 });
});
