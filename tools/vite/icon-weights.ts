import type { Plugin } from "vite";

/** Each icon comes in six weights. This drops the three that the app never draws. */
const keepUsedWeights = (code: string): string =>
  code.replace(/\n {2}\[\n {4}"(?:duotone|light|thin)",[\s\S]*?\n {2}\],?/g, "");

export const usedIconWeights: Plugin = {
  name: "used-icon-weights",
  apply: "build",
  transform: {
    filter: { id: /@phosphor-icons\/react\/dist\/defs\// },
    handler: keepUsedWeights,
  },
};

/**
 * For `optimizeDeps`, whose pages load all 1500 icons, used or not. Making their shapes takes longer than most tests, so
 * each icon makes its own when it first shows. The second set, for servers, is left out.
 */
export const lazyIcons: Plugin = {
  name: "lazy-icons",
  transform: {
    filter: { id: /@phosphor-icons\/react\/dist\/(?:defs\/|index)/ },
    handler: (code) =>
      keepUsedWeights(code)
        .replace(
          /^const (\w+) = (.*)(?=;\nexport )/ms,
          "let shapes;\nconst $1 = { get: (weight) => (shapes ??= $2).get(weight) }",
        )
        .replace(/^import \* as (\w+) from "\.\/ssr\/index\.es\.js"/, "const $1 = {}"),
  },
};
