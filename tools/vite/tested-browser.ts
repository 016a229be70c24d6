import { existsSync } from "node:fs";
import { createRequire } from "node:module";
import { delimiter, join } from "node:path";
import type { BrowserContextOptions, LaunchOptions } from "playwright-core";
import { findBrowser } from "../../host/desktop/browser/find-browser.ts";

/** The browser that the tests run in: Chromium, unless TEST_BROWSER says "firefox". */
export const testedBrowser = process.env.TEST_BROWSER === "firefox" ? "firefox" : "chromium";

const inFirefox = testedBrowser === "firefox";

/** Scripts and the driver then take the system for a Mac: keys edit fields as they do there. */
const macArguments = [
  "--user-agent=Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) AppleWebKit/537.36 Chrome/156",
];

export const launchOptions: LaunchOptions = inFirefox
  ? {
      channel: "moz-firefox",
      executablePath: findFirefox(),
      // Lets pages read the clipboard without a question.
      firefoxUserPrefs: { "dom.events.testing.asyncClipboard": true },
    }
  : {
      executablePath: findHeadlessShell() ?? findBrowser(process.env, process.platform),
      // Few pages live long enough for optimized code to pay off.
      args: [
        "--js-flags=--invocation-count-for-maglev=5000 --invocation-count-for-turbofan=20000",
        ...(process.env.TEST_SYSTEM === "mac" ? macArguments : []),
      ],
    };

/** A window that holds the frame of every browser test. In Chromium, animations take a tenth of a screen's work. */
export const contextOptions: BrowserContextOptions = inFirefox
  ? { viewport: { width: 1920, height: 1440 } }
  : { reducedMotion: "reduce" };

/** In Firefox, the driver can't click into a frame that has a transform, even one that changes nothing. */
const unscaledFrame = `
  const sheet = new CSSStyleSheet();
  sheet.replaceSync("[data-scale] { transform: none !important; }");
  document.adoptedStyleSheets.push(sheet);`;

/** Firefox has a toolbar, from which no script gets the focus back. Tab goes around the frame instead. */
const focusEdges = `
  addEventListener("DOMContentLoaded", () => {
    const edges = [document.createElement("span"), document.createElement("span")];
    document.body.prepend(edges[0]);
    document.body.append(edges[1]);
    let isMoving = false;
    for (const [index, edge] of edges.entries()) {
      edge.tabIndex = 0;
      edge.addEventListener("focus", () => {
        if (isMoving) return;
        isMoving = true;
        edges[1 - index].focus();
        isMoving = false;
      });
    }
  });`;

/** Scripts of the page around the frame of the browser tests. */
export const testPageScripts = inFirefox ? [{ content: unscaledFrame }, { content: focusEdges }] : [];

if (inFirefox) adaptDriver();

/** A Chromium without windows of its own opens pages with a third of the work. CHROMIUM_PATH comes first. */
function findHeadlessShell(): string | undefined {
  return process.env.CHROMIUM_PATH ? undefined : findInPath(["chromium-headless-shell"]);
}

/** FIREFOX_PATH, else an installed Firefox in PATH. Without either, the driver looks in its own places. */
function findFirefox(): string | undefined {
  return process.env.FIREFOX_PATH ?? findInPath(["firefox", "firefox-esr"]);
}

function findInPath(names: readonly string[]): string | undefined {
  const folders = (process.env.PATH ?? "").split(delimiter);
  return names
    .flatMap((name) => folders.map((folder) => join(folder, name)))
    .find((path) => existsSync(path));
}

/** What the driver knows of a frame. Only a navigation tells others its name. */
interface DriverFrame {
  name(): string;
  url(): string;
  parentFrame(): DriverFrame | null;
  emit(event: "internalnavigation", details: { url: string; name: string; isPublic: true }): void;
}

interface DriverPage {
  readonly delegate: { _getFrameNode(frame: DriverFrame): Promise<unknown> };
  frameNavigatedToNewDocument(frame: DriverFrame): void;
}

interface Transport {
  send(message: { id: number; method: string }): void;
  onmessage?: (message: object) => void;
}

/** Mends what the driver's commands do in released versions of Firefox. */
function adaptDriver(): void {
  const driver = createRequire(import.meta.url)("playwright-core/lib/coreBundle");
  const transport: Transport = driver.server.WebSocketTransport.prototype;
  const page: DriverPage = driver.server.Page.prototype;
  const { send } = transport;
  const { frameNavigatedToNewDocument } = page;
  // It asks for the name of a new frame, and a frame that has loaded before the answer would stay without one.
  page.frameNavigatedToNewDocument = function (frame) {
    frameNavigatedToNewDocument.call(this, frame);
    if (!frame.parentFrame() || frame.name()) return;
    const tellName = () =>
      frame.emit("internalnavigation", { url: frame.url(), name: frame.name(), isPublic: true });
    this.delegate._getFrameNode(frame).then(tellName, () => {});
  };
  transport.send = function (message) {
    // Firefox doesn't know this one yet, and the driver opens no page without it. No test relies on its effect.
    if (message.method === "emulation.setMediaFeaturesOverride")
      return queueMicrotask(() => this.onmessage?.({ type: "success", id: message.id, result: {} }));
    // Before it points at an element, it scrolls that into the middle, even in the midst of a drag.
    const text = JSON.stringify(message)
      .replace(/((?:block|inline): \\+")center/g, "$1nearest")
      // It fills in a field by the property that React watches, which then takes the text for its own.
      .replace(
        "inputElement.value = value;",
        "Reflect.set(Object.getPrototypeOf(inputElement), 'value', value, inputElement);",
      );
    send.call(this, JSON.parse(text));
  };
}
