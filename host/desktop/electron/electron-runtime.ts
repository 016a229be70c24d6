import { resolve } from "node:path";
import {
  app,
  BrowserWindow,
  type BrowserWindowConstructorOptions,
  dialog,
  globalShortcut,
  ipcMain,
  Menu,
  Notification,
  shell,
} from "electron";
import updater from "electron-updater";
import type { Log } from "#host/server";
import { appTitle } from "../app-title.ts";
import type { AppWindow, DesktopEvents, DesktopRuntime } from "../runtime.ts";
import type { WindowOptions } from "../window-policy.ts";

const { autoUpdater } = updater;

/** Milliseconds for which a click or key press lets a page open a window, as in browsers. */
const gestureLifetime = 5_000;

export interface ElectronRuntimeOptions {
  /** The script that gives pages their bridge to the host. */
  preload: string;
  /** Where new versions are published; nothing when there is no such place. */
  updateUrl: string;
  log: Log;
}

/** Adapts the runtime of the installed app. The app's own rules are in `desktop-app.ts`. */
export function createElectronRuntime({ preload, updateUrl, log }: ElectronRuntimeOptions): DesktopRuntime {
  const appWindows = new Map<BrowserWindow, AppWindow>();

  const optionsOf = ({ hasBridge, ...windowOptions }: WindowOptions): BrowserWindowConstructorOptions => ({
    ...windowOptions,
    webPreferences: {
      preload: hasBridge ? preload : undefined,
      sandbox: true,
      contextIsolation: true,
      nodeIntegration: false,
    },
  });

  const windowOf = (appWindow: AppWindow): BrowserWindow => {
    const window = BrowserWindow.fromId(appWindow.id);
    if (!window) throw new Error(`Window ${appWindow.id} has closed.`);
    return window;
  };

  const appWindowOf = (window: BrowserWindow | null): AppWindow | undefined =>
    window ? appWindows.get(window) : undefined;

  /** Pages set their own title while they load, so ours is set afterwards. */
  async function load(window: BrowserWindow, url: string, title: string | undefined): Promise<void> {
    await window.loadURL(url).catch((error: Error) => log.warn(error.message));
    if (title && !window.isDestroyed()) window.setTitle(title);
  }

  function adopt(window: BrowserWindow, events: DesktopEvents): void {
    const { webContents } = window;
    const appWindow: AppWindow = {
      id: window.id,
      load: (url, title) => load(window, url, title),
      maximize: () => window.maximize(),
      focus() {
        if (window.isMinimized()) window.restore();
        window.focus();
      },
      close: () => window.close(),
      openDeveloperTools: () => webContents.openDevTools(),
      send: (channel, value) => webContents.send(channel, value),
    };
    appWindows.set(window, appWindow);

    // The runtime has no popup blocker: a foreign page may open one window for each click or key press.
    let lastInput = 0;
    webContents.on("input-event", (_event, { type }) => {
      if (["mouseDown", "rawKeyDown", "keyDown", "gestureTap"].includes(type)) lastInput = Date.now();
    });
    webContents.setWindowOpenHandler(({ url }) => {
      const hasGesture = Date.now() - lastInput < gestureLifetime;
      lastInput = 0;
      if (!hasGesture && !events.isOwnPage(webContents.getURL())) return { action: "deny" };
      const windowOptions = events.windowRequested(url);
      return windowOptions
        ? { action: "allow", overrideBrowserWindowOptions: optionsOf(windowOptions) }
        : { action: "deny" };
    });
    webContents.on("did-create-window", (child, { options }) => {
      const { title } = options;
      if (title) child.webContents.once("did-finish-load", () => child.setTitle(title));
    });
    webContents.on("will-prevent-unload", (event) => {
      const answer = dialog.showMessageBoxSync(window, {
        type: "question",
        message: "Leave this page?",
        detail: "There are unsaved data, please save before you leave, otherwise your changes get lost!",
        buttons: ["Leave", "Stay"],
        defaultId: 1,
        cancelId: 1,
      });
      if (answer === 0) event.preventDefault();
    });
    webContents.on("found-in-page", (_event, result) => events.found(appWindow, result));
    webContents.on("context-menu", (_event, { editFlags }) =>
      events.contextMenuRequested(appWindow, editFlags),
    );
    window.on("focus", events.focusChanged);
    window.on("blur", events.focusChanged);
    window.on("closed", () => {
      appWindows.delete(window);
      events.windowClosed(appWindow);
    });
    events.windowOpened(appWindow);
  }

  function connect(events: DesktopEvents): void {
    app.on("second-instance", (_event, commandLine) => events.secondInstance(commandLine));
    app.on("open-url", (event, url) => {
      event.preventDefault();
      events.linkOpened(url);
    });
    app.on("browser-window-created", (_event, window) => adopt(window, events));
    app.on("window-all-closed", events.allWindowsClosed);
    app.on("activate", (_event, hasVisibleWindows) => {
      if (!hasVisibleWindows && appWindows.size === 0) events.activated();
    });
    app.on("will-quit", () => globalShortcut.unregisterAll());

    ipcMain.handle("appMessage", ({ sender, senderFrame }, message) => {
      const window = appWindowOf(BrowserWindow.fromWebContents(sender));
      if (window && senderFrame) return events.appMessage(window, senderFrame.url, message);
    });
    ipcMain.handle("searchInPage", ({ sender, senderFrame }, request) => {
      const window = appWindowOf(BrowserWindow.fromWebContents(sender));
      if (window && senderFrame) events.searchInPage(window, senderFrame.url, request);
    });

    autoUpdater.autoDownload = process.platform !== "darwin";
    autoUpdater.on("checking-for-update", () => events.updateChanged({ kind: "checking" }));
    autoUpdater.on("update-not-available", () => events.updateChanged({ kind: "none" }));
    autoUpdater.on("error", ({ message }) => events.updateChanged({ kind: "failed", message }));
    autoUpdater.on("update-available", ({ version }) => events.updateChanged({ kind: "available", version }));
    autoUpdater.on("update-downloaded", ({ version }) =>
      events.updateChanged({ kind: "downloaded", version }),
    );
  }

  return {
    platform: process.platform,
    async start(_commandLine, events) {
      const [, script] = process.argv;
      if (!process.defaultApp) app.setAsDefaultProtocolClient("lumetry");
      else if (script) app.setAsDefaultProtocolClient("lumetry", process.execPath, [resolve(script)]);
      if (!app.requestSingleInstanceLock()) return false;
      connect(events);
      await app.whenReady();
      app.setAppUserModelId(appTitle);
      if (updateUrl) {
        autoUpdater.setFeedURL({ provider: "generic", url: updateUrl });
        // A failure arrives as an event, too.
        autoUpdater.checkForUpdates().catch(() => {});
      }
      return true;
    },
    async openWindow(url, windowOptions, parent) {
      const window = new BrowserWindow({
        ...optionsOf(windowOptions),
        show: false,
        parent: parent && windowOf(parent),
      });
      window.once("ready-to-show", () => window.show());
      await load(window, url, windowOptions.title);
      return appWindows.get(window) as AppWindow;
    },
    focusedWindow: () => appWindowOf(BrowserWindow.getFocusedWindow()),
    registerShortcut: (keys, run) => globalShortcut.register(keys, run),
    unregisterShortcuts: () => globalShortcut.unregisterAll(),
    openInSystemBrowser: (url) => void shell.openExternal(url),
    quit: () => app.quit(),
    frame: {
      setMenu: (menu) => Menu.setApplicationMenu(Menu.buildFromTemplate(menu)),
      showContextMenu: (window, entries) =>
        Menu.buildFromTemplate(entries).popup({ window: windowOf(window) }),
      copySelection: (window) => windowOf(window).webContents.copy(),
      find: (window, text, options) => windowOf(window).webContents.findInPage(text, options),
      stopFinding: (window) => windowOf(window).webContents.stopFindInPage("clearSelection"),
      showNotice({ title, body, buttons, onBodyClick, onButton }) {
        const notice = new Notification({
          title,
          body,
          actions: buttons.map((text) => ({ type: "button", text })),
        });
        notice.on("click", onBodyClick);
        notice.on("action", (_event, index) => onButton(index));
        notice.show();
      },
      installUpdate: () => autoUpdater.quitAndInstall(),
    },
  };
}
