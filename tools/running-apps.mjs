import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";

/** A file for each app that runs from this checkout, with its address. */
const folder = join(".cache", "apps");

/** Notes the app of this process until that ends. */
export function noteApp(address) {
  const note = join(folder, String(process.pid));
  mkdirSync(folder, { recursive: true });
  writeFileSync(note, address);
  process.once("exit", () => rmSync(note, { force: true }));
}

/** The address of an app that runs from this checkout, whatever its ports and data. */
export async function findRunningApp() {
  for (const name of existsSync(folder) ? readdirSync(folder) : []) {
    const note = join(folder, name);
    const address = existsSync(note) && readFileSync(note, "utf8");
    if (address && (await answers(address))) return address;
    // Its process was killed.
    rmSync(note, { force: true });
  }
  return undefined;
}

async function answers(address) {
  try {
    return (await fetch(`${address}/electron`, { signal: AbortSignal.timeout(2000) })).ok;
  } catch (error) {
    // A busy app still runs.
    return error.name === "TimeoutError";
  }
}
