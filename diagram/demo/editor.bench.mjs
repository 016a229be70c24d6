/*
 * Serves the benchmark page with Vite, opens it in a headless Chromium and prints what it
 * measures. The page has to provide `measure` and `openAndClose` as globals. Leaks are counted
 * after the timings, in the same page, and the load of the machine comes last to help judge the
 * numbers.
 */
import { execFileSync } from "node:child_process";
import { availableParallelism, loadavg } from "node:os";
import { chromium } from "playwright-core";
import { createServer } from "vite";

/**
 * Port 0 takes any free port, so the address is known only once the server listens.
 */
const server = await createServer({ server: { port: 0, hmr: false }, logLevel: "error" });
await server.listen();
const browser = await chromium.launch({ executablePath: process.env.CHROMIUM_PATH || findChromium() });
try {
  const page = await browser.newPage({ viewport: { width: 1600, height: 1000 } });
  await page.goto(`http://localhost:${server.httpServer.address().port}/diagram/demo/bench.html`);
  await page.waitForFunction(() => "measure" in window);
  for (const line of await page.evaluate(() => window.measure())) console.log(line);
  console.log(await findLeaks(page));
  // Load of the last minute per core: 2 on 8 cores gives 25 %.
  const busy = Math.round((100 * loadavg()[0]) / availableParallelism());
  console.log(`All this while the machine was loaded at ${busy} %.`);
} finally {
  await browser.close();
  await server.close();
}

/** What a hundred models leave behind. The first ones fill caches that stay. */
async function findLeaks(page) {
  const session = await page.context().newCDPSession(page);
  await session.send("Performance.enable");
  const count = async () => {
    // Objects that one collection leaves may go in the next, so garbage isn't counted as a leak.
    for (let turn = 0; turn < 3; turn++) await session.send("HeapProfiler.collectGarbage");
    const { metrics } = await session.send("Performance.getMetrics");
    return Object.fromEntries(metrics.map(({ name, value }) => [name, value]));
  };
  await page.evaluate(() => window.openAndClose(10));
  const before = await count();
  await page.evaluate(() => window.openAndClose(100));
  const after = await count();
  const left = (name) => Math.max(0, after[name] - before[name]);
  const memory = Math.round(left("JSHeapUsedSize") / 1024);
  return `open and close 100 models: ${left("Nodes")} nodes, ${left("JSEventListeners")} listeners and ${memory} KB stay (nothing)`;
}

function findChromium() {
  for (const name of ["chromium", "chromium-browser", "google-chrome"]) {
    try {
      // `which` fails for an unknown name, and the loop goes on to the next.
      return execFileSync("which", [name], { encoding: "utf8", stdio: ["ignore", "pipe", "ignore"] }).trim();
    } catch {}
  }
  throw new Error("Chromium isn't on PATH; set CHROMIUM_PATH.");
}
