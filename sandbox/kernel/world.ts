import { rmSync } from "node:fs";
import { join } from "node:path";
import { Router } from "./router.ts";
import type { Family } from "./service.ts";
import { FolderStore } from "./store.ts";
import type { Tokens } from "./tokens.ts";

/** The families on one store. A reset replaces it whole, so nothing old can linger in a family. */
export interface World {
  store: FolderStore;
  router: Router;
  /** Ends what the families do on their own. */
  stop(): void;
}

/** Opens what a folder holds, and gives sample data to each family that is new there. */
export async function openWorld(
  folder: string,
  tokens: Tokens,
  address: string,
  families: Family[],
): Promise<World> {
  const store = new FolderStore(folder);
  const services = families.map((family) => family(store, tokens, address));
  const seeded = store.collection<{ time: string }>("sandbox/seeded");
  for (const { name, seed } of services) {
    if (seeded.get(name)) continue;
    await seed?.();
    seeded.put(name, { time: new Date().toISOString() });
  }
  for (const service of services) service.start?.();
  return {
    store,
    router: new Router(services.flatMap(({ routes }) => routes)),
    stop() {
      for (const service of services) service.stop?.();
    },
  };
}

export function clearWorld(folder: string): void {
  rmSync(join(folder, "records.jsonl"), { force: true });
  rmSync(join(folder, "blobs"), { recursive: true, force: true, maxRetries: 5 });
}
