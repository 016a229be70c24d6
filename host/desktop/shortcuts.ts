import type { Log } from "#host/server";
import type { AppWindow, DesktopRuntime } from "./runtime.ts";

export const reloadKeys = "Alt+CommandOrControl+I";
export const copyKeys = "CommandOrControl+C";

/**
 * Shortcuts that act on the main window. The system gives them to one app alone, so they are registered only while that
 * window has the focus: the function that is returned must be called whenever that changes.
 */
export function createShortcuts(
  runtime: DesktopRuntime,
  mainWindow: () => AppWindow | undefined,
  shortcuts: Record<string, (window: AppWindow) => void>,
  log: Log,
): () => void {
  let areRegistered = false;
  return () => {
    const focused = runtime.focusedWindow();
    const hasFocus = focused !== undefined && focused === mainWindow();
    if (hasFocus === areRegistered) return;
    areRegistered = hasFocus;
    if (!hasFocus) return runtime.unregisterShortcuts();
    for (const [keys, run] of Object.entries(shortcuts)) {
      const isFree = runtime.registerShortcut(keys, () => {
        const window = mainWindow();
        if (window) run(window);
      });
      if (!isFree) log.warn(`Registration failed - shortcut may be reserved by the OS. (${keys})`);
    }
  };
}
