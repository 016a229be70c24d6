import { measureInBrowser, median, pageMetrics, report } from "#tools/bench";

await measureInBrowser("viewer/bench/pages-page.ts", async (openPage) => {
  const page = await openPage("scrollThrough");
  const open = (pageCount) => page.evaluate((count) => window.openDocument(count), pageCount);
  const [few, many] = [[], []];
  for (let round = 0; round < 15; round++) {
    few.push(await open(10));
    many.push(await open(1000));
  }
  report("Viewer, first of 1,000 pages", median(many), "ms at the median");
  report("Viewer, first of 1,000 pages", median(many) / median(few), "of the time with 10 pages", {
    below: 1.5,
  });

  await page.evaluate(() => window.showThumbnails());
  const before = await memoryOf(page);
  const frames = await page.evaluate(() => window.scrollThrough(1000));
  const name = "Viewer, scrolling through 1,000 pages with thumbnails";
  report(name, median(frames), "ms a frame at the median", { below: 16 });
  report(name, (await memoryOf(page)) - before, "MB of growth", { below: 200 });
});

/** Megabytes of script objects, DOM and the texts and buffers behind them. */
async function memoryOf(page) {
  await pageMetrics(page);
  const session = await page.context().newCDPSession(page);
  const { usedSize, embedderHeapUsedSize, backingStorageSize } = await session.send("Runtime.getHeapUsage");
  return (usedSize + embedderHeapUsedSize + backingStorageSize) / 1e6;
}
