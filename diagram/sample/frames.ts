import { timeFrame } from "#base/frames";
import type { Editor } from "#diagram/editor";

/** How long the frames of a gesture keep the page busy, in milliseconds. */
export interface Frames {
  readonly median: number;
  readonly slowest: number;
}

export const median = (values: readonly number[]): number =>
  values.toSorted((a, b) => a - b)[values.length >> 1] ?? 0;

/** Runs `count` steps, one per frame, and returns the duration of each frame. */
export async function timeFrames(count: number, step: (index: number) => unknown): Promise<number[]> {
  const times: number[] = [];
  for (let index = 0; index < count; index++) times.push(await timeFrame(() => step(index)));
  return times;
}

/** Runs a gesture several times and takes each frame's shortest time; longer ones include other load. */
export async function measureFrames(runs: number, run: () => Promise<number[]>): Promise<Frames> {
  let best = await run();
  for (let index = 1; index < runs; index++) {
    const times = await run();
    best = best.map((time, frame) => Math.min(time, times[frame] ?? time));
  }
  return { median: median(best), slowest: Math.max(...best) };
}

/** Drags the selection by the upper left task of a `grid`, drops it between two rows and undoes the move. */
export async function timeDrag({ host, view, diagram }: Editor): Promise<number[]> {
  // Synthetic events have no pointer to capture.
  view.element.setPointerCapture = () => {};
  const root = host.getRootNode() as Document | ShadowRoot;
  const press = (type: string, clientX: number, clientY: number) => {
    const buttons = type === "pointerup" ? 0 : 1;
    const init = { bubbles: true, composed: true, pointerId: 1, clientX, clientY, buttons };
    return (root.elementFromPoint(clientX, clientY) ?? host).dispatchEvent(new PointerEvent(type, init));
  };
  const { left, top } = host.getBoundingClientRect();
  const [x, y] = [left + 90, top + 110];
  press("pointerdown", x, y);
  const times = await timeFrames(60, (index) =>
    index < 59 ? press("pointermove", x + index * 3, y + index * 2.5) : press("pointerup", x + 180, y + 145),
  );
  if (!diagram.undoLabel) throw new Error("The drag moved nothing.");
  diagram.undo();
  return times;
}

/** Milliseconds to delete the first shapes and to undo that, each until it is painted: the median of 15 runs. */
export async function timeDeleteAndUndo(editor: Editor, count: number): Promise<number> {
  const totals = [];
  for (let run = 0; run < 15; run++) {
    editor.setSelection(editor.diagram.canvas.children.slice(0, count));
    await timeFrames(2, () => {});
    const times = await timeFrames(2, (index) => {
      const command = index === 0 ? "deleteItem" : "undo";
      if (!editor.run(command)) throw new Error(`The command ${command} can't run.`);
    });
    totals.push(times.reduce((sum, time) => sum + time));
  }
  return median(totals);
}
