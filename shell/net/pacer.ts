/** Milliseconds of work after which the page gets its turn. */
const turn = 12;

/** For long work in small steps: awaited between them, it lets the page draw and react in time. */
export function createPacer(): () => Promise<void> {
  let turnEnds = performance.now() + turn;
  return async () => {
    if (performance.now() < turnEnds) return;
    await new Promise((resolve) => setTimeout(resolve));
    turnEnds = performance.now() + turn;
  };
}
