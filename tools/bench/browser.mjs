import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { chromium } from "playwright-core";
import { build, preview } from "vite";
import { importSource } from "./measure.mjs";

const viewport = { width: 1600, height: 1000 };

/** Starts the system's Chromium. With a `profile` folder the result is a persistent context, not a browser. */
export async function launchBrowser(profile) {
  const { findBrowser } = await importSource("host/desktop/browser/find-browser.ts");
  const executablePath = findBrowser(process.env, process.platform);
  return profile
    ? chromium.launchPersistentContext(profile, { executablePath, viewport })
    : chromium.launch({ executablePath });
}

/**
 * Builds a page for production, serves it, and calls `measure` with a function that opens it in a new tab.
 * The page puts what the benchmark calls on `window`; `openPage(name)` waits until `window[name]` is there.
 *
 * @param {string} entry Path from the root of an HTML file, or of a script, which gets an empty page.
 * @param {(openPage: (name: string) => Promise<import("playwright-core").Page>) => Promise<void>} measure
 * @param {Record<string, string>} [files] More files to serve, as contents by name.
 */
export async function measureInBrowser(entry, measure, files = {}) {
  mkdirSync(".cache", { recursive: true });
  const folder = mkdtempSync(".cache/bench-");
  const outDir = join(folder, "built");
  const input = entry.endsWith(".html") ? entry : writeEmptyPage(folder, entry);
  let server;
  let browser;
  try {
    // Vite takes the mode from here, and importing a source has set it to development.
    process.env.NODE_ENV = "production";
    await build({ logLevel: "error", build: { outDir, rolldownOptions: { input } } });
    for (const [name, content] of Object.entries(files)) writeFileSync(join(outDir, name), content);
    server = await preview({ logLevel: "error", build: { outDir }, preview: { port: 0 } });
    browser = await launchBrowser();
    await measure(async (name) => {
      const page = await browser.newPage({ viewport });
      page.on("pageerror", (error) => {
        console.error(error);
        process.exitCode = 1;
      });
      await page.exposeFunction("threadTime", await openThreadClock(page));
      await page.goto(new URL(input, server.resolvedUrls.local[0]).href);
      await page.waitForFunction((wanted) => wanted in window, name);
      return page;
    });
  } finally {
    await browser?.close();
    await server?.close();
    rmSync(folder, { recursive: true, force: true });
  }
}

/** What a page holds after garbage collection: DOM nodes, event listeners, and the heap in megabytes. */
export async function pageMetrics(page) {
  const session = await page.context().newCDPSession(page);
  await session.send("Performance.enable");
  // One collection can leave objects that only the next one finds unreachable.
  for (let round = 0; round < 3; round++) await session.send("HeapProfiler.collectGarbage");
  const { metrics } = await session.send("Performance.getMetrics");
  await session.detach();
  const read = (wanted) => metrics.find(({ name }) => name === wanted).value;
  return { nodes: read("Nodes"), listeners: read("JSEventListeners"), heap: read("JSHeapUsedSize") / 1e6 };
}

/** The processor time of the longest task of the browser's pages while `work` runs, in milliseconds. */
export async function longestTask(page, work) {
  const browser = page.context().browser();
  await browser.startTracing(undefined, { categories: ["disabled-by-default-devtools.timeline"] });
  await work();
  const traceEvents = readEvents(await browser.stopTracing(), /"(CrRendererMain|RunTask)"/);
  const threadOf = ({ pid, tid }) => `${pid} ${tid}`;
  const threads = new Set(traceEvents.filter(({ args }) => args?.name === "CrRendererMain").map(threadOf));
  const tasks = traceEvents.filter((event) => event.name === "RunTask" && threads.has(threadOf(event)));
  return tasks.reduce((most, { tdur = 0 }) => Math.max(most, tdur / 1000), 0) || Number.NaN;
}

/** A long trace doesn't fit into one string, but has a line for each event. */
function readEvents(trace, pattern) {
  const events = [];
  let start = 0;
  for (let end = trace.indexOf("\n"); end >= 0; end = trace.indexOf("\n", start)) {
    const line = trace.toString("utf8", start, end);
    if (pattern.test(line)) events.push(JSON.parse(line.replace(/,$/, "")));
    start = end + 1;
  }
  return events;
}

/** Gives a function that reads the processor time of the page's main thread, in milliseconds. */
async function openThreadClock(page) {
  const session = await page.context().newCDPSession(page);
  await session.send("Performance.enable", { timeDomain: "threadTicks" });
  return async () => {
    const { metrics } = await session.send("Performance.getMetrics");
    return metrics.find(({ name }) => name === "ThreadTime").value * 1000;
  };
}

function writeEmptyPage(folder, script) {
  const path = join(folder, "index.html");
  writeFileSync(
    path,
    `<!doctype html><meta charset="utf-8"><body><script type="module" src="/${script}"></script>`,
  );
  return path;
}
