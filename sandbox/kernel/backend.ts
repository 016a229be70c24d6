import { existsSync, mkdtempSync, readFileSync, renameSync, rmSync } from "node:fs";
import { join } from "node:path";
import { Router } from "./router.ts";
import type { ServiceFactory } from "./service.ts";
import { FolderStore } from "./store.ts";
import type { Tokens } from "./tokens.ts";
import { writeWhole } from "./whole-file.ts";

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

const parts = ["records.jsonl", "blobs"];

export function clearData(folder: string): void {
  for (const part of parts) rmSync(join(folder, part), { recursive: true, force: true, maxRetries: 5 });
}

/** Moves data that another version has written into a folder inside, and returns that folder. */
export function setAsideOtherVersion(folder: string, version: string): string | undefined {
  const note = join(folder, "version");
  const written = existsSync(note) ? readFileSync(note, "utf8") : undefined;
  const present = parts.filter((part) => existsSync(join(folder, part)));
  // An empty note was cut by a crash, and tells nothing.
  const isOther = written !== version && written !== "" && present.length > 0;
  const aside = isOther ? mkdtempSync(join(folder, "earlier-")) : undefined;
  if (aside) for (const part of present) renameSync(join(folder, part), join(aside, part));
  if (written !== version) writeWhole(note, version);
  return aside;
}
