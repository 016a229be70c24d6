export { ResponsivePlugin as default } from "./responsive-plugin.ts";
