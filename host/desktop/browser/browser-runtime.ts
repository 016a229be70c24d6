import type { BrowserContext, Frame, Page } from "playwright-core";
import type { Log } from "#host/server";
import type { AppMessage, FindRequest } from "#shell/desktop";
import { appTitle } from "../app-title.ts";
import type { AppWindow, DesktopEvents, DesktopRuntime } from "../runtime.ts";
import { reloadKeys } from "../shortcuts.ts";
import { ruleFor } from "../window-policy.ts";
import { takeInstanceLock } from "./instance-lock.ts";
import { dispatchInPage, type PageMessage, type PageSetup, setPageTitle, setUpPage } from "./page-setup.ts";
import { stopRecordingResponses } from "./response-recording.ts";
import { openInSystemBrowser } from "./system-browser.ts";

export interface BrowserRuntimeOptions {
  browserPath: string;
  /** Holds the browser's profile, so that a sign-in outlives the app. */
  folder: string;
  log: Log;
  onQuit(): void;
}

/**
 * Shows the app in windows of an installed browser. The browser brings its own menus, find bar, downloads and
 * dialogs, so the app adds none.
 */
export function createBrowserRuntime({
  browserPath,
  folder,
  log,
  onQuit,
}: BrowserRuntimeOptions): DesktopRuntime {
  const windows = new Map<Page, AppWindow>();
  const shortcuts = new Map<string, () => void>();
  let events: DesktopEvents;
  let context: BrowserContext | undefined;
  let focused: AppWindow | undefined;
  let opened = 0;

  async function launch(): Promise<BrowserContext> {
    // Takes half a second to load, which a start without a window saves.
    const { chromium } = await import("playwright-core");
    const launched = await chromium.launchPersistentContext(`${folder}/profile`, {
      executablePath: browserPath,
      headless: false,
      // The browser's sandbox doesn't run as root.
      chromiumSandbox: process.getuid?.() !== 0,
      viewport: null,
      colorScheme: null,
      reducedMotion: null,
      forcedColors: null,
      contrast: null,
      // The popup blocker keeps foreign pages from opening windows and system-browser tabs without a click.
      ignoreDefaultArgs: ["--enable-automation", "--disable-popup-blocking"],
      handleSIGINT: false,
      handleSIGTERM: false,
      handleSIGHUP: false,
      args: [
        // The app is loaded after the init script has been installed.
        `--app=data:text/html,<title>${appTitle}</title>`,
        "--hide-crash-restore-bubble",
      ],
    });
    // With a listener, dialogs stay open instead of being dismissed automatically.
    launched.on("dialog", () => {});
    launched.on("page", receivePage);
    launched.on("close", onQuit);
    await launched.exposeBinding("lumetryHost", ({ page, frame }, message: PageMessage) =>
      receiveMessage(page, frame, message),
    );
    return launched;
  }

  /** A page opened a window. Foreign pages don't pass through the window policy first. */
  function receivePage(page: Page): void {
    const url = page.url();
    const windowOptions = ruleFor(events.windowRules, url)?.windowOptions;
    if (windowOptions) {
      adopt(page, windowOptions.title);
    } else {
      events.handleNewWindowHandler(url);
      void page.close();
    }
  }

  function adopt(page: Page, title: string | undefined): AppWindow {
    let currentTitle = title;
    /** Foreign pages, such as a sign-in, keep their own title. */
    async function showTitle(): Promise<void> {
      const isOurs = events.isOwnPage(page.url()) || page.url().startsWith("data:");
      if (!currentTitle || !isOurs) return;
      await page.evaluate(setPageTitle, currentTitle);
    }
    const appWindow: AppWindow = {
      id: ++opened,
      async load(url, newTitle) {
        currentTitle = newTitle;
        await attempt(page.goto(url, { waitUntil: "domcontentloaded", timeout: 0 }));
      },
      maximize: () => void attempt(setBounds(page, { windowState: "maximized" })),
      focus: () => void attempt(bringToFront(page)),
      close: () => void attempt(page.close()),
      openDeveloperTools: () => void attempt(openDeveloperTools(page)),
      send: (channel, value) => void attempt(page.evaluate(dispatchInPage, [channel, value] as const)),
    };
    windows.set(page, appWindow);
    void attempt(stopRecordingResponses(page));
    page.on("domcontentloaded", () => void attempt(showTitle()));
    page.on("close", () => {
      windows.delete(page);
      events.windowClosed(appWindow);
      // There is no dock icon that could reopen a window.
      if (windows.size === 0) runtime.quit();
    });
    focused = appWindow;
    events.windowOpened(appWindow);
    events.focusChanged();
    return appWindow;
  }

  async function receiveMessage(page: Page, frame: Frame, message: PageMessage): Promise<void> {
    const window = windows.get(page);
    if (!window) return;
    const sender = frame.url();
    if (message.kind === "reload") {
      focused = window;
      shortcuts.get(reloadKeys)?.();
    } else if (message.kind === "windowRequested") {
      if (events.isOwnPage(sender)) events.handleNewWindowHandler(message.url);
    } else if (message.channel === "appMessage") {
      await events.appMessage(window, sender, message.data as AppMessage);
    } else if (message.channel === "searchInPage") {
      events.searchInPage(window, sender, message.data as FindRequest);
    }
  }

  /** Logs the failure of an operation on a window, which may close at any moment. */
  async function attempt(work: Promise<unknown>): Promise<void> {
    try {
      await work;
    } catch (error) {
      log.info(`A window operation failed: ${(error as Error).message}`);
    }
  }

  const runtime: DesktopRuntime = {
    platform: process.platform,
    async start(commandLine, handlers) {
      events = handlers;
      const lock = await takeInstanceLock(folder, commandLine, (line) => events.secondInstance(line));
      return lock !== undefined;
    },
    async openWindow(url, windowOptions) {
      context ??= await launch();
      const setup: PageSetup = {
        origin: new URL(url).origin,
        rules: events.windowRules.map(({ matches, windowOptions }) => ({
          pattern: matches.source,
          windowOptions,
        })),
      };
      await context.addInitScript(setUpPage, setup);
      const page = context.pages()[0] ?? (await context.newPage());
      const session = await context.newCDPSession(page);
      await session.send("Browser.setDownloadBehavior", { behavior: "default" });
      await setBounds(page, { width: windowOptions.width, height: windowOptions.height });
      const window = adopt(page, windowOptions.title);
      await window.load(url, windowOptions.title ?? appTitle);
      await session.send("Page.resetNavigationHistory");
      await session.detach();
      return window;
    },
    focusedWindow: () => focused,
    registerShortcut(keys, run) {
      shortcuts.set(keys, run);
      return true;
    },
    unregisterShortcuts: () => shortcuts.clear(),
    openInSystemBrowser: (url) =>
      openInSystemBrowser(url, (reason) => log.warn(`The system's browser can't be opened: ${reason}`)),
    quit() {
      if (context) void context.close();
      else onQuit();
    },
  };
  return runtime;
}

async function setBounds(
  page: Page,
  bounds: { width?: number; height?: number; windowState?: "maximized" | "normal" },
): Promise<void> {
  const session = await page.context().newCDPSession(page);
  const { windowId } = await session.send("Browser.getWindowForTarget");
  await session.send("Browser.setWindowBounds", { windowId, bounds });
  await session.detach();
}

async function bringToFront(page: Page): Promise<void> {
  const session = await page.context().newCDPSession(page);
  const { bounds } = await session.send("Browser.getWindowForTarget");
  if (bounds.windowState === "minimized") await setBounds(page, { windowState: "normal" });
  await page.bringToFront();
  await session.detach();
}

async function openDeveloperTools(page: Page): Promise<void> {
  const session = await page.context().newCDPSession(page);
  const { targetInfo } = await session.send("Target.getTargetInfo");
  const browser = await page.context().browser()?.newBrowserCDPSession();
  await browser?.send("Target.openDevTools", { targetId: targetInfo.targetId });
}
