/*
 * Measures how soon the first page of a long document is drawn, then the work per frame and the
 * memory growth while scrolling through it with thumbnails open. The artifacts are built first and
 * served to the browser page, whose functions `measure` calls through `window`.
 */
import { execFileSync } from "node:child_process";
import sharp from "sharp";
import { importSource, measureInBrowser, median, pageMetrics, report } from "#tools/bench";

await measureInBrowser("viewer/bench/pages-page.ts", measure, await artifacts());

async function measure(openPage) {
  const page = await openPage("scrollThrough");
  // As the app's windows do.
  const { stopRecordingResponses } = await importSource("host/desktop/browser/response-recording.ts");
  await stopRecordingResponses(page);
  const open = (pageCount) => page.evaluate((count) => window.openDocument(count), pageCount);
  const [few, many] = [[], []];
  // Short and long documents take turns, so warm-up and drift affect both medians alike. The last
  // round leaves the 1,000 pages open, which the scrolling below needs.
  for (let round = 0; round < 15; round++) {
    few.push(await open(10));
    many.push(await open(1000));
  }
  report("Viewer, first of 1,000 pages", median(many), "ms at the median");
  report("Viewer, first of 1,000 pages", median(many) / median(few), "of the time with 10 pages", {
    below: 1.5,
  });

  // Opened before the first memory reading, so the growth counts from a state with the thumbnails'
  // panel already there.
  await page.evaluate(() => window.showThumbnails());
  const before = await memoryOf(page);
  const frame = await page.evaluate(() => window.scrollThrough(1000));
  const name = "Viewer, scrolling through 1,000 pages with thumbnails";
  report(name, frame, "ms of work a frame", { below: 16 });
  report(name, (await memoryOf(page)) - before, "MB of growth", { below: 200 });
}

/** A page full of text, as the publication service gives it: a picture of 150 dpi in an SVG. */
async function artifacts() {
  const { pageSvg, pageText } = await importSource("viewer/sample/index.ts");
  const lines = Array.from(
    { length: 32 },
    (_, line) => `Line ${line} of this page has a few more words, to fill it to its edge.`,
  );
  // The picture is rendered from one source twice: a clone becomes the PNG in the page, and the
  // pipeline itself the smaller JPEG.
  const picture = sharp(Buffer.from(pageSvg(lines)), { density: 150 });
  const href = `data:image/png;base64,${(await picture.clone().png().toBuffer()).toString("base64")}`;
  return {
    "page.svg": `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 595 842"><image width="595" height="842" href="${href}"/></svg>`,
    "thumbnail.jpg": await picture.resize({ height: 320 }).jpeg().toBuffer(),
    "text.json": JSON.stringify(pageText(lines)),
  };
}

/** Megabytes that the page's process holds, decoded pictures included. Where there is no `ps`, those of its scripts. */
async function memoryOf(page) {
  const { heap } = await pageMetrics(page);
  if (process.platform === "win32") return heap;
  // Process information belongs to the whole browser, so it takes a session with the browser
  // instead of the page.
  const session = await page.context().browser().newBrowserCDPSession();
  const { processInfo } = await session.send("SystemInfo.getProcessInfo");
  // The `=` after `rss` leaves out the column's heading, so the output is a bare number.
  const kilobytesOf = ({ id }) => Number(execFileSync("ps", ["-o", "rss=", "-p", String(id)]));
  // The list doesn't tell which renderer draws the page, so the largest one counts.
  return Math.max(...processInfo.filter(({ type }) => type === "renderer").map(kilobytesOf)) / 1000;
}
