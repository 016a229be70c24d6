import { vi } from "vitest";
import { server, userEvent } from "vitest/browser";

// Test files take turns in the same few pages, in no fixed order. Each begins with empty storage.
localStorage.clear();
sessionStorage.clear();

// Their own second is too short on a busy machine, and no setting changes it.
const { waitFor, waitUntil } = vi;
vi.waitFor = (callback, options = 10_000) => waitFor(callback, options);
vi.waitUntil = (callback, options = 10_000) => waitUntil(callback, options);

// In Firefox, the driver would set a field's value by script, of which React learns nothing.
if (server.browser === "firefox") {
  const insertText = (text: string) => void document.execCommand("insertText", false, text);
  Object.defineProperty(window, "__pw_bidiInsertText", { get: () => insertText, set() {} });
}

// With TEST_SYSTEM=mac, the browser passes for one on a Mac. The driver still goes by the real system, and the browser
// itself still has keys that do nothing on a Mac.
if (navigator.userAgent.includes("Macintosh") && server.platform !== "darwin") {
  const { keyboard, type } = userEvent;
  const withCommand = (keys: string) => keys.replaceAll("ControlOrMeta", "Meta");
  userEvent.keyboard = (keys) => keyboard(withCommand(keys));
  userEvent.type = (element, keys, options) => type(element, withCommand(keys), options);
  addEventListener("keydown", (event) => {
    if (event.ctrlKey && /^(?:[yz]|Home|End)$/i.test(event.key)) event.preventDefault();
  });
}
