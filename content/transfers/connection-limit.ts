/** A browser opens six connections to a host. Two stay free, so that the app can be used during a transfer. */
const maxConnections = 4;

let active = 0;
const waiting: (() => void)[] = [];

/** Runs `work` with at most four transfers in flight. */
export async function withConnectionLimit<T>(work: () => Promise<T>): Promise<T> {
  if (active < maxConnections) active++;
  else await new Promise<void>((resolve) => waiting.push(resolve));
  try {
    return await work();
  } finally {
    const next = waiting.shift();
    if (next) next();
    else active--;
  }
}
