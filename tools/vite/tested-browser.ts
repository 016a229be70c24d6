import { existsSync } from "node:fs";
import { createRequire } from "node:module";
import { delimiter, join } from "node:path";
import playwright, { type BrowserContextOptions, type LaunchOptions } from "playwright-core";
import { findBrowser } from "../../host/desktop/browser/find-browser.ts";

/** The browser that the tests run in: Chromium, unless TEST_BROWSER says "firefox". */
export const testedBrowser = process.env.TEST_BROWSER === "firefox" ? "firefox" : "chromium";

const inFirefox = testedBrowser === "firefox";

export const launchOptions: LaunchOptions = inFirefox
  ? {
      channel: "moz-firefox",
      executablePath: findFirefox(),
      // Lets pages read the clipboard without a question.
      firefoxUserPrefs: { "dom.events.testing.asyncClipboard": true },
    }
  : { executablePath: findBrowser(process.env, process.platform) };

/** A window that holds the frame of every browser test. */
export const contextOptions: BrowserContextOptions = inFirefox
  ? { viewport: { width: 1920, height: 1440 } }
  : {};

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
else leaveOutSuggestions();

/** FIREFOX_PATH, else an installed Firefox in PATH. Without either, the driver looks in its own places. */
function findFirefox(): string | undefined {
  const folders = (process.env.PATH ?? "").split(delimiter);
  const places = ["firefox", "firefox-esr"].flatMap((name) => folders.map((folder) => join(folder, name)));
  return process.env.FIREFOX_PATH ?? places.find((path) => existsSync(path));
}

interface LaunchedBrowser {
  defaultArgs(...options: unknown[]): Promise<string[]>;
}

/**
 * Each new window of Chromium also loads two pages for the suggestions of its address bar, which nobody sees. They take a
 * fifth of the time until the app is there.
 */
function leaveOutSuggestions(): void {
  const { chromium } = playwright as unknown as {
    chromium: { _connection: { toImpl(client: unknown): LaunchedBrowser } };
  };
  const launched = chromium._connection.toImpl(chromium);
  const { defaultArgs } = launched;
  launched.defaultArgs = async function (...options) {
    const parameters = await defaultArgs.apply(this, options);
    // A second list would replace the driver's.
    return parameters.map((parameter) =>
      parameter.startsWith("--disable-features=")
        ? `${parameter},WebUIOmniboxPopup,WebUIOmniboxAimPopup`
        : parameter,
    );
  };
}

interface Transport {
  send(message: { id: number; method: string }): void;
  onmessage?: (message: object) => void;
}

/** Mends what the driver's commands do in released versions of Firefox. */
function adaptDriver(): void {
  const driver = createRequire(import.meta.url)("playwright-core/lib/coreBundle");
  const transport: Transport = driver.server.WebSocketTransport.prototype;
  const { send } = transport;
  transport.send = function (message) {
    // Firefox doesn't know this one yet, and the driver opens no page without it. No test relies on its effect.
    if (message.method === "emulation.setMediaFeaturesOverride")
      return queueMicrotask(() => this.onmessage?.({ type: "success", id: message.id, result: {} }));
    // Before it points at an element, it scrolls that into the middle, even in the midst of a drag.
    const text = JSON.stringify(message).replace(/((?:block|inline): \\+")center/g, "$1nearest");
    send.call(this, JSON.parse(text));
  };
}
