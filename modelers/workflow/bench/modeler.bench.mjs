import { availableParallelism, loadavg } from "node:os";
import { chromium } from "playwright-core";
import { build, preview, runnerImport } from "vite";

const outDir = ".cache/modeler-bench";
const folder = "modelers/workflow/bench";
await build({
  logLevel: "error",
  build: { outDir, rolldownOptions: { input: `${folder}/index.html` } },
});
const server = await preview({ build: { outDir }, preview: { port: 0 }, logLevel: "error" });
const { findBrowser } = (await runnerImport("./host/desktop/browser/find-browser.ts")).module;
const browser = await chromium.launch({ executablePath: findBrowser(process.env, process.platform) });

try {
  // The first start in a page is what users wait for, so each has a page of its own.
  const starts = { "workflow-modeler": [], "empty-element": [] };
  for (let turn = 0; turn < 15; turn++) {
    for (const [tag, times] of Object.entries(starts)) {
      const page = await openPage();
      times.push(await page.evaluate((name) => window.start(name), tag));
      await page.close();
    }
  }
  const [modeler, empty] = Object.values(starts).map(median);
  const ratio = `${(modeler / empty).toFixed(1)} of the time for an empty element`;
  console.log(`start with the usual model: ${modeler.toFixed(0)} ms, ${ratio} (less than 300 ms)`);

  const page = await openPage();
  await page.evaluate(() => window.start("workflow-modeler"));
  const session = await page.context().newCDPSession(page);
  const heap = async () => {
    await session.send("HeapProfiler.collectGarbage");
    return (await session.send("Runtime.getHeapUsage")).usedSize / 1e6;
  };
  await page.evaluate(() => window.openModels(10));
  const before = await heap();
  await page.evaluate(() => window.openModels(200));
  const grown = (await heap()) - before;
  console.log(`open 200 models: the heap grows by ${grown.toFixed(1)} MB (less than 10 MB)`);
  const busy = Math.round((100 * loadavg()[0]) / availableParallelism());
  console.log(`All this while the machine was loaded at ${busy} %.`);
} finally {
  await browser.close();
  await server.close();
}

async function openPage() {
  const page = await browser.newPage({ viewport: { width: 1600, height: 1000 } });
  await page.goto(new URL(`${folder}/index.html`, server.resolvedUrls.local[0]).href);
  await page.waitForFunction(() => "start" in window);
  return page;
}

function median(times) {
  return times.toSorted((a, b) => a - b)[times.length >> 1];
}
