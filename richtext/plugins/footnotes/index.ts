export { FootnotesPlugin as default } from "./footnotes-plugin.ts";
