export { ExportPlugin as default } from "./export-plugin.ts";
