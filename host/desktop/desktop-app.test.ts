import { describe, expect, test } from "vitest";
import { readEnvironment } from "#host/server";
import { type DesktopAppOptions, runDesktopApp } from "./desktop-app.ts";
import type { AppWindow, DesktopEvents, DesktopRuntime, MenuGroup, Notice } from "./runtime.ts";

const silent = { debug() {}, info() {}, warn() {}, error() {} };

/** A desktop that notes what the app does with it. */
class FakeRuntime implements DesktopRuntime {
  readonly calls: string[] = [];
  readonly windows: AppWindow[] = [];
  focused: AppWindow | undefined;
  events = {} as DesktopEvents;
  menu: MenuGroup[] = [];
  notice = {} as Notice;
  shortcuts = new Map<string, () => void>();
  isFirst = true;

  constructor(readonly platform: NodeJS.Platform = "linux") {}

  async start(_: string[], events: DesktopEvents) {
    this.events = events;
    return this.isFirst;
  }
  async openWindow(url: string, windowOptions: { title?: string }) {
    const id = this.windows.length + 1;
    const note = (what: string) => this.calls.push(`${id} ${what}`);
    const window: AppWindow = {
      id,
      load: async (address, title) => void note(`loads ${address} as ${title}`),
      maximize: () => note("maximize"),
      focus: () => note("focus"),
      close: () => {
        note("close");
        this.events.windowClosed(window);
      },
      openDeveloperTools: () => note("tools"),
      send: (channel, value) => note(`${channel} ${value}`),
    };
    note(`opens ${url} as ${windowOptions.title}`);
    this.windows.push(window);
    this.events.windowOpened(window);
    this.focused = window;
    this.events.focusChanged();
    return window;
  }
  focusedWindow = () => this.focused;
  registerShortcut(keys: string, run: () => void) {
    this.shortcuts.set(keys, run);
    return true;
  }
  unregisterShortcuts = () => this.shortcuts.clear();
  openInSystemBrowser = (url: string) => void this.calls.push(`browser ${url}`);
  quit = () => void this.calls.push("quit");

  frame = {
    setMenu: (menu: MenuGroup[]) => {
      this.menu = menu;
    },
    showContextMenu: (window: AppWindow, entries: object[]) =>
      void this.calls.push(`${window.id} menu ${entries.map((entry) => "label" in entry && entry.label)}`),
    find: (window: AppWindow, text: string, options: object) =>
      this.calls.push(`${window.id} find ${text} ${JSON.stringify(options)}`),
    stopFinding: (window: AppWindow) => void this.calls.push(`${window.id} stops finding`),
    showNotice: (notice: Notice) => {
      this.notice = notice;
    },
    installUpdate: () => void this.calls.push("install"),
  };

  /** What happened since the last look. */
  take = () => this.calls.splice(0);
}

async function run(runtime: FakeRuntime, options: Partial<DesktopAppOptions> = {}) {
  const callbacks: string[] = [];
  const isRunning = await runDesktopApp({
    runtime,
    environment: readEnvironment({ UPDATE_URL: "https://get.example/" }, "linux"),
    version: "1.2",
    commandLine: ["lumetry"],
    isDefaultApp: false,
    log: silent,
    logFolder: "/logs",
    errorPage: "file:///error.html",
    startServer: async () => 5000,
    createCallbackServer: (origin) => ({
      startTempServer: async () => void callbacks.push(`start for ${origin}`),
      stopTempServer: async () => void callbacks.push("stop"),
    }),
    ...options,
  });
  return { isRunning, callbacks };
}

const own = "http://localhost:5000/";

