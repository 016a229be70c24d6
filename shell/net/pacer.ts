/** Milliseconds of work after which the pacer yields to the event loop. */
const turn = 12;

/** Await the returned function between the steps of long work, so that the page stays responsive. */
export function createPacer(): () => Promise<void> {
  let turnEnds = performance.now() + turn;
  return async () => {
    if (performance.now() < turnEnds) return;
    await new Promise((resolve) => setTimeout(resolve));
    turnEnds = performance.now() + turn;
  };
}
