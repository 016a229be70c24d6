/** A browser opens six connections to a host. Two stay free, so that the app can be used during a transfer. */
const maxConnections = 4;

let active = 0;
const waiting: (() => void)[] = [];

/** Runs `work` with at most four transfers in flight. `release` lets the next one start before `work` has ended. */
export async function withConnectionLimit<T>(work: (release: () => void) => Promise<T>): Promise<T> {
  if (active < maxConnections) active++;
  else await new Promise<void>((resolve) => waiting.push(resolve));
  let isHeld = true;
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
