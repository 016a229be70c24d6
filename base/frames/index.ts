/** Waits for the browser's frames, and times them for the benchmarks. */

/** Resolves at the start of the next frame, with that frame's time. */
export const nextFrame = () => new Promise<number>((resolve) => requestAnimationFrame(resolve));

/** Resolves in a new task, without a timer's delay. From within a frame, that is after its layout and paint. */
export const nextTask = () =>
  new Promise<void>((resolve) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => {
      port1.close();
      resolve();
    };
    port2.postMessage(undefined);
  });

/** Resolves once the next frame is painted. */
export const nextPaint = () => nextFrame().then(nextTask);

declare global {
  interface Window {
    /** Milliseconds for which the page's main thread has had a processor. The benchmarks' browser offers it. */
    threadTime(): Promise<number>;
  }
}

async function threadTimeOf(work: () => unknown): Promise<number> {
  const start = await window.threadTime();
  await work();
  return (await window.threadTime()) - start;
}

/** What reading the clock takes itself. */
let clockTime: number | undefined;

/** Milliseconds of work for the page's main thread until `work` has ended. Waiting isn't in them, nor what else the machine does. */
export async function timeWork(work: () => unknown): Promise<number> {
  if (clockTime === undefined) {
    const times = [];
    for (let round = 0; round < 20; round++) times.push(await threadTimeOf(() => {}));
    clockTime = Math.min(...times);
  }
  return (await threadTimeOf(work)) - clockTime;
}

/** `timeWork` for a frame that begins with `work`, until it is painted. */
export const timeFrame = (work: () => unknown): Promise<number> =>
  timeWork(async () => {
    await nextFrame();
    work();
    await nextTask();
  });
