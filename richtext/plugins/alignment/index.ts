export { AlignmentPlugin } from "./alignment-plugin.ts";
