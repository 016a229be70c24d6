/** How long the frames of a gesture keep the page busy, in milliseconds. */
export interface Frames {
  readonly median: number;
  readonly slowest: number;
}

const nextFrame = () => new Promise((resolve) => requestAnimationFrame(resolve));

/** A message is delivered when the frame has been laid out and painted. */
const painted = () =>
  new Promise<void>((resolve) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => {
      port1.close();
      resolve();
    };
    port2.postMessage(undefined);
  });

export const median = (values: readonly number[]): number =>
  values.toSorted((a, b) => a - b)[values.length >> 1] ?? 0;

/** Runs a gesture of so many steps, one a frame. */
export async function measureFrames(count: number, step: (index: number) => unknown): Promise<Frames> {
  const times: number[] = [];
  for (let index = 0; index < count; index++) {
    await nextFrame();
    const start = performance.now();
    step(index);
    await painted();
    times.push(performance.now() - start);
  }
  return { median: median(times), slowest: Math.max(...times) };
}

/** The middle of several runs, since other programs take their share of the machine. */
export async function repeat(runs: number, run: () => Promise<Frames>): Promise<Frames> {
  const all: Frames[] = [];
  for (let index = 0; index < runs; index++) all.push(await run());
  return { median: median(all.map((each) => each.median)), slowest: median(all.map((each) => each.slowest)) };
}
