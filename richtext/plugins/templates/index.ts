export { TemplatesPlugin as default } from "./templates-plugin.ts";
