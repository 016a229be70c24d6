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

/** Runs `work` at the start of the next frame, and returns the milliseconds until that frame is painted. */
export async function timeFrame(work: () => unknown): Promise<number> {
  await nextFrame();
  const start = performance.now();
  work();
  await nextTask();
  return performance.now() - start;
}
