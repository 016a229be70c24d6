/** Measures the editor on large models. `npm run bench` opens the page and reads `results`. */
import { readStencilSet } from "#diagram/core";
import { Editor } from "#diagram/editor";
import { commonPlugins } from "#diagram/plugins";
import type { DiagramJson, ShapeJson } from "#diagram/shapes";
import { bpmnStencilSet } from "#diagram/stencilsets";

/** A grid of tasks, each with a flow to its right neighbour. */
function grid(count: number, prefix = ""): DiagramJson {
  // Half as many columns again as a square would have: 1,000 tasks give the root of 1,500, rounded
  // up to 39 columns, in 26 rows.
  const columns = Math.ceil(Math.sqrt(count * 1.5));
  const shapes: ShapeJson[] = [];
  const flows: ShapeJson[] = [];
  for (let index = 0; index < count; index++) {
    const [x, y] = [40 + (index % columns) * 160, 40 + Math.floor(index / columns) * 120];
    // The last task has no flow, so 1,000 tasks get 999 flows. At the end of a row the flow runs
    // back to the first task of the next row.
    const hasNext = index + 1 < count;
    shapes.push({
      resourceId: `${prefix}task${index}`,
      stencil: { id: "UserTask" },
      properties: { name: `Approve the payout ${index}` },
      bounds: { upperLeft: { x, y }, lowerRight: { x: x + 100, y: y + 80 } },
      outgoing: hasNext ? [{ resourceId: `${prefix}flow${index}` }] : [],
    });
    if (!hasNext) continue;
    flows.push({
      resourceId: `${prefix}flow${index}`,
      stencil: { id: "SequenceFlow" },
      outgoing: [{ resourceId: `${prefix}task${index + 1}` }],
      target: { resourceId: `${prefix}task${index + 1}` },
      dockers: [
        { x: 50, y: 40 },
        { x: 50, y: 40 },
      ],
    });
  }
  // Tasks stand before flows; `hub` counts on the first entry being task 0.
  return { childShapes: [...shapes, ...flows] };
}

/** The grid with flows from its first task to many others. */
function hub(count: number, flows: number): DiagramJson {
  const shapes = grid(count).childShapes as ShapeJson[];
  const middle = { x: 50, y: 40 };
  for (let index = 1; index <= flows; index++) {
    const resourceId = `spoke${index}`;
    // Targets lie five tasks apart, so `count` must exceed five times `flows`: 50 flows reach
    // tasks 5 to 250.
    const target = { resourceId: `task${index * 5}` };
    // A flow names only its target. Its source is the shape that lists it as outgoing, so the
    // first task needs an entry for each spoke.
    shapes[0]?.outgoing?.push({ resourceId });
    shapes.push({
      resourceId,
      stencil: { id: "SequenceFlow" },
      outgoing: [target],
      target,
      dockers: [middle, middle],
    });
  }
  return { childShapes: shapes };
}

const host = document.getElementById("canvasSection") as HTMLElement;
const stencilSet = readStencilSet(bpmnStencilSet);
/**
 * Resolves with the timestamp of the frame, from which `frames` computes the gaps.
 */
const nextFrame = () => new Promise<number>((resolve) => requestAnimationFrame(resolve));

function open(model: DiagramJson): Editor {
  return new Editor({
    host,
    stencilSet,
    variant: {
      canvasSize: { width: 1600, height: 1050 },
      keepsStructure: true,
      plugins: commonPlugins,
      navigateToProcess() {},
    },
    model,
    // A problem ends the run with an error, so no times are reported for a model that failed to
    // open.
    showProblem(text) {
      throw new Error(text);
    },
  });
}

/** The drawing of as many shapes as text. Three diagrams are small enough to be drawn whole. */
function finishedSvg(count: number): string {
  return [1, 2, 3]
    .map((part) => {
      // The prefix keeps ids distinct once the three texts are joined in one page. For 1,000
      // shapes each part gets 333 tasks.
      const editor = open(grid(Math.round(count / 3), `${part}-`));
      const text = host.innerHTML;
      editor.dispose();
      return text;
    })
    .join("");
}

/**
 * Takes synchronous work only; a promise that `run` returned would not be awaited.
 */
function time(run: () => void): number {
  const start = performance.now();
  run();
  return performance.now() - start;
}

/**
 * Asking for the box forces the browser to compute pending styles and layout at once, so that
 * their cost falls within the measured time.
 */
const layOut = () => host.querySelector("svg")?.getBoundingClientRect();
/**
 * For an even count this is the upper of the two middle values: of 60 times, the 31st smallest. An
 * empty list gives 0.
 */
const median = (times: readonly number[]) => times.toSorted((a, b) => a - b)[times.length >> 1] ?? 0;

interface Frames {
  /** What each frame cost: scripts, styles and layout. */
  readonly work: number;
  /** The longest time from one frame to the next. */
  readonly slowest: number;
}

/**
 * `count` must be at least 1, as the maximum of no gaps would be negative infinity. A step runs
 * after one frame has begun, so whatever it delays, painting included, shows in the gap to the
 * next one.
 */
