export { AlignmentPlugin as default } from "./alignment-plugin.ts";
