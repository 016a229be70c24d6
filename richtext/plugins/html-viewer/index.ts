export { HtmlViewerPlugin as default } from "./html-viewer-plugin.ts";
