/*
 * Times the frames of a viewer that zooms a page full of markups, inside the benchmark's browser
 * page. `measureZoom` answers the viewer's requests itself, opens a one-page publication, waits
 * until the layer holds the requested number of markups, and only then sends wheel events. It is
 * put on `window` at the end so that the benchmark script can call it by name.
 */
import { nextFrame, timeFrame } from "#base/frames";
import { newId } from "#base/id";
import ViewerEntry from "../define.ts";
import { answerArtifact, host, recordOf } from "../testing/fake-service.ts";

const root = Object.assign(document.body.appendChild(document.createElement("div")), { id: "ny-view-root" });
root.style.cssText = "position: fixed; inset: 0";

const kinds =
  "rectangle ellipse polygon polyline cloudRectangle scratchout text textHighlight redaction takeoffCount".split(
    " ",
  );

/** The markup in one cell of a grid of 25 by 40 that fills the page. It has the fields of all kinds. */
function markupAt(cell: number) {
  // Cell 27 is in column 2 of row 1, so it gets x 56, y 30 and the kind at position 7,
  // `textHighlight`.
  const [type, x, y] = [kinds[cell % kinds.length], 10 + (cell % 25) * 23, 10 + Math.floor(cell / 25) * 20];
  const points = [
    { x, y: y + 16 },
    { x: x + 20, y: y + 16 },
    { x: x + 20, y },
    { x, y },
  ];
  const paint = {
    stroke: { color: "#d92d20", width: 0.1, style: "solid" },
    fill: "#d92d2033",
    color: "#ffd447",
  };
  const text = { text: `Note ${cell}`, size: 0.06, foregroundColor: "#000000" };
  // Scales a unit square to 20 by 16 and moves it to x and y, the same box that the points
  // outline.
  const matrix = type === "text" ? undefined : [20, 0, x, 0, 16, y];
  return { id: newId(), type, page: 0, points, rectangles: [points], matrix, ...paint, ...text };
}

/** Zooms in and out with the wheel, a step in each frame. Returns the main thread's milliseconds in each. */
async function measureZoom(count: number): Promise<number[]> {
  const markups = Array.from({ length: count }, (_, cell) => markupAt(cell));
  // Has to be in place before the viewer exists. What isn't an artifact is answered with the
  // markups.
  window.fetch = async (url) =>
    answerArtifact(String(url), () => ["A page full of markups"]) ?? Response.json({ data: { markups } });
  const viewer = ViewerEntry();
  viewer.setMarkupHost(host);
  viewer.addPublication(recordOf("plan", 1));
  const findLayer = () => root.firstElementChild?.shadowRoot?.querySelector(".qv-ny-markup-layer");
  // With a count of 0, the layer's presence is enough. Otherwise drawing the markups would run
  // into the timed frames.
  while (
    !findLayer() ||
    findLayer()?.querySelectorAll(".qv-ny-markups > g > :not(.qv-ny-markup-target)").length !== count
  )
    await nextFrame();

  const [durations, widths] = [[] as number[], new Set<number>()];
  for (let step = 0; step < 120; step++) {
    // Each 40 steps zoom 20 one way and 20 back, so the 120 steps make three rounds.
    const wheel = {
      deltaY: step % 40 < 20 ? 4 : -4,
      ctrlKey: true,
      clientX: 800,
      clientY: 500,
      bubbles: true,
    };
    durations.push(await timeFrame(() => findLayer()?.dispatchEvent(new WheelEvent("wheel", wheel))));
    widths.add(findLayer()?.clientWidth ?? 0);
  }
  // Had the wheel done nothing, the width would stay the same and the short frame times would mean
  // nothing.
  if (widths.size < 20) throw new Error("The page didn't zoom.");
  return durations;
}

Object.assign(window, { measureZoom });
