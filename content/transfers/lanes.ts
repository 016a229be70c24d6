/** A browser opens six connections to a host. Two stay free, so that the library can be used during a transfer. */
const lanes = 4;

let busy = 0;
const waiting: (() => void)[] = [];

/** Does a part of a transfer once there is a lane for it. */
export async function inLane<T>(work: () => Promise<T>): Promise<T> {
  if (busy < lanes) busy++;
  else await new Promise<void>((go) => waiting.push(go));
  try {
    return await work();
  } finally {
    const next = waiting.shift();
    if (next) next();
    else busy--;
  }
}
