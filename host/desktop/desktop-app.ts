import type { CallbackServer, HostEnvironment, Log } from "#host/server";
import { appTitle, windowTitle } from "./app-title.ts";
import { linkQuery } from "./deep-link.ts";
import { createFindBar } from "./find-bar.ts";
import { applicationMenu, editMenu } from "./menus.ts";
import type { AppWindow, DesktopEvents, DesktopRuntime } from "./runtime.ts";
import { describeUpdate, type UpdateDescription } from "./updates.ts";
import type { WindowOptions } from "./window-policy.ts";
import { isForSystemBrowser, ruleFor, type WindowRule, windowRules } from "./window-policy.ts";

export const reloadKeys = "Alt+CommandOrControl+I";
const copyKeys = "CommandOrControl+C";

export interface DesktopAppOptions {
  runtime: DesktopRuntime;
  environment: HostEnvironment;
  version: string;
  /** The program and what it was started with. */
  commandLine: string[];
  /** Started from the project's folder, not as an installed app. */
  isDefaultApp: boolean;
  log: Log;
  logFolder: string;
  /** Address of the page that tells why the app couldn't start. */
  errorPage: string;
  /** Starts the local server and gives its port. */
  startServer(): Promise<number>;
  createCallbackServer(appOrigin: string): CallbackServer;
}

const mainWindowOptions: WindowOptions = {
  width: 1600,
  height: 1000,
  autoHideMenuBar: true,
  hasBridge: true,
};

