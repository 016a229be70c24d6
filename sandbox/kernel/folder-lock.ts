import { existsSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { FOLDER_PATH } from "./controls.ts";

/** Two sandboxes on one folder would overwrite each other's records. */
export class FolderInUse extends Error {
  readonly address: string;

  constructor(folder: string, address: string) {
    super(`The sandbox at ${address} uses ${folder}`);
    this.address = address;
  }
}

/** Locks the data folder. Throws `FolderInUse` if the sandbox that locked it last still runs. */
export async function claimFolder(folder: string, address: string): Promise<void> {
  const note = join(folder, "address");
  const last = existsSync(note) ? readFileSync(note, "utf8") : address;
  if (last !== address && (await folderOf(last)) === folder) throw new FolderInUse(folder, last);
  writeFileSync(note, address);
}

async function folderOf(address: string): Promise<string | undefined> {
  try {
    const response = await fetch(address + FOLDER_PATH, { signal: AbortSignal.timeout(2000) });
    return await response.text();
  } catch {
    return undefined;
  }
}
