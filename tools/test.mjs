import { spawn } from "node:child_process";
import { mkdirSync, readFileSync, rmSync } from "node:fs";
import { installBrowser } from "./browser.mjs";
import { buildChanged } from "./build.mjs";
import { enterCheckout } from "./command.mjs";
import { installPackages } from "./packages.mjs";

/** A step that hangs must not keep the result back. */
const timeLimit = 20 * 60_000;

const total = { passed: 0, failed: 0 };

enterCheckout();
await step("packages", installPackages);
if (total.failed === 0) {
  mkdirSync(".cache", { recursive: true });
  await step("Chromium", installBrowser);
  // What only needs the processor runs first, side by side; then what drives a browser and has to be quick.
  const [, , , isBuilt] = await Promise.all([
    step("types", () => check("typescript/bin/tsc")),
    step("lint", () => check("@biomejs/biome/bin/biome", "check", "--error-on-warnings", ".")),
    step("tests in Node", () => vitest("node")),
    step("build", buildChanged),
  ]);
  await Promise.all([
    step("tests in Chromium", () => vitest("browser")),
    // Each file runs a browser, a host and a sandbox of its own.
    isBuilt && step("journeys", () => vitest("journeys", "--maxWorkers=50%")),
  ]);
}
console.log(`${total.passed} passed, ${total.failed} failed`);
process.exitCode = total.failed > 0 ? 1 : 0;

/** Runs one step and tells how it went. A step without tests of its own counts as one. */
async function step(name, run) {
  const started = performance.now();
  const result = { passed: 1, failed: 0, output: "" };
  try {
    Object.assign(result, await run());
  } catch (error) {
    Object.assign(result, { passed: 0, failed: 1, output: error.message });
  }
  total.passed += result.passed;
  total.failed += result.failed;
  const time = `${((performance.now() - started) / 1000).toFixed(1)} s`;
  const isFine = result.failed === 0;
  const counts = result.passed + result.failed > 1 ? `, ${result.passed} passed` : "";
  if (!isFine) console.log(result.output);
  console.log(
    `${isFine ? "✓" : "✗"} ${name}: ${time}${counts}${isFine ? "" : `, ${result.failed} went wrong`}`,
  );
  return isFine;
}

async function check(script, ...parameters) {
  const { code, output } = await runNode(script, parameters);
  if (code !== 0) throw new Error(output);
}

async function vitest(project, ...options) {
  const report = `.cache/tests-${project}.json`;
  rmSync(report, { force: true });
  const reporters = ["--reporter=default", "--reporter=json", `--outputFile.json=${report}`];
  const { code, output } = await runNode("vitest/vitest.mjs", [
    "run",
    "--project",
    project,
    ...reporters,
    ...options,
  ]);
  let counts;
  try {
    counts = JSON.parse(readFileSync(report, "utf8"));
  } catch {
    throw new Error(output);
  }
  const { numPassedTests: passed, numFailedTests: failed } = counts;
  // Files that can't be loaded and errors outside of tests fail the run, too.
  return { passed, failed: code !== 0 && failed === 0 ? 1 : failed, output };
}

function runNode(script, parameters) {
  return new Promise((resolve, reject) => {
    const child = spawn(process.execPath, [`node_modules/${script}`, ...parameters], { timeout: timeLimit });
    let output = "";
    for (const stream of [child.stdout, child.stderr]) {
      stream.setEncoding("utf8").on("data", (text) => {
        output += text;
      });
    }
    child.on("error", reject);
    child.on("close", (code) => resolve({ code, output }));
  });
}
