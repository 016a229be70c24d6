import type { Log } from "#host/server";
import { linkQuery, withoutQuery } from "./link-query.ts";
import type { AppWindow, DesktopRuntime } from "./runtime.ts";
import type { WindowOptions } from "./window-policy.ts";

const windowOptions: WindowOptions = {
  width: 1600,
  height: 1000,
  autoHideMenuBar: true,
  hasBridge: true,
};

export interface MainWindow {
  /** The window, while there is one. */
  readonly current: AppWindow | undefined;
  /** Opens the app in a new window. */
  createWindow(): Promise<void>;
  /** Opens a page that tells why the app can't start. */
  printError(errorPage: string, error: unknown, logFolder: string): Promise<void>;
  /** Loads the app with the link's query. Without a window yet, the next one opens with it. */
  followLink(link: string): void;
  /** Must be called for every window that closes. */
  windowClosed(window: AppWindow): void;
}

/** The window that shows the app, at the address that `appAddress` gives for a query. */
export function createMainWindow(
  runtime: DesktopRuntime,
  appAddress: (query: string) => string,
  title: string,
  log: Log,
): MainWindow {
  let current: AppWindow | undefined;
  let pendingQuery = "";

  function takePendingQuery(): string {
    const query = pendingQuery;
    pendingQuery = "";
    return query;
  }

  return {
    get current() {
      return current;
    },

    async createWindow() {
      const address = appAddress(takePendingQuery());
      log.info(`Ready to navigte to: ${withoutQuery(address)}`);
      current = await runtime.openWindow(address, { ...windowOptions, title });
      current?.maximize();
      // A link may have come while the window opened.
      if (pendingQuery) await current?.load(appAddress(takePendingQuery()), title);
    },

    async printError(errorPage, error, logFolder) {
      current = await runtime.openWindow(errorPage, { ...windowOptions, title: `${title} (ERROR)` });
      current?.send("appError", errorText(error));
      current?.send("appLogs", `Log directory: ${logFolder}, file name: main.log`);
      current?.maximize();
    },

    followLink(link) {
      const query = linkQuery(link);
      if (query === undefined) return;
      if (current) void current.load(appAddress(query), title);
      else pendingQuery = query;
    },

    windowClosed(window) {
      if (window === current) current = undefined;
    },
  };
}

export function errorText(error: unknown): string {
  if (!error) return "Please check the logs";
  if (error instanceof Error || typeof error !== "object") return String(error);
  return JSON.stringify(error, null, 2);
}
