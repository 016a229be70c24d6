import { newHexId } from "#base/id";
import { sweepModelsByKeyPrefix } from "#perspectives/process/services";
import { appContext } from "#shell/context";
import { tenantKey } from "#shell/settings";
import { deleteModel } from "./requests.ts";

/*
 * A window that closes can't delete its temporary models. So each debug session notes the prefix of its model keys in
 * local storage, and holds a lock of that name. A note without a lock was left behind. Models without a note are never
 * swept: they may be those of a colleague who is debugging.
 */

const notePrefix = "lib-debugsession:";

/** Names the platform and the tenant to which requests go now. */
export const currentTenant = (): string => tenantKey(appContext());

export interface KeyLease {
  keyPrefix: string;
  /** @param isClean no model with the prefix is left */
  release(isClean: boolean): void;
}

/** Reserves a prefix for the keys of a session's temporary models. */
export function leaseKeyPrefix(): KeyLease {
  const keyPrefix = `tmp-debug-${newHexId().slice(0, 12)}-`;
  const name = notePrefix + keyPrefix;
  const tenant = currentTenant();
  let release: KeyLease["release"] = () => {};
  const released = new Promise<boolean>((resolve) => {
    release = resolve;
  });
  navigator.locks.request(name, async () => {
    localStorage.setItem(name, tenant);
    if (await released) localStorage.removeItem(name);
  });
  return { keyPrefix, release };
}

/** Deletes the temporary models that ended sessions have left in this tenant, and returns their number. */
export async function sweepLeftovers(): Promise<number> {
  const names = Object.keys(localStorage).filter((name) => name.startsWith(notePrefix));
  let count = 0;
  for (const name of names) {
    await navigator.locks.request(name, { ifAvailable: true }, async (lock) => {
      if (!lock || localStorage.getItem(name) !== currentTenant()) return;
      let isClean = true;
      const swept = await sweepModelsByKeyPrefix(name.slice(notePrefix.length), async (id) => {
        const deleted = await deleteModel(id);
        if (deleted.ok) count++;
        else isClean = false;
      });
      if (swept.ok && isClean) localStorage.removeItem(name);
    });
  }
  return count;
}