describe("links", () => {
  test("the first window follows the link that the app was started with, later ones don't", async () => {
    const runtime = new FakeRuntime("darwin");
    await run(runtime, { commandLine: ["lumetry", "lumetry://open?action=viewTask&id=42?x=1"] });
    runtime.windows[0]?.close();
    runtime.events.allWindowsClosed();
    runtime.events.activated();
    await Promise.resolve();
    expect(runtime.take()).toEqual([
      "1 opens http://localhost:5000?version=1.2&action=viewTask&id=42 as KZR Lumetry - v1.2",
      "1 maximize",
      "1 close",
      "2 opens http://localhost:5000?version=1.2 as KZR Lumetry - v1.2",
      "2 maximize",
    ]);
  });

  test("a second start brings the window to the front, and reloads it only for a link", async () => {
    const runtime = new FakeRuntime();
    await run(runtime);
    runtime.take();
    runtime.events.secondInstance(["lumetry"]);
    runtime.events.secondInstance(["lumetry", "lumetry://open?id=7"]);
    expect(runtime.take()).toEqual([
      "1 focus",
      "1 focus",
      "1 loads http://localhost:5000?version=1.2&id=7 as KZR Lumetry - v1.2",
    ]);
  });

  test("a second start without a window does nothing, and an activation during the start opens no second one", async () => {
    const runtime = new FakeRuntime("darwin");
    const startServer = async () => {
      runtime.events.activated();
      return 5000;
    };
    await run(runtime, { startServer });
    expect(runtime.windows).toHaveLength(1);
    runtime.windows[0]?.close();
    runtime.take();
    runtime.events.secondInstance(["lumetry", "lumetry://open?id=7"]);
    runtime.events.activated();
    expect(runtime.take()).toEqual([expect.stringMatching(/^2 opens \S+version=1\.2 as/)]);
  });

  test("a start beside a running app opens nothing", async () => {
    const runtime = new FakeRuntime();
    runtime.isFirst = false;
    expect((await run(runtime)).isRunning).toBe(false);
    expect(runtime.take()).toEqual([]);
  });
});

test("a taken port shows the reason in a window", async () => {
  const runtime = new FakeRuntime();
  await run(runtime, { startServer: () => Promise.reject(new Error("Port 5000 is in use.")) });
  expect(runtime.take()).toEqual([
    "1 opens file:///error.html as KZR Lumetry - v1.2 (ERROR)",
    "1 appError Error: Port 5000 is in use.",
    "1 appLogs Log directory: /logs, file name: main.log",
    "1 maximize",
  ]);
});

test.each([
  [
    "http://localhost:8080/?action=orgSelect",
    { title: "Organization browser", hasBridge: false, minHeight: 800 },
  ],
  ["http://localhost:8080/?id=1", { title: "KZR Lumetry - v1.2", hasBridge: true, width: 1600 }],
  ["blob:http://localhost:8080/0a1b", { hasBridge: false }],
  ["https://eu.api.example/tenants/t/oauth2/auth?x=1", { titleBarStyle: "hidden", hasBridge: false }],
  ["https://eu.sign.kzr.example/setup", { titleBarStyle: "hidden", hasBridge: false }],
  ["about:blank", { hasBridge: false }],
  ["https://elsewhere.example/?next=/oauth2/", undefined],
  ["http://localhost:8080@elsewhere.example/", undefined],
  ["http://localhost:80801/", undefined],
  ["https://elsewhere.example/sign.kzr.example", undefined],
  ["mailto:someone@elsewhere.example", undefined],
])("a page opens %s", async (url, windowOptions) => {
  const runtime = new FakeRuntime();
  await run(runtime, { startServer: async () => 8080 });
  runtime.take();
  const result = runtime.events.handleNewWindowHandler(url);
  if (windowOptions) expect(result).toMatchObject(windowOptions);
  else expect(result).toBeUndefined();
  expect(runtime.take()).toEqual(windowOptions ? [] : [`browser ${url}`]);
});

test("addresses that would start a program open nowhere", async () => {
  const runtime = new FakeRuntime();
  await run(runtime);
  runtime.take();
  for (const url of ["file:///bin/sh", "ms-settings:", "javascript:alert(1)", "smb://host/share"]) {
    expect(runtime.events.handleNewWindowHandler(url)).toBeUndefined();
  }
  expect(runtime.take()).toEqual([]);
});

