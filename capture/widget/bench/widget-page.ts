/*
 * Measures the image widget in a real browser page: how long a frame takes under a moving pointer,
 * how long a batch takes to open, and how many images are held while paging. One widget fills the
 * window and serves all measurements, so each starts with `open`, which clears it and loads new
 * pages. The functions are put on `window`, where the benchmark script calls them by name.
 */
import { nextPaint, timeFrame } from "#base/frames";
import "../define.ts";
import type { PageInput } from "../api/input.ts";
import { createInvoice, pageSize, printPage } from "../sample/invoice.ts";
import { model } from "../services.ts";

const { input } = createInvoice();
const widget = document.body.appendChild(document.createElement("pxw-image-widget"));
widget.style.cssText = "position: fixed; inset: 0";

/** 125 lines of 40 words; every fifth is an amount. */
const densePage = printPage(
  Array.from({ length: 5000 }, (_, index) => ({
    text: index % 5 ? `item${index % 10}` : `${index % 90}.${10 + (index % 89)}`,
    x: 20 + (index % 40) * 30,
    y: 10 + Math.floor(index / 40) * 13,
    size: 9,
  })),
).page;

/** Waits without frames, whose rhythm would be coarser than what is measured. */
const pageShown = () =>
  new Promise<HTMLElement>((resolve) => {
    // The surface of now is remembered, and only a different element counts as shown. So call this
    // before the step that changes the page, or the wait may never end.
    const before = widget.querySelector(".zr-overlay-surface");
    const observer = new MutationObserver(() => {
      const surface = widget.querySelector<HTMLElement>(".zr-overlay-surface");
      if (!surface || surface === before) return;
      observer.disconnect();
      resolve(surface);
    });
    observer.observe(widget, { childList: true, subtree: true });
  });

async function open(pages: PageInput[]): Promise<{ surface: HTMLElement; time: number }> {
  widget.clearData();
  // Two paints let the work of clearing finish before the clock starts.
  await nextPaint();
  await nextPaint();
  const start = performance.now();
  const shown = pageShown();
  widget.setData([{ ...input, pages }]);
  const surface = await shown;
  // Asking for the box forces the layout, so its cost falls within the measured time.
  surface.getBoundingClientRect();
  return { surface, time: performance.now() - start };
}

/** The time of each frame while the pointer crosses the whole page, with or without drawing a box. */
async function measurePointer(field: string, isDrawing: boolean): Promise<number[]> {
  const { surface } = await open([densePage]);
  widget.activateField(field);
  const { left, top, width } = surface.getBoundingClientRect();
  const send = (type: string, share: number) => {
    // `y` follows the page's proportions, so a share of 1 is its lower right corner.
    const [clientX, clientY] = [
      left + share * width,
      top + (share * width * pageSize.height) / pageSize.width,
    ];
    surface.dispatchEvent(new PointerEvent(type, { clientX, clientY, bubbles: true, isPrimary: true }));
  };
  if (isDrawing) send("pointerdown", 0);
  const times: number[] = [];
  for (let step = 1; step <= 120; step++) times.push(await timeFrame(() => send("pointermove", step / 120)));
  const lines = surface.querySelectorAll(".zr-highlight-selected, .zr-highlight-selected-error").length;
  // The dense page has 125 lines; fewer selected ones mean that the drag failed and the times are
  // worthless.
  if (isDrawing && lines < 125) throw new Error(`The box holds only ${lines} lines.`);
  return times;
}

const measureOpening = async (count: number) =>
  (await open(Array.from({ length: count }, (_, index) => input.pages[index % 2] ?? {}))).time;

/** The most images held at once while every page of a batch is shown in turn. */
async function measurePaging(count: number): Promise<number> {
  const listening = new AbortController();
  widget.addEventListener(
    "getPages",
    ({ detail: { pageIndex, pageCount } }) =>
      setTimeout(() => widget.setPages({ pageIndex, pages: Array(pageCount).fill(input.pages[0]) })),
    { signal: listening.signal },
  );
  // Pages without an image URL make the widget raise `getPages`, which the listener above answers.
  await open(Array(count).fill({}));
  const pages = [...(model.activeSession.batch?.firstFolder?.children.get(0)?.children ?? [])];
  let most = 0;
  for (let index = 1; index < count; index++) {
    const shown = pageShown();
    widget.activatePage("Next");
    await shown;
    most = Math.max(most, pages.filter(({ file }) => file?.url).length);
  }
  // Otherwise this listener would still answer in later measurements.
  listening.abort();
  return most;
}

Object.assign(window, { measurePointer, measureOpening, measurePaging });
