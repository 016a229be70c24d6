/*
 * Keeps the drawer's settings and height in one JSON object in local storage. While the app runs,
 * the settings live in the app context: changeSettings writes to both places, and restoreSettings
 * copies the stored ones back into the context.
 */
import { withStorage } from "#base/storage";
import { type AppContext, appContext, updateAppContext } from "#shell/context";
import { addRecords } from "#shell/net";

const storageKey = "lib-drawer";

const settingNames = ["limitNr", "pause", "saveOutput", "onlyActionAPI", "jsonSimple", "showBorder"] as const;

export type DrawerSettings = Pick<AppContext, (typeof settingNames)[number]>;

/** What the drawer keeps from one start to the next: its settings and its height. */
function read(): Record<string, unknown> {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(storageKey) ?? "{}");
    // Valid JSON can still be null or a number, which counts as nothing stored, just like text
    // that can't be parsed.
    return typeof stored === "object" && stored !== null ? { ...stored } : {};
  } catch {
    return {};
  }
}

export function remember(changes: Partial<DrawerSettings> | { height: number | null }): void {
  // Merges into what is stored, so saving the height keeps the settings and the other way round.
  withStorage((storage) => storage.setItem(storageKey, JSON.stringify({ ...read(), ...changes })));
}

export function rememberedHeight(): number | null {
  const { height } = read();
  return typeof height === "number" ? height : null;
}

export function changeSettings(changes: Partial<DrawerSettings>): void {
  updateAppContext(changes);
  // A lower limit applies at once, not only with the next call.
  addRecords();
  remember(changes);
}

export function restoreSettings(): void {
  const stored = read();
  const defaults = appContext();
  // A stored value has to be of the same type as the context's present one. A text where the
  // context has a number is skipped, and so is a setting that was never stored.
  const known = settingNames.filter((name) => typeof stored[name] === typeof defaults[name]);
  updateAppContext(Object.fromEntries(known.map((name) => [name, stored[name]])));
}
