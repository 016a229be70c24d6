import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";

const packageFolder = "node_modules/electron";

/**
 * The desktop runtime's binary, if it is installed and has a display. The package's own entry point isn't asked,
 * because it would start a download.
 */
export function findDesktopRuntime() {
  const { DISPLAY, WAYLAND_DISPLAY, ELECTRON_OVERRIDE_DIST_PATH } = process.env;
  if (process.platform === "linux" && !DISPLAY && !WAYLAND_DISPLAY) return undefined;
  const note = join(packageFolder, "path.txt");
  const name = existsSync(note) ? readFileSync(note, "utf8") : "electron";
  const binary = join(ELECTRON_OVERRIDE_DIST_PATH ?? join(packageFolder, "dist"), name);
  return existsSync(binary) ? binary : undefined;
}
