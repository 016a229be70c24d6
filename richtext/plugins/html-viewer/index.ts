export { HtmlViewerPlugin } from "./html-viewer-plugin.ts";
