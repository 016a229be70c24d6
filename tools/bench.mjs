/*
 * Prepares what the benchmarks need, then gives each chosen one a Node process of its own, whose
 * exit code tells whether it met its goals.
 */
import { spawnSync } from "node:child_process";
import { availableParallelism, loadavg } from "node:os";
import { installBrowser } from "./browser.mjs";
import { buildChanged } from "./build.mjs";
import { listFiles, readOptions, runCommand, Stop, say } from "./command.mjs";
import { installPackages } from "./packages.mjs";

/** Runs all files named *.bench.mjs, or those whose paths contain one of the arguments, one at a time. */
await runCommand(async () => {
  const { positionals: words } = readOptions("npm run bench -- [part of a benchmark's path …]", {});
  // The packages come first, because installBrowser may import playwright-core.
  installPackages();
  await installBrowser();
  const files = listFiles("*.bench.mjs").filter(
    (file) => words.length === 0 || words.some((word) => file.includes(word)),
  );
  if (files.length === 0) throw new Stop(`No benchmark's path contains ${words.join(" or ")}.`);
  await buildChanged();

  // A process that a signal ended has the status null and so counts as failed too. The files after
  // a failed one still run.
  const failed = files.filter((file) => {
    say(`\n${file}`);
    return spawnSync(process.execPath, [file], { stdio: "inherit" }).status !== 0;
  });
  say(`\nLoad of this machine: ${Math.round((100 * loadavg()[0]) / availableParallelism())} %.`);
  if (failed.length > 0) throw new Stop(`Missed a goal or failed:\n${failed.join("\n")}`);
  say("All goals are met.");
});
