import { closeSync, fsyncSync, openSync, renameSync, rmSync, writeFileSync } from "node:fs";

/**
 * Replaces a file, or leaves it as it was: a full disk or a power failure never leaves a part. No other user of the machine
 * may read it.
 */
export function replaceFile(path: string, write: (file: number) => void): void {
  const fresh = `${path}.new`;
  const file = openSync(fresh, "w", 0o600);
  try {
    write(file);
    fsyncSync(file);
  } catch (error) {
    closeSync(file);
    rmSync(fresh);
    throw error;
  }
  closeSync(file);
  renameSync(fresh, path);
}

/** The same for a small file. */
export const writeWhole = (path: string, content: string | Buffer): void =>
  replaceFile(path, (file) => writeFileSync(file, content));
