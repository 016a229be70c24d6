/** Measures the editor on large models. `npm run bench` opens the page and reads `results`. */
import { readStencilSet } from "#diagram/core";
import { Editor } from "#diagram/editor";
import { commonPlugins } from "#diagram/plugins";
import type { DiagramJson, ShapeJson } from "#diagram/shapes";
import { bpmnStencilSet } from "#diagram/stencilsets";

/** A grid of tasks, each with a flow to its right neighbour. */
function grid(count: number, prefix = ""): DiagramJson {
  const columns = Math.ceil(Math.sqrt(count * 1.5));
  const shapes: ShapeJson[] = [];
  const flows: ShapeJson[] = [];
  for (let index = 0; index < count; index++) {
    const [x, y] = [40 + (index % columns) * 160, 40 + Math.floor(index / columns) * 120];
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
  return { childShapes: [...shapes, ...flows] };
}

const host = document.getElementById("canvasSection") as HTMLElement;
const stencilSet = readStencilSet(bpmnStencilSet);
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
    showProblem(text) {
      throw new Error(text);
    },
  });
}

/** The drawing of as many shapes as text. Three diagrams are small enough to be drawn whole. */
function finishedSvg(count: number): string {
  return [1, 2, 3]
    .map((part) => {
      const editor = open(grid(Math.round(count / 3), `${part}-`));
      const text = host.innerHTML;
      editor.dispose();
      return text;
    })
    .join("");
}

function time(run: () => void): number {
  const start = performance.now();
  run();
  return performance.now() - start;
}

const layOut = () => host.getBoundingClientRect() && host.querySelector("svg")?.getBoundingClientRect();
const median = (times: number[]) => times.toSorted((a, b) => a - b)[times.length >> 1] ?? 0;

/** Frames of a movement: how long the page was busy, and how long it took from one frame to the next. */
async function frames(count: number, step: (index: number) => void) {
  const between: number[] = [];
  let last = await nextFrame();
  for (let index = 0; index < count; index++) {
    step(index);
    const now = await nextFrame();
    between.push(now - last);
    last = now;
  }
  return { median: median(between), slowest: Math.max(...between) };
}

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

async function measure() {
  const results: Record<string, unknown> = {};
  const model = JSON.stringify(grid(1000));
  const finished = finishedSvg(1000);
  const opening: number[] = [];
  const yardstick: number[] = [];
  for (let turn = 0; turn < 9; turn++) {
    let editor: Editor | undefined;
    opening.push(
      time(() => {
        editor = open(JSON.parse(model));
        layOut();
      }),
    );
    editor?.dispose();
    await nextFrame();
    yardstick.push(
      time(() => {
        host.innerHTML = finished;
        layOut();
      }),
    );
    host.innerHTML = "";
    await nextFrame();
  }
  results.open = { median: median(opening), finishedSvg: median(yardstick) };

  const editor = open(JSON.parse(model));
  results.write = median(Array.from({ length: 5 }, () => time(() => JSON.stringify(editor.toJson()))));
  editor.view.element.setPointerCapture = () => {};
  results.pan1000 = await frames(40, (index) => host.scrollTo(index * 20, index * 15));
  host.scrollTo(0, 0);
  await nextFrame();
  results.zoom1000 = await frames(40, (index) => {
    editor.view.zoom = 1 - index * 0.015;
  });
  editor.view.zoom = 1;
  await nextFrame();
  const box = host.getBoundingClientRect();
  const [x, y] = [box.left + 90, box.top + 110];
  const drag = async () => {
    press("pointerdown", x, y);
    const moves = await frames(60, (index) => press("pointermove", x + index * 3, y + index * 2));
    const drop = time(() => {
      press("pointerup", x + 180, y + 120);
      layOut();
    });
    return { ...moves, drop };
  };
  results.drag1 = await drag();
  editor.diagram.undo();
  editor.select(editor.diagram.canvas.children.slice(0, 50));
  results.drag50 = await drag();
  results.undo50 = time(() => {
    editor.diagram.undo();
    layOut();
  });
  editor.dispose();

  const large = grid(10_000);
  results.open10000 = time(() => {
    open(large);
    layOut();
  });
  const big = open(large);
  results.pan10000 = await frames(60, (index) => host.scrollTo(index * 60, index * 40));
  results.zoom10000 = await frames(40, (index) => {
    big.view.zoom = 1 - index * 0.0225;
  });
  return results;
}

Object.assign(window, { results: measure() });
