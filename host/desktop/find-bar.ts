import type { Log } from "#host/server";
import type { FindRequest } from "#shell/desktop";
import type { AppWindow, DesktopRuntime, FindResult, WindowFrame } from "./runtime.ts";
import type { WindowOptions } from "./window-policy.ts";

const windowOptions: WindowOptions = {
  width: 400,
  height: 60,
  x: 5,
  y: 5,
  frame: false,
  resizable: false,
  fullscreenable: false,
  closable: true,
  alwaysOnTop: true,
  autoHideMenuBar: true,
  hasBridge: true,
};

export interface FindBar {
  toggle(): Promise<void>;
  request(sender: AppWindow, request: FindRequest): void;
  showResult(window: AppWindow, result: FindResult): void;
  /** Must be called for every window that closes. */
  windowClosed(window: AppWindow): void;
}

/** A small window that searches the text of another one. */
export function createFindBar(
  runtime: DesktopRuntime,
  frame: WindowFrame,
  pageAddress: () => string,
  log: Log,
): FindBar {
  let bar: AppWindow | undefined;
  let searched: AppWindow | undefined;

  function forget(): void {
    bar = undefined;
    searched = undefined;
  }

  function end(): void {
    if (searched) frame.stopFinding(searched);
    const open = bar;
    forget();
    open?.close();
  }

  return {
    windowClosed(window) {
      // The bar is a child of the searched window and closes with it.
      if (window === searched) forget();
      else if (window === bar) end();
    },

    async toggle() {
      if (searched) return end();
      searched = runtime.focusedWindow();
      if (!searched) return;
      const opened = await runtime.openWindow(pageAddress(), windowOptions, searched);
      // Either window may have gone while the bar was loading.
      if (!opened) forget();
      else if (searched) bar = opened;
      else opened.close();
    },

    request(sender, { action, searchString }) {
      if (!searched) return;
      if (action === "close") {
        end();
      } else if (searchString) {
        if (action === "search") frame.stopFinding(searched);
        // A new search would find the present match again.
        const options = { forward: action !== "prev", isNew: action === "search" };
        const id = frame.find(searched, searchString, options);
        log.info(`Started search with id ${id} and options: ${JSON.stringify(options)}`);
      } else {
        frame.stopFinding(searched);
        sender.send("curResult", 0);
        sender.send("totalResult", -1);
      }
    },

    showResult(window, result) {
      const { requestId, activeMatchOrdinal = 0, matches = 0, selectionArea } = result;
      log.info(
        `Search ${requestId}: match ${activeMatchOrdinal} of ${matches} at ${JSON.stringify(selectionArea)}`,
      );
      if (window !== searched) return;
      bar?.send("curResult", activeMatchOrdinal);
      bar?.send("totalResult", matches);
    },
  };
}
