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
  type WebContents,
} from "electron";
import type { CompanyNetwork, Log } from "#host/server";
import { appTitle } from "../app-title.ts";
import type { AppWindow, DesktopEvents, DesktopRuntime, WindowFrame } from "../runtime.ts";
import type { WindowOptions } from "../window-policy.ts";
import { createProxyLogin } from "./proxy-login.ts";
import { checkForUpdates, installUpdate } from "./updater.ts";

export interface ElectronRuntimeOptions {
  /** The script that gives pages their bridge to the host. */
  preload: string;
  /** Where new versions are published; nothing when there is no such place. */
  updateUrl: string;
  network: CompanyNetwork;
  log: Log;
}

/** Adapts the runtime of the installed app. The app's own rules are in `desktop-app.ts`. */
export function createElectronRuntime(options: ElectronRuntimeOptions): DesktopRuntime {
  const { preload, updateUrl, network, log } = options;
  const appWindows = new Map<BrowserWindow, AppWindow>();
  const proxyLogin = createProxyLogin(network);

  const appWindowOf = (window: BrowserWindow | null): AppWindow | undefined =>
    window ? appWindows.get(window) : undefined;

  const optionsOf = ({ hasBridge, ...windowOptions }: WindowOptions): BrowserWindowConstructorOptions => ({
    ...windowOptions,
    webPreferences: {
      preload: hasBridge ? preload : undefined,
      sandbox: true,
      contextIsolation: true,
      nodeIntegration: false,
    },
  });

  /** Pages set their own title while they load, so ours is set afterwards. */
  async function load(window: BrowserWindow, url: string, title: string | undefined): Promise<void> {
    if (window.isDestroyed()) return;
    await window.loadURL(url).catch((error: Error) => log.warn(error.message));
    if (title && !window.isDestroyed()) window.setTitle(title);
  }

  /** Every new window passes here, whether the app or a page opened it. */
  function adopt(window: BrowserWindow, events: DesktopEvents): void {
    const { webContents } = window;
    // Closed windows throw.
    const whileOpen = (act: () => void) => () => {
      if (!window.isDestroyed()) act();
    };
    const appWindow: AppWindow = {
      id: window.id,
      load: (url, title) => load(window, url, title),
      maximize: whileOpen(() => window.maximize()),
      focus: whileOpen(() => {
        if (window.isMinimized()) window.restore();
        window.focus();
      }),
      close: whileOpen(() => window.close()),
      openDeveloperTools: whileOpen(() => webContents.openDevTools()),
      send: (channel, value) => whileOpen(() => webContents.send(channel, value))(),
    };
    appWindows.set(window, appWindow);

    const takeGesture = watchGestures(webContents);
    webContents.setWindowOpenHandler(({ url }) => {
      const hasGesture = takeGesture();
      if (!hasGesture && !events.isOwnPage(webContents.getURL())) return { action: "deny" };
      const windowOptions = events.handleNewWindowHandler(url);
      return windowOptions
        ? { action: "allow", overrideBrowserWindowOptions: optionsOf(windowOptions) }
        : { action: "deny" };
    });
    webContents.on("did-create-window", (child, { options }) => {
      const { title } = options;
      if (title) child.webContents.once("did-finish-load", () => child.setTitle(title));
    });
    webContents.on("will-prevent-unload", (event) => {
      if (confirmLeaving(window)) event.preventDefault();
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
    app.on("login", (event, _contents, { url }, asking, answer) => {
      event.preventDefault();
      const { user, password } = proxyLogin(asking, url);
      answer(user, password);
    });

    ipcMain.handle("appMessage", ({ sender, senderFrame }, message) => {
      const window = appWindowOf(BrowserWindow.fromWebContents(sender));
      if (window && senderFrame) return events.appMessage(window, senderFrame.url, message);
    });
    ipcMain.handle("searchInPage", ({ sender, senderFrame }, request) => {
      const window = appWindowOf(BrowserWindow.fromWebContents(sender));
      if (window && senderFrame) events.searchInPage(window, senderFrame.url, request);
    });
  }

  return {
    platform: process.platform,
    async start(_commandLine, events) {
      openLinksWithThisApp();
      if (!app.requestSingleInstanceLock()) return false;
      connect(events);
      await app.whenReady();
      app.setAppUserModelId(appTitle);
      if (updateUrl) checkForUpdates(updateUrl, proxyLogin, log, events.updateChanged);
      return true;
    },
    async openWindow(url, windowOptions, parent) {
      const window = new BrowserWindow({
        ...optionsOf(windowOptions),
        show: false,
        parent: (parent && windowOf(parent)) ?? undefined,
      });
      window.once("ready-to-show", () => window.show());
      await load(window, url, windowOptions.title);
      return appWindows.get(window);
    },
    focusedWindow: () => appWindowOf(BrowserWindow.getFocusedWindow()),
    registerShortcut: (keys, run) => globalShortcut.register(keys, run),
    unregisterShortcuts: () => globalShortcut.unregisterAll(),
    openInSystemBrowser: (url) =>
      void shell
        .openExternal(url)
        .catch(({ message }: Error) => log.warn(`The system's browser can't be opened: ${message}`)),
    quit: () => app.quit(),
    frame,
  };
}

const frame: WindowFrame = {
  setMenu: (menu) => Menu.setApplicationMenu(Menu.buildFromTemplate(menu)),
  showContextMenu: (window, entries) =>
    Menu.buildFromTemplate(entries).popup({ window: windowOf(window) ?? undefined }),
  find: (window, text, { forward, isNew }) =>
    windowOf(window)?.webContents.findInPage(text, { forward, findNext: isNew }) ?? 0,
  stopFinding: (window) => windowOf(window)?.webContents.stopFindInPage("clearSelection"),
  showNotice({ title, body, buttons, onBodyClick, onButton }) {
    const actions = buttons.map((text) => ({ type: "button" as const, text }));
    const notice = new Notification({ title, body, actions });
    notice.on("click", onBodyClick);
    notice.on("action", (_event, index) => onButton(index));
    // Something must refer to the notice: otherwise it soon vanishes, or its buttons do nothing.
    app.once("will-quit", () => notice.close());
    notice.show();
  },
  installUpdate,
};

/** Null once the window has closed. */
const windowOf = ({ id }: AppWindow): BrowserWindow | null => BrowserWindow.fromId(id);

/** Started from a checkout, the runtime needs the script's path before a link. */
function openLinksWithThisApp(): void {
  const [, script] = process.argv;
  if (!process.defaultApp) app.setAsDefaultProtocolClient("lumetry");
  else if (script) app.setAsDefaultProtocolClient("lumetry", process.execPath, [resolve(script)]);
}

/** Milliseconds for which a click or key press lets a page open a window, as in browsers. */
const gestureLifetime = 5_000;

/**
 * The runtime has no popup blocker: a foreign page may open one window for each click or key press. The function
 * that is returned tells whether there was one, and uses it up.
 */
function watchGestures(webContents: WebContents): () => boolean {
  let lastInput = 0;
  webContents.on("input-event", (_event, { type }) => {
    if (["mouseDown", "rawKeyDown", "keyDown", "gestureTap"].includes(type)) lastInput = Date.now();
  });
  return () => {
    const isRecent = Date.now() - lastInput < gestureLifetime;
    lastInput = 0;
    return isRecent;
  };
}

/** Asks about a page with unsaved data. */
function confirmLeaving(window: BrowserWindow): boolean {
  const answer = dialog.showMessageBoxSync(window, {
    type: "question",
    message: "Leave this page?",
    detail: "There are unsaved data, please save before you leave, otherwise your changes get lost!",
    buttons: ["Leave", "Stay"],
    defaultId: 1,
    cancelId: 1,
  });
  return answer === 0;
}
