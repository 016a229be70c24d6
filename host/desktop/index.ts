export { createBrowserRuntime } from "./browser/browser-runtime.ts";
export { findBrowser } from "./browser/find-browser.ts";
export { handOver } from "./browser/instance-lock.ts";
export { runDesktopApp } from "./desktop-app.ts";