describe("find bar", () => {
  async function open() {
    const runtime = new FakeRuntime();
    await run(runtime);
    const find = runtime.menu[1]?.submenu.at(-1);
    const toggle = async () => {
      if (find && "click" in find) find.click();
      await Promise.resolve();
    };
    await toggle();
    const [main, bar] = runtime.windows as [AppWindow, AppWindow];
    expect(runtime.take().at(-1)).toBe("2 opens http://localhost:5000?action=search as undefined");
    return { runtime, toggle, main, bar };
  }

  test("searches the window that had the focus and shows its counts", async () => {
    const { runtime, main, bar } = await open();
    const ask = (action: "search" | "next" | "prev" | "close", searchString: string) =>
      runtime.events.searchInPage(bar, own, { action, searchString });
    ask("search", "abc");
    runtime.events.found(main, { requestId: 1, activeMatchOrdinal: 1, matches: 3 });
    ask("next", "abc");
    ask("prev", "abc");
    ask("search", "");
    ask("close", "abc");
    runtime.events.found(main, { requestId: 2, matches: 3 });
    expect(runtime.take()).toEqual([
      "1 stops finding",
      '1 find abc {"forward":true,"isNew":true}',
      "2 curResult 1",
      "2 totalResult 3",
      '1 find abc {"forward":true,"isNew":false}',
      '1 find abc {"forward":false,"isNew":false}',
      "1 stops finding",
      "2 curResult 0",
      "2 totalResult -1",
      "1 stops finding",
      "2 close",
    ]);
  });

  test("closes when asked for again, and opens anew", async () => {
    const { runtime, toggle, main } = await open();
    await toggle();
    runtime.focused = main;
    await toggle();
    expect(runtime.take()).toEqual([
      "1 stops finding",
      "2 close",
      "3 opens http://localhost:5000?action=search as undefined",
    ]);
  });
});

test("the app's own pages run the callback server and open the developer tools; no others do", async () => {
  const runtime = new FakeRuntime();
  const { callbacks } = await run(runtime);
  const [main] = runtime.windows as [AppWindow];
  runtime.take();
  await runtime.events.appMessage(main, "https://elsewhere.example/", "tempStart");
  expect(callbacks).toEqual([]);
  await runtime.events.appMessage(main, own, "tempStart");
  await runtime.events.appMessage(main, own, "consoleOpen");
  main.close();
  expect(callbacks).toEqual(["start for http://localhost:5000", "stop"]);
  expect(runtime.take()).toEqual(["1 tools", "1 close"]);
});

test("on port 80, which browsers leave out, the app knows its own pages", async () => {
  const runtime = new FakeRuntime();
  await run(runtime, { startServer: async () => 80 });
  expect(runtime.events.isOwnPage("http://localhost/?version=1.2")).toBe(true);
  expect(runtime.events.handleNewWindowHandler("http://localhost/?action=orgSelect")).toBeDefined();
});

test("the shortcut belongs to the main window while it has the focus, and Ctrl+C to the page", async () => {
  const runtime = new FakeRuntime();
  await run(runtime);
  runtime.take();
  runtime.shortcuts.get("Alt+CommandOrControl+I")?.();
  expect(runtime.take()).toEqual([
    "1 loads http://localhost:5000?version=1.2 as KZR Lumetry - v1.2",
    "1 maximize",
  ]);
  for (const focused of [undefined, { ...runtime.windows[0] } as AppWindow]) {
    runtime.focused = runtime.windows[0];
    runtime.events.focusChanged();
    expect([...runtime.shortcuts.keys()]).toEqual(["Alt+CommandOrControl+I"]);
    runtime.focused = focused;
    runtime.events.focusChanged();
    expect(runtime.shortcuts.size).toBe(0);
  }
});

test("a right-click offers what the element allows", async () => {
  const runtime = new FakeRuntime();
  await run(runtime);
  const [main] = runtime.windows as [AppWindow];
  runtime.take();
  const none = { canCut: false, canCopy: false, canPaste: false, canSelectAll: false };
  runtime.events.contextMenuRequested(main, none);
  runtime.events.contextMenuRequested(main, { ...none, canCopy: true, canSelectAll: true });
  expect(runtime.take()).toEqual(["1 menu Copy,Select All"]);
});

test.each([
  ["linux", "available", "Downloading the update ", ["Close"], []],
  ["linux", "downloaded", "Restart the app to install. ", ["Restart now", "Close"], ["install"]],
  [
    "darwin",
    "available",
    "Go to the download site and update the application. ",
    ["Get the installer", "Close"],
    ["browser https://get.example/kzrlumetry-installer.dmg"],
  ],
] as const)("on %s, an update that is %s is announced", async (platform, kind, next, buttons, effect) => {
  const runtime = new FakeRuntime(platform);
  await run(runtime);
  runtime.take();
  runtime.events.updateChanged({ kind, version: "2.0" });
  expect(runtime.notice.body).toMatch(new RegExp(`^A new version \\(2\\.0\\) is .*${next}$`));
  expect(runtime.notice.buttons).toEqual(buttons);
  runtime.notice.onButton(0);
  runtime.notice.onButton(1);
  expect(runtime.take()).toEqual(effect);
});
