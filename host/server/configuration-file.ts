import { readFile } from "node:fs/promises";
import { join } from "node:path";

const fileName = "app.config.json";

/** The text of app.config.json in the given folder, or nothing when it can't be read. */
export async function getCustAppConfig(folder: string): Promise<string> {
  try {
    // The decoder drops the byte-order mark that some editors write and that JSON readers refuse.
    return new TextDecoder().decode(await readFile(join(folder, fileName)));
  } catch {
    return "";
  }
}

/** A warning if the file isn't valid JSON. */
export async function configurationProblem(folder: string): Promise<string | undefined> {
  const text = await getCustAppConfig(folder);
  if (!text) return undefined;
  try {
    JSON.parse(text);
    return undefined;
  } catch (error) {
    return `${join(folder, fileName)} isn't valid JSON, so it is ignored: ${(error as Error).message}`;
  }
}
