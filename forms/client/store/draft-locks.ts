/** Keeps the windows of a browser from changing one draft at the same time. */

/** Milliseconds for another window to finish a short write, or to close. */
const patience = 1000;

/** The locks that this window holds or waits for, by local reference. Its own operations share them. */
const locks = new Map<string, { granted: Promise<() => void>; users: number }>();

/** Resolves with the function that gives the lock up. Fails while another window holds it. */
export async function lockDraft(localRef: string): Promise<() => void> {
  const lock = locks.get(localRef) ?? { granted: requestLock(`kzr-forms ${localRef}`), users: 0 };
  locks.set(localRef, lock);
  lock.users++;
  const release = await lock.granted.catch((error) => {
    locks.delete(localRef);
    throw error;
  });
  return () => {
    if (--lock.users > 0) return;
    locks.delete(localRef);
    release();
  };
}

export async function withDraftLock<Result>(localRef: string, task: () => Promise<Result>): Promise<Result> {
  const unlock = await lockDraft(localRef);
  try {
    return await task();
  } finally {
    unlock();
  }
}

/** The browser releases the lock when the window closes or crashes. A page on plain HTTP has no locks. */
function requestLock(name: string): Promise<() => void> {
  const manager = globalThis.navigator?.locks;
  if (!manager) return Promise.resolve(() => {});
  return new Promise((resolve, reject) => {
    const hold = (lock: Lock | null) =>
      lock
        ? new Promise<void>((release) => resolve(release))
        : reject(new Error("The form is open in another window. Close it there first."));
    manager
      .request(name, { signal: AbortSignal.timeout(patience) }, hold)
      // On a busy machine the time can also run out for a lock that is free.
      .catch(() => manager.request(name, { ifAvailable: true }, hold))
      .catch(reject);
  });
}
