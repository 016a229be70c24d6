import { vi } from "vitest";
import { server } from "vitest/browser";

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
