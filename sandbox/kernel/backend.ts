import { rmSync } from "node:fs";
import { join } from "node:path";
import { Router } from "./router.ts";
import type { ServiceFactory } from "./service.ts";
import { FolderStore } from "./store.ts";
import type { Tokens } from "./tokens.ts";

/** The running services and their store. A reset replaces all of it, so no service keeps old state. */
export interface Backend {
  store: FolderStore;
  router: Router;
  /** Stops the services' background work. */
  stop(): void;
}

/** Opens the store in a folder, creates the services, and seeds those that have no data yet. */
export async function openBackend(
  folder: string,
  tokens: Tokens,
  address: string,
  factories: ServiceFactory[],
): Promise<Backend> {
  const store = new FolderStore(folder);
  const services = factories.map((factory) => factory(store, tokens, address));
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

export function clearData(folder: string): void {
  rmSync(join(folder, "records.jsonl"), { force: true });
  rmSync(join(folder, "blobs"), { recursive: true, force: true, maxRetries: 5 });
}
