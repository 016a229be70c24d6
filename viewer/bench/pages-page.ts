import ViewerEntry from "../define.ts";
import { answerArtifact, host, recordOf } from "../testing/fake-service.ts";

const element = document.body.appendChild(document.createElement("div"));
element.id = "ny-view-root";
element.style.cssText = "position: fixed; inset: 0";

const nextFrame = () => new Promise(requestAnimationFrame);
const find = (selector: string) =>
  element.firstElementChild?.shadowRoot?.querySelector<HTMLElement>(selector);
const linesOf = (_: string, index: number) =>
  Array.from({ length: 32 }, (_, line) => `Line ${line} of page ${index} has some more words to fill it up`);

/** A scan at 150 dpi as the service embeds it. Each page gets its own address, so that none shares a decoded picture. */
const canvas = Object.assign(document.createElement("canvas"), { width: 1240, height: 1754 });
const context = canvas.getContext("2d");
for (let line = 0; line < 120; line++) context?.fillText(linesOf("", line).join(" "), 60, 60 + line * 14);
const picture = canvas.toDataURL().split(",")[1];

window.fetch = async (url) => {
  const image = `<image width="595" height="842" href="data:image/png;page=${String(url).split("/").at(-1)?.replace(/\W/g, "")};base64,${picture}"/>`;
  await new Promise((resolve) => setTimeout(resolve, 5));
  const isPage = String(url).includes("/pages/");
  return answerArtifact(String(url), isPage ? () => [] : linesOf, isPage ? image : "") ?? Response.error();
};

const viewer = ViewerEntry({ options: { publishingHost: host } });
viewer.render();

const isDrawn = (index: number) =>
  find(`[data-page-index="${index}"] .qv-SvgPage`)?.shadowRoot?.querySelector("image");

/** Milliseconds from `addPublication` until the first page is drawn. */
async function openDocument(pageCount: number): Promise<number> {
  viewer.clearAllPublications();
  while (!find(".qv-ny-NoPages")) await nextFrame();
  const record = recordOf(`pages-${pageCount}`, pageCount);
  await nextFrame();
  const start = performance.now();
  viewer.addPublication(record);
  while (!isDrawn(0)) await new Promise((resolve) => setTimeout(resolve));
  return performance.now() - start;
}

/** Scrolls through the open document, a page at a time, and waits for each. Returns the main thread's time in each frame. */
async function scrollThrough(pageCount: number): Promise<number[]> {
  const pages = find(".qv-ny-pages");
  if (!pages) throw new Error("No document is open");
  const durations: number[] = [];
  const { port1, port2 } = new MessageChannel();
  for (let index = 1; index < pageCount; index++) {
    pages.scrollTop = (pages.scrollHeight * index) / pageCount;
    do {
      // From the start of a frame, whose scroll event comes first, to the first task after it has been rendered.
      const start = await nextFrame();
      await new Promise((resolve) => {
        port1.onmessage = resolve;
        port2.postMessage(null);
      });
      durations.push(performance.now() - start);
    } while (!isDrawn(index));
  }
  return durations;
}

Object.assign(window, { openDocument, scrollThrough, showThumbnails: () => find(".tab-button")?.click() });
