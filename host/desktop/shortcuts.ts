import type { Log } from "#host/server";
import type { AppWindow, DesktopRuntime } from "./runtime.ts";

export const reloadKeys = "Alt+CommandOrControl+I";

/**
 * The shortcut that acts on the main window. The system gives its keys to one app alone, so they are registered only while
 * that window has the focus: the function that is returned must be called whenever that changes. Copying is left to the
 * menu, since registered keys don't reach the page, where editors copy shapes and controls with Ctrl+C.
 */
export function registerShortcuts(
  runtime: DesktopRuntime,
  mainWindow: () => AppWindow | undefined,
  reload: (window: AppWindow) => void,
  log: Log,
): () => void {
  let isRegistered = false;
  return () => {
    const focused = runtime.focusedWindow();
    const hasFocus = focused !== undefined && focused === mainWindow();
    if (hasFocus === isRegistered) return;
    isRegistered = hasFocus;
    if (!hasFocus) return runtime.unregisterShortcuts();
    const isFree = runtime.registerShortcut(reloadKeys, () => {
      const window = mainWindow();
      if (window) reload(window);
    });
    if (!isFree) log.warn(`Registration failed - shortcut may be reserved by the OS. (${reloadKeys})`);
  };
}