async function frames(count: number, step: (index: number) => void): Promise<Frames> {
  const work: number[] = [];
  const between: number[] = [];
  let last = await nextFrame();
  for (let index = 0; index < count; index++) {
    work.push(
      time(() => {
        step(index);
        layOut();
      }),
    );
    const now = await nextFrame();
    between.push(now - last);
    last = now;
  }
  return { work: median(work), slowest: Math.max(...between) };
}

/** Both take turns, and each is judged by its best time, so that a busy machine doesn't decide. */
async function compareOpening(model: string): Promise<number> {
  const finished = finishedSvg(1000);
  let opening = Number.POSITIVE_INFINITY;
  let yardstick = Number.POSITIVE_INFINITY;
  for (let turn = 0; turn < 9; turn++) {
    let editor: Editor | undefined;
    // Parsing is part of the measured time, and gives each turn a model of its own.
    const openModel = () => {
      editor = open(JSON.parse(model));
      layOut();
    };
    opening = Math.min(opening, time(openModel));
    editor?.dispose();
    await nextFrame();
    const showSvg = () => {
      host.innerHTML = finished;
      layOut();
    };
    yardstick = Math.min(yardstick, time(showSvg));
    host.innerHTML = "";
    await nextFrame();
  }
  // A ratio depends less on the speed of the machine than milliseconds do: 60 ms against 25 ms
  // gives 2.4.
  return opening / yardstick;
}

/**
 * Sends the event to the topmost element at the point, as a real pointer would, or to the host
 * where there is none. It bubbles, so listeners further out get it too.
 */
const press = (type: string, x: number, y: number) =>
  (document.elementFromPoint(x, y) ?? host).dispatchEvent(
    new PointerEvent(type, {
      bubbles: true,
      composed: true,
      pointerId: 1,
      clientX: x,
      clientY: y,
      button: 0,
    }),
  );

/** Drags the shape at the upper left, with all that is selected, and drops it. */
async function drag(): Promise<Frames> {
  const { left, top } = host.getBoundingClientRect();
  // The first task spans 40 to 140 across and 40 to 120 down, so this point lies within it as long
  // as the canvas is neither scrolled nor zoomed.
  const [x, y] = [left + 90, top + 110];
  press("pointerdown", x, y);
  const moves = await frames(60, (index) => press("pointermove", x + index * 3, y + index * 2));
  // The last move ends at an offset of 177 and 118, and the drop continues that path by one more
  // step. Only its slowest frame counts, since dropping does other work than moving.
  const drop = await frames(1, () => press("pointerup", x + 180, y + 120));
  return { work: moves.work, slowest: Math.max(moves.slowest, drop.slowest) };
}

/**
 * Editors share one host, so each is disposed of before the next one opens. Limits are only
 * printed beside the values; nothing here fails when one is exceeded.
 */
async function measure(): Promise<string[]> {
  const lines: string[] = [];
  const tell = (name: string, value: string, limit: string) => lines.push(`${name}: ${value} (${limit})`);
  const tellFrames = (name: string, { work, slowest }: Frames, limit: string) =>
    tell(name, `${work.toFixed(1)} ms a frame, slowest frame ${slowest.toFixed(0)} ms`, limit);

  const model = JSON.stringify(grid(1000));
  const ratio = await compareOpening(model);
  tell(
    "open 1,000 shapes and 1,000 flows",
    `${ratio.toFixed(2)} of the time for the finished SVG`,
    "at most 3",
  );

  const editor = open(JSON.parse(model));
  // Made events have no pointer that could be captured.
  editor.view.element.setPointerCapture = () => {};
  const writing = Array.from({ length: 9 }, () => time(() => JSON.stringify(editor.toJson())));
  tell("write them", `${Math.min(...writing).toFixed(0)} ms`, "less than 100 ms");
  const limits = "less than 16 ms, slowest less than 50 ms";
  tellFrames("drag one of them", await drag(), limits);
  // Puts the task back, because the next drag presses at the same point again.
  editor.diagram.undo();
  editor.select(editor.diagram.canvas.children.slice(0, 50));
  tellFrames("drag 50 of them", await drag(), limits);
  editor.dispose();

  const spokes = open(hub(1000, 50));
  spokes.view.element.setPointerCapture = () => {};
  tellFrames("drag one with 50 flows", await drag(), limits);
  spokes.dispose();

  const large = open(grid(10_000));
  const pan = await frames(60, (index) => host.scrollTo(index * 60, index * 40));
  tellFrames("pan over 10,000 shapes", pan, "less than 33 ms");
  const zoom = await frames(40, (index) => {
    // Goes from full size down to 0.1225 in the last of the 40 steps, so more and more shapes come
    // into sight.
    large.view.zoom = 1 - index * 0.0225;
  });
  tellFrames("zoom out of 10,000 shapes", zoom, "less than 33 ms");
  large.dispose();
  return lines;
}

// Measuring starts as soon as the module loads. `results` is a promise, which a reader has to
// await and which rejects if a step throws.
Object.assign(window, { results: measure() });
