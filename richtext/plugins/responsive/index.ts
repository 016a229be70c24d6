export { ResponsivePlugin } from "./responsive-plugin.ts";
