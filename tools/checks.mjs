import { runNode } from "./children.mjs";

const tsc = "node_modules/typescript/bin/tsc";

/** Each environment's type settings, and the rule that an error under them alone breaks. */
const environments = [
  {
    config: "tsconfig.page.json",
    rule: "[page code] Code outside host/ and sandbox/ runs in a page and uses nothing of Node.",
  },
  {
    config: "tsconfig.node.json",
    rule: "[Node code] Code that runs in Node uses nothing of the DOM.",
    // The host imports these functions only to send them to a page as text.
    exempt: "host/desktop/browser/page-setup.ts",
  },
];

/** Checks types, layers, lint and unused code in parallel. Returns the problems as text; empty if there are none. */
export async function runChecks() {
  const problems = await Promise.all([
    checkTypes(),
    problemsOf("tools/layers/main.mjs"),
    problemsOf("node_modules/@biomejs/biome/bin/biome", "check", "--error-on-warnings", "."),
    problemsOf("node_modules/knip/bin/knip.js"),
  ]);
  return problems.filter(Boolean).join("\n");
}

async function checkTypes() {
  const [general, ...specific] = await Promise.all([
    compile("tsconfig.json"),
    ...environments.map(({ config }) => compile(config)),
  ]);
  // An ordinary type error shows under all settings, but breaks no environment's rule.
  if (general) return general;
  return environments
    .flatMap(({ config, rule, exempt }, index) => {
      // Indented lines continue the error above them.
      const errors = specific[index]
        .split(/\n(?! )/)
        .filter((error) => error && !error.startsWith(`${exempt}(`));
      return errors.length > 0 ? [...errors, `  ${rule} See ${config}.`] : [];
    })
    .join("\n");
}

/** Files that haven't changed since the last check, nor anything they import, keep its result. */
const compile = (config) =>
  problemsOf(tsc, "-p", config, "--incremental", "--tsBuildInfoFile", `.cache/${config}.tsbuildinfo`);

async function problemsOf(script, ...parameters) {
  const { code, output } = await runNode(script, ...parameters);
  return code === 0 ? "" : output.trimEnd() || `${script} failed without a message.`;
}
