export { CodeBlockPlugin as default } from "./code-block-plugin.ts";
