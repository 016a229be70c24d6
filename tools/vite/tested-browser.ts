import { existsSync } from "node:fs";
import { createRequire } from "node:module";
import { delimiter, join } from "node:path";
import type { BrowserContextOptions, LaunchOptions } from "playwright-core";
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

/** Scripts of the page around the frame of the browser tests. */
export const testPageScripts = inFirefox ? [{ content: unscaledFrame }] : [];

if (inFirefox) answerUnknownCommand("emulation.setMediaFeaturesOverride");

/** FIREFOX_PATH, else an installed Firefox in PATH. Without either, the driver looks in its own places. */
function findFirefox(): string | undefined {
  const folders = (process.env.PATH ?? "").split(delimiter);
  const places = ["firefox", "firefox-esr"].flatMap((name) => folders.map((folder) => join(folder, name)));
  return process.env.FIREFOX_PATH ?? places.find((path) => existsSync(path));
}

interface Transport {
  send(message: { id: number; method: string }): void;
  onmessage?: (message: object) => void;
}

/**
 * The driver sends this command for every new page, and gives up if it fails. Released versions of Firefox don't know it
 * yet, and no test relies on its effect.
 */
function answerUnknownCommand(method: string): void {
  const driver = createRequire(import.meta.url)("playwright-core/lib/coreBundle");
  const transport: Transport = driver.server.WebSocketTransport.prototype;
  const { send } = transport;
  transport.send = function (message) {
    if (message.method !== method) return send.call(this, message);
    queueMicrotask(() => this.onmessage?.({ type: "success", id: message.id, result: {} }));
  };
}
