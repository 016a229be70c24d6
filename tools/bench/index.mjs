export { launchBrowser, measureInBrowser, pageMetrics } from "./browser.mjs";
export { fastest, importSource, median, time } from "./measure.mjs";
export { report } from "./report.mjs";
