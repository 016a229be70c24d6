export { ExportPlugin } from "./export-plugin.ts";
