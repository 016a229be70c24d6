/**
 * Measures the editor on large models for `npm run bench`. Every measurement is repeated, to filter out other load on
 * the machine.
 */
import type { Editor } from "#diagram/editor";
import type { DiagramJson } from "#diagram/shapes";
import { mountEditor } from "../plugins/testing/mount-editor.ts";
import { measureFrames, median, timeDeleteAndUndo, timeDrag, timeFrames } from "./frames.ts";
import { grid, hub } from "./large-models.ts";

const host = document.getElementById("canvasSection") as HTMLElement;
const open = (model: DiagramJson): Editor => mountEditor(model, { host });

function time(run: () => void): number {
  const start = performance.now();
  run();
  return performance.now() - start;
}

const layOut = () => host.querySelector("svg")?.getBoundingClientRect();

/** The SVG markup of `count` shapes, from three diagrams that are each small enough to be drawn whole. */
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

/** The time to open a model, relative to showing its finished SVG. The two are measured alternately. */
function compareOpening(model: string): number {
  const finished = finishedSvg(1000);
  const ratios = Array.from({ length: 15 }, () => {
    let editor: Editor | undefined;
    const opening = time(() => {
      editor = open(JSON.parse(model));
      layOut();
    });
    editor?.dispose();
    const showing = time(() => {
      host.innerHTML = finished;
      layOut();
    });
    host.innerHTML = "";
    return opening / showing;
  });
  return median(ratios);
}

/** Turns the wheel with Ctrl held, and waits until the drawing has settled. */
async function zoomOut(editor: Editor): Promise<number[]> {
  editor.view.zoomTo(1, editor.view.visible.center);
  const { left, top } = host.getBoundingClientRect();
  const turn = { ctrlKey: true, deltaY: 6, clientX: left + 600, clientY: top + 400, cancelable: true };
  return timeFrames(60, (index) => index < 40 && host.dispatchEvent(new WheelEvent("wheel", turn)));
}

/** Milliseconds. */
interface FrameLimits {
  median: number;
  slowest?: number;
}

/** The arguments of the harness's `report`. */
type Figure = [name: string, value: number, unit: string, goal?: { atMost: number } | { below: number }];

async function measure(): Promise<Figure[]> {
  const figures: Figure[] = [];
  const addFrames = async (name: string, limits: FrameLimits, run: () => Promise<number[]>) => {
    const { median, slowest } = await measureFrames(7, run);
    figures.push(
      [name, median, "ms a frame", { below: limits.median }],
      [name, slowest, "ms the slowest frame", limits.slowest ? { below: limits.slowest } : undefined],
    );
  };

  const model = JSON.stringify(grid(1000));
  const ratio = compareOpening(model);
  figures.push([
    "open 1,000 shapes and 1,000 flows",
    ratio,
    "of the time for the finished SVG",
    { atMost: 3 },
  ]);

  const editor = open(JSON.parse(model));
  const writing = Array.from({ length: 15 }, () => time(() => JSON.stringify(editor.getJSON())));
  figures.push(["write them", median(writing), "ms", { below: 100 }]);
  const limits = { median: 16, slowest: 50 };
  await addFrames("drag one of them", limits, () => timeDrag(editor));
  editor.setSelection(editor.diagram.canvas.children.slice(0, 50));
  await addFrames("drag 50 of them", limits, () => timeDrag(editor));
  figures.push(["delete 50 of them and undo", await timeDeleteAndUndo(editor, 50), "ms", { below: 50 }]);
  figures.push(["delete all of them and undo", await timeDeleteAndUndo(editor, 2000), "ms"]);
  editor.dispose();

  const spokes = open(hub(1000, 50));
  await addFrames("drag one with 50 flows", limits, () => timeDrag(spokes));
  spokes.dispose();

  const large = open(grid(10_000));
  await addFrames("pan over 10,000 shapes", { median: 33 }, () =>
    timeFrames(60, (index) => host.scrollTo(index * 60, index * 40)),
  );
  await addFrames("zoom out of 10,000 shapes", { median: 33 }, () => zoomOut(large));
  large.dispose();
  return figures;
}

/** Each model is used a little before it is closed. */
function openAndClose(count: number): void {
  const model = JSON.stringify(grid(50));
  for (let index = 0; index < count; index++) {
    const editor = open(JSON.parse(model));
    editor.run("selectAll");
    editor.run("moveRightBy20");
    editor.run("undo");
    editor.run("zoomFit");
    editor.dispose();
  }
}

Object.assign(window, { measure, openAndClose });
