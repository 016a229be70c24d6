import { nextFrame, timeWork } from "#base/frames";
import { publicationRecord } from "#viewer/sample";
import ViewerEntry from "../define.ts";

const element = document.body.appendChild(document.createElement("div"));
element.id = "ny-view-root";
element.style.cssText = "position: fixed; inset: 0";

const find = (selector: string) =>
  element.firstElementChild?.shadowRoot?.querySelector<HTMLElement>(selector);

/** The benchmark serves one file for each artifact. Each page has an address of its own. */
const files: Record<string, string> = { pages: "page.svg", thumbnails: "thumbnail.jpg", text: "text.json" };
const recordOf = (pageCount: number) =>
  publicationRecord(
    `pages-${pageCount}`,
    "Scan",
    pageCount,
    (artifact, index) => `/${files[artifact]}?page=${index}`,
  );

const viewer = ViewerEntry();
viewer.render();

const isDrawn = (index: number) => find(`[data-page-index="${index}"] canvas[data-drawn]`);

/** Milliseconds from `addPublication` until the first page is drawn. */
async function openDocument(pageCount: number): Promise<number> {
  viewer.clearAllPublications();
  while (!find(".qv-ny-NoPages")) await nextFrame();
  const record = recordOf(pageCount);
  await nextFrame();
  const start = performance.now();
  viewer.addPublication(record);
  while (!isDrawn(0)) await new Promise((resolve) => setTimeout(resolve));
  return performance.now() - start;
}

/** Scrolls through the open document, a page at a time, and waits for each. Returns the page's milliseconds for a frame. */
async function scrollThrough(pageCount: number): Promise<number> {
  const pages = find(".qv-ny-pages");
  if (!pages) throw new Error("No document is open");
  let frames = 0;
  const time = await timeWork(async () => {
    for (let index = 1; index < pageCount; index++) {
      pages.scrollTop = (pages.scrollHeight * index) / pageCount;
      do {
        await nextFrame();
        frames++;
      } while (!isDrawn(index));
    }
  });
  return time / frames;
}

Object.assign(window, { openDocument, scrollThrough, showThumbnails: () => find(".tab-button")?.click() });
