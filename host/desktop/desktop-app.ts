import type { CallbackServer, HostEnvironment, Log } from "#host/server";
import { appTitle, windowTitle } from "./app-title.ts";
import { createFindBar } from "./find-bar.ts";
import { withoutQuery } from "./link-query.ts";
import { createMainWindow, errorText } from "./main-window.ts";
import { applicationMenu, editMenu } from "./menus.ts";
import type { DesktopEvents, DesktopRuntime } from "./runtime.ts";
import { registerShortcuts } from "./shortcuts.ts";
import { announceUpdate } from "./updates.ts";
import { isForSystemBrowser, ruleFor, windowRules } from "./window-policy.ts";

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

/** Runs the app's windows. False if another instance is already running. */
export async function runDesktopApp(options: DesktopAppOptions): Promise<boolean> {
  const { runtime, environment, version, commandLine, log } = options;
  const { frame } = runtime;
  const title = windowTitle(version);

  /** What depends on the port, which is certain only when the local server has started. */
  const siteAt = (port: number) => {
    // As browsers write it: they drop the port 80.
    const { origin } = new URL(`http://localhost:${port}`);
    return {
      origin,
      rules: windowRules(origin, environment.signHostPattern, title),
      callbacks: options.createCallbackServer(origin),
    };
  };
  let site = siteAt(environment.port);
  let hasStarted = false;
  const isOwnPage = (url: string): boolean => url.startsWith(`${site.origin}/`);
  const appAddress = (query = ""): string => `${site.origin}?version=${version}${query && `&${query}`}`;

  const mainWindow = createMainWindow(runtime, appAddress, title, log);
  const findBar = frame && createFindBar(runtime, frame, () => `${site.origin}?action=search`, log);
  const focusChanged = registerShortcuts(
    runtime,
    () => mainWindow.current,
    (window) => {
      log.info("Refresh back to localhost");
      void window.load(appAddress(), title);
      window.maximize();
    },
    log,
  );

  async function openMainWindow(): Promise<void> {
    await mainWindow.createWindow();
    // It got the focus before it was known as the main window.
    focusChanged();
  }

  const events: DesktopEvents = {
    get windowRules() {
      return site.rules;
    },
    isOwnPage,
    handleNewWindowHandler(url) {
      log.info(`New url received: ${withoutQuery(url)}`);
      const rule = ruleFor(site.rules, url);
      if (!rule) return undefined;
      log.info(rule.log);
      if (!rule.windowOptions && isForSystemBrowser(url)) runtime.openInSystemBrowser(url);
      return rule.windowOptions;
    },
    windowOpened(window) {
      log.info(`${appTitle} - window created`);
      if (environment.openConsole) window.openDeveloperTools();
    },
    focusChanged,
    windowClosed(window) {
      log.info(`Close triggered, destroying the window ${window.id}`);
      mainWindow.windowClosed(window);
      findBar?.windowClosed(window);
      void site.callbacks.stopTempServer();
    },
    allWindowsClosed() {
      if (runtime.platform !== "darwin") runtime.quit();
    },
    activated() {
      // Until then, the first window is still to come.
      if (hasStarted) void openMainWindow();
    },
    secondInstance(line) {
      log.info(`Received second-instance event! Command Line: ${line.map(withoutQuery).join(" ")}`);
      if (!mainWindow.current) return;
      mainWindow.current.focus();
      mainWindow.followLink(line.at(-1) ?? "");
    },
    linkOpened(url) {
      log.info(`Received new URL event! Url: ${withoutQuery(url)}`);
      mainWindow.followLink(url);
    },
    async appMessage(window, sender, message) {
      // Ignores foreign pages, such as a sign-in, to which a window may have navigated.
      if (!isOwnPage(sender)) return;
      log.info(`Received appMessage command with argument ${message}`);
      if (message === "consoleOpen") window.openDeveloperTools();
      if (message === "tempStart") await site.callbacks.startTempServer();
      if (message === "tempStop") await site.callbacks.stopTempServer();
    },
    searchInPage(window, sender, request) {
      if (!isOwnPage(sender)) return;
      log.info(`Received searchInPage command with argument ${JSON.stringify(request)}`);
      findBar?.request(window, request);
    },
    found: (window, result) => findBar?.showResult(window, result),
    contextMenuRequested(window, flags) {
      const entries = editMenu(flags);
      if (window === mainWindow.current && entries.length > 0) frame?.showContextMenu(window, entries);
    },
    updateChanged: (event) => announceUpdate(event, runtime, environment, log),
  };

  const loggedArguments = commandLine.map(withoutQuery);
  log.info(
    `App starting, process defaultApp: ${options.isDefaultApp}, here are the arguments: ${loggedArguments.join(" ")}`,
  );
  if (commandLine.length > 1) log.info(`Started with second argument: ${loggedArguments[1]}`);
  mainWindow.followLink(commandLine[1] ?? "");
  frame?.setMenu(applicationMenu(() => void findBar?.toggle()));
  if (!(await runtime.start(commandLine, events))) {
    log.info("WIN: did not get the lock, will quit the app!");
    return false;
  }
  try {
    site = siteAt(await options.startServer());
  } catch (error) {
    log.error(`The local server can't start: ${errorText(error)}`);
    await mainWindow.printError(options.errorPage, error, options.logFolder);
    return true;
  }
  hasStarted = true;
  await openMainWindow();
  return true;
}
