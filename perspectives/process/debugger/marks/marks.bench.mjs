import { measureInBrowser, report } from "#tools/bench";

await measureInBrowser("perspectives/process/debugger/marks/testing/marking-page.ts", async (openPage) => {
  const page = await openPage("timeMarking");
  const times = { 20: [], 1000: [] };
  for (let round = 0; round < 3; round++) {
    for (const [count, list] of Object.entries(times))
      list.push(...(await page.evaluate((shapes) => window.timeMarking(shapes), Number(count))));
  }
  // Other work on the machine only ever adds time.
  const [small, large] = Object.values(times).map((list) => Math.min(...list));
  report("mark a step among 1,000 shapes", large, "ms");
  report("mark a step among 1,000 shapes", large / small, "of the time among 20", { below: 2 });
});
