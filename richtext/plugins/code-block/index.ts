export { CodeBlockPlugin } from "./code-block-plugin.ts";
