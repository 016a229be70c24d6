import type { Plugin } from "vite";

/** Each icon comes in six weights. This drops the three that the app never draws. */
export const usedIconWeights: Plugin = {
  name: "used-icon-weights",
  apply: "build",
  transform: {
    filter: { id: /@phosphor-icons\/react\/dist\/defs\// },
    handler: (code) => code.replace(/\n {2}\[\n {4}"(?:duotone|light|thin)",[\s\S]*?\n {2}\],?/g, ""),
  },
};
