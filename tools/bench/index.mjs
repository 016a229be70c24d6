export { sandboxSettings } from "../platform.mjs";
export { launchBrowser, longestTask, measureInBrowser, pageMetrics } from "./browser.mjs";
export { openLine } from "./line.mjs";
export { fastest, importSource, median, time } from "./measure.mjs";
export { report } from "./report.mjs";
