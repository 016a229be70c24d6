export { FootnotesPlugin } from "./footnotes-plugin.ts";