/** Runs the app's windows. False if another instance is already running. */
export async function runDesktopApp(options: DesktopAppOptions): Promise<boolean> {
  const { runtime, environment, version, commandLine, log } = options;
  const { frame } = runtime;
  const title = windowTitle(version);

  let origin = `http://localhost:${environment.port}`;
  let rules: WindowRule[] = [];
  let callbacks: CallbackServer | undefined;
  let mainWindow: AppWindow | undefined;
  /** Query of a link that came before there was a window for it. */
  let pendingQuery = "";
  let hasShortcuts = false;

  const appAddress = (query = ""): string => `${origin}?version=${version}${query && `&${query}`}`;
  const findBar = frame && createFindBar(runtime, frame, () => `${origin}?action=search`, log);

  function setPort(port: number): void {
    origin = `http://localhost:${port}`;
    rules = windowRules(port, environment.signHostPattern, title);
    callbacks = options.createCallbackServer(origin);
  }

  function takePendingQuery(): string {
    const query = pendingQuery;
    pendingQuery = "";
    return query;
  }

  async function openMainWindow(): Promise<void> {
    const address = appAddress(takePendingQuery());
    log.info(`Ready to navigte to: ${withoutQuery(address)}`);
    mainWindow = await runtime.openWindow(address, { ...mainWindowOptions, title });
    mainWindow.maximize();
    // A link may have come while the window opened.
    if (pendingQuery) await mainWindow.load(appAddress(takePendingQuery()), title);
  }

  async function openErrorWindow(error: unknown): Promise<void> {
    mainWindow = await runtime.openWindow(options.errorPage, {
      ...mainWindowOptions,
      title: `${title} (ERROR)`,
    });
    mainWindow.send("appError", errorText(error));
    mainWindow.send("appLogs", `Log directory: ${options.logFolder}, file name: main.log`);
    mainWindow.maximize();
  }

  function followLink(link: string): void {
    const query = linkQuery(link);
    if (query === undefined) return;
    if (mainWindow) void mainWindow.load(appAddress(query), title);
    else pendingQuery = query;
  }

  /** Global shortcuts are exclusive, so the app registers them only while it has the focus. */
  function registerShortcuts(): void {
    const shortcuts: [string, (window: AppWindow) => void][] = [
      [
        reloadKeys,
        (window) => {
          log.info("Refresh back to localhost");
          void window.load(appAddress(), title);
          window.maximize();
        },
      ],
    ];
    if (frame) shortcuts.push([copyKeys, (window) => frame.copySelection(window)]);
    for (const [keys, run] of shortcuts) {
      const registered = runtime.registerShortcut(keys, () => {
        const window = runtime.focusedWindow();
        if (window) run(window);
      });
      if (!registered) log.warn(`Registration failed - shortcut may be reserved by the OS. (${keys})`);
    }
  }

  function showNotice({ title, body, action }: NonNullable<UpdateDescription["notice"]>): void {
    frame?.showNotice({
      title,
      body,
      buttons: action ? [action.label, "Close"] : ["Close"],
      onBodyClick: () => log.info("Clicked notification body"),
      onButton(index) {
        log.info(`Clicked notification action ${index}`);
        if (index !== 0 || !action) return;
        if (action.effect === "install") return frame.installUpdate();
        const installer = `${environment.updateUrl}kzrlumetry-installer.dmg`;
        log.info(`Will fetch the file from: ${installer}`);
        runtime.openInSystemBrowser(installer);
      },
    });
  }

  const isOwnPage = (url: string): boolean => url.startsWith(`${origin}/`);

  const events: DesktopEvents = {
    get windowRules() {
      return rules;
    },
    isOwnPage,
    windowRequested(url) {
      log.info(`New url received: ${withoutQuery(url)}`);
      const rule = ruleFor(rules, url);
      if (!rule) return undefined;
      log.info(rule.log);
      if (!rule.windowOptions && isForSystemBrowser(url)) runtime.openInSystemBrowser(url);
      return rule.windowOptions;
    },
    windowOpened(window) {
      log.info(`${appTitle} - window created`);
      if (environment.openConsole) window.openDeveloperTools();
    },
    focusChanged() {
      const hasFocus = runtime.focusedWindow() !== undefined;
      if (hasFocus === hasShortcuts) return;
      hasShortcuts = hasFocus;
      if (hasFocus) registerShortcuts();
      else runtime.unregisterShortcuts();
    },
    windowClosed(window) {
      log.info(`Close triggered, destroying the window ${window.id}`);
      if (window === mainWindow) mainWindow = undefined;
      findBar?.windowClosed(window);
      void callbacks?.stop();
    },
    allWindowsClosed() {
      if (runtime.platform !== "darwin") runtime.quit();
    },
    activated() {
      void openMainWindow();
    },
    secondInstance(line) {
      log.info(`Received second-instance event! Command Line: ${line.map(withoutQuery).join(" ")}`);
      mainWindow?.focus();
      followLink(line.at(-1) ?? "");
    },
    linkOpened(url) {
      log.info(`Received new URL event! Url: ${withoutQuery(url)}`);
      followLink(url);
    },
    async appMessage(window, sender, message) {
      // Ignores foreign pages, such as a sign-in, to which a window may have navigated.
      if (!isOwnPage(sender)) return;
      log.info(`Received appMessage command with argument ${message}`);
      if (message === "consoleOpen") window.openDeveloperTools();
      if (message === "tempStart") await callbacks?.start();
      if (message === "tempStop") await callbacks?.stop();
    },
    searchInPage(window, sender, request) {
      if (!isOwnPage(sender)) return;
      log.info(`Received searchInPage command with argument ${JSON.stringify(request)}`);
      findBar?.request(window, request);
    },
    found: (window, result) => findBar?.showResult(window, result),
    contextMenuRequested(window, flags) {
      const entries = editMenu(flags);
      if (window === mainWindow && entries.length > 0) frame?.showContextMenu(window, entries);
    },
    updateChanged(event) {
      const developerSite = environment.pageSettings.REACT_APP_DEV_URL ?? "";
      const site = URL.canParse(developerSite) ? new URL(developerSite).host : "the download site";
      const news = describeUpdate(event, runtime.platform, site);
      log.info(news.log);
      if (news.notice) showNotice(news.notice);
    },
  };

  const loggedArguments = commandLine.map(withoutQuery);
  log.info(
    `App starting, process defaultApp: ${options.isDefaultApp}, here are the arguments: ${loggedArguments.join(" ")}`,
  );
  if (commandLine.length > 1) log.info(`Started with second argument: ${loggedArguments[1]}`);
  followLink(commandLine[1] ?? "");
  frame?.setMenu(applicationMenu(() => void findBar?.toggle()));
  if (!(await runtime.start(commandLine, events))) {
    log.info("WIN: did not get the lock, will quit the app!");
    return false;
  }
  try {
    setPort(await options.startServer());
  } catch (error) {
    log.error(`The local server can't start: ${errorText(error)}`);
    setPort(environment.port);
    await openErrorWindow(error);
    return true;
  }
  await openMainWindow();
  return true;
}

/** Queries may hold codes and tokens, which have no place in a log. */
const withoutQuery = (url: string): string => url.replace(/\?.*/s, "?…");

function errorText(error: unknown): string {
  if (!error) return "Please check the logs";
  if (error instanceof Error || typeof error !== "object") return String(error);
  return JSON.stringify(error, null, 2);
}
