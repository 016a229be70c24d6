export { ChartsPlugin as default } from "./charts-plugin.ts";
