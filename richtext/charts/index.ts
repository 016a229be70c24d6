export { ChartsPlugin } from "./charts-plugin.ts";
