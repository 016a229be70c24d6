/*
 * Measures how long frames take while a decision is dragged in a diagram of a given size.
 * gridDiagram builds the data; measureDrag mounts it, plays a drag with synthetic mouse events and
 * returns one time per step. The function is put on window so that a script driving the browser
 * can call it.
 */
import { nextPaint, timeFrame } from "#base/frames";
import { defineDrdModeler } from "../index.ts";
import { boxOf, getNodeById, sections } from "../model/drd-json.ts";
import { resizeSections } from "../model/resize.ts";
import { decision, diagram } from "../testing/diagram.ts";

const columns = 20;
const steps = 120;

/** A grid of decisions, each required by its left and its upper neighbor. */
function gridDiagram(count: number) {
  const indexes = Array.from({ length: count }, (_, index) => index);
  const decisions = indexes.map((i) =>
    decision(`d${i}`, 10 + (i % columns) * 80, 160 + Math.floor(i / columns) * 60),
  );
  // Decision 21 is in column 1 of row 1, so it gets d21>d20 and d21>d1. Decision 20 has no left
  // neighbor and gets just d20>d0.
  const requirements = indexes.flatMap((i) =>
    [i % columns > 0 ? i - 1 : -1, i - columns]
      .filter((other) => other >= 0)
      .map((other) => `d${i}>d${other}`),
  );
  const model = diagram(decisions, requirements);
  const section = getNodeById(sections.encapsulated.id, model.drd.nodes);
  const start = section && boxOf(section);
  // Makes room for the grid: 200 decisions take 20 × 80 = 1600 across and 10 × 60 = 600 down.
  const nodes =
    start && resizeSections(model.drd.nodes, "bottom-right", start, { ...start, width: 1620, height: 620 });
  return { ...model, drd: { ...model.drd, nodes: nodes ?? [] } };
}

/** The time of each frame while one of `count` decisions is dragged. */
async function measureDrag(count: number): Promise<number[]> {
  await defineDrdModeler();
  const modeler = Object.assign(document.createElement("drd-modeler"), { drdModel: gridDiagram(count) });
  document.body.replaceChildren(modeler);
  // The count must be at least 2, because a single decision has no edge and this would wait
  // forever.
  while (!modeler.shadowRoot?.querySelector(".react-flow__edge")) await nextPaint();
  const target = modeler.shadowRoot.querySelector('[data-id="d1"]');
  if (!target) throw new Error("The decision isn't drawn.");
  const { x, y } = target.getBoundingClientRect();
  // The library's dragging listens on the event's view, so view is set and the moves go to the
  // window.
  const mouse = (type: string, step: number) =>
    new MouseEvent(type, { clientX: x + step * 4, clientY: y + step * 2, bubbles: true, view: window });
  target.dispatchEvent(mouse("mousedown", 0));
  const times = [];
  for (let step = 1; step <= steps; step++)
    times.push(await timeFrame(() => dispatchEvent(mouse("mousemove", step))));
  // Guards against timing a drag that did nothing. The last step is 480 pixels to the right, and
  // 472 are enough.
  if (target.getBoundingClientRect().x < x + (steps - 2) * 4) throw new Error("The decision didn't follow.");
  dispatchEvent(mouse("mouseup", steps));
  return times;
}

Object.assign(window, { measureDrag });
