/** A browser opens six connections to a host. Two stay free, so that the app can be used during a transfer. */
const maxConnections = 4;

let active = 0;
const waiting: (() => void)[] = [];

/**
 * Runs `work` with at most four transfers in flight. `release` lets the next one start before `work` has ended.
 * @param signal that `work` obeys too: once canceled, it no longer waits for its turn
 */
export async function withConnectionLimit<T>(
  work: (release: () => void) => Promise<T>,
  signal?: AbortSignal,
): Promise<T> {
  let isHeld = !signal?.aborted;
  if (isHeld && active < maxConnections) active++;
  else if (isHeld)
    await new Promise<void>((resolve) => {
      waiting.push(resolve);
      signal?.addEventListener("abort", () => {
        const place = waiting.indexOf(resolve);
        if (place < 0) return;
        waiting.splice(place, 1);
        isHeld = false;
        resolve();
      });
    });
  const release = () => {
    if (!isHeld) return;
    isHeld = false;
    const next = waiting.shift();
    if (next) next();
    else active--;
  };
  try {
    return await work(release);
  } finally {
    release();
  }
}
