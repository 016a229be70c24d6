export { TemplatesPlugin } from "./templates-plugin.ts";
