import { spawnSync } from "node:child_process";
import { mkdirSync, readFileSync, rmSync } from "node:fs";
import { relative, sep } from "node:path";
import { installBrowser } from "./browser.mjs";
import { buildChanged } from "./build.mjs";
import { runChecks } from "./checks.mjs";
import { runNode } from "./children.mjs";
import { listFiles, readOptions, runCommand, Stop, say } from "./command.mjs";
import { installPackages } from "./packages.mjs";

const total = { passed: 0, failed: 0 };

await runCommand(async () => {
  const { values, positionals } = readOptions("npm test -- [options] [part of a test's path …]", {
    changed: { type: "boolean", help: "Runs the tests that import what has uncommitted changes." },
  });
  await (values.changed || positionals.length > 0 ? runSome(positionals, values.changed) : runAll());
});

/** Runs the tests whose paths contain one of the words, of whatever kind. */
async function runSome(words, withChanged) {
  requireTests(words);
  installPackages();
  await installBrowser();
  // It needs the packages.
  const changed = withChanged ? (await import("./changed-tests.mjs")).changedTests() : [];
  const filters = [...words, ...changed];
  if (filters.length === 0) return say("No test imports what has changed.");
  const vitest = ["node_modules/vitest/vitest.mjs", "run", ...filters];
  process.exitCode = spawnSync(process.execPath, vitest, { stdio: "inherit" }).status ?? 1;
}

/** Vitest ignores a misspelt word beside a right one. */
function requireTests(words) {
  const tests = listFiles("*.test.*").map((path) => path.toLowerCase());
  const unknown = words.filter((word) => {
    const [part] = relative("", word).replaceAll(sep, "/").toLowerCase().split(/:\d+$/);
    return !tests.some((path) => path.includes(part));
  });
  if (unknown.length > 0)
    throw new Stop(`No test's path contains ${unknown.map((word) => `"${word}"`).join(" or ")}.`);
}

async function runAll() {
  await step("packages", installPackages);
  if (total.failed === 0) await runSteps();
  console.log(`${total.passed} passed, ${total.failed} failed`);
  process.exitCode = total.failed > 0 ? 1 : 0;
}

async function runSteps() {
  mkdirSync(".cache", { recursive: true });
  await step("Chromium", installBrowser);
  // The CPU-bound steps run first, so that they don't slow the browser tests into timeouts.
  const inNode = step("tests in Node", () => vitest("node"));
  const [, isBuilt] = await Promise.all([
    step("types, layers, lint and unused code", check),
    step("build", buildChanged),
  ]);
  // The last tests in Node leave most processors free.
  await Promise.all([inNode, step("tests in Chromium", () => vitest("browser"))]);
  // After the others: they keep all processors busy, and a waiting page costs time, too.
  if (isBuilt) await step("journeys", () => vitest("journeys"));
}

/** Runs one step and prints its result. A step without tests of its own counts as one. */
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
  console.log(`${isFine ? "✓" : "✗"} ${name}: ${time}${counts}${isFine ? "" : `, ${result.failed} failed`}`);
  return isFine;
}

async function check() {
  const problems = await runChecks();
  if (problems) throw new Error(problems);
}

async function vitest(project) {
  const report = `.cache/tests-${project}.json`;
  rmSync(report, { force: true });
  const reporters = ["--reporter=default", "--reporter=json", `--outputFile.json=${report}`];
  const { code, output } = await runNode(
    "node_modules/vitest/vitest.mjs",
    "run",
    "--project",
    project,
    ...reporters,
  );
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
