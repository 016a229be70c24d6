import { execFileSync, spawnSync } from "node:child_process";
import { installBrowser } from "./browser.mjs";
import { buildChanged } from "./build.mjs";
import { installPackages } from "./packages.mjs";
import { runCommand, say } from "./words.mjs";

/**
 * Runs the benchmarks one after the other: all files named *.bench.mjs, or those whose paths hold one of the given
 * words. Each prints its figures as ratios to a yardstick that it measures in the same run.
 */
await runCommand(async () => {
  installPackages();
  installBrowser();
  await buildChanged();
  const words = process.argv.slice(2);
  const found = execFileSync("git", ["ls-files", "-co", "--exclude-standard", "*.bench.mjs"], {
    encoding: "utf8",
  });
  for (const file of found.trim().split("\n")) {
    if (words.length > 0 && !words.some((word) => file.includes(word))) continue;
    say(`\n${file}`);
    if (spawnSync(process.execPath, [file], { stdio: "inherit" }).status !== 0) process.exitCode = 1;
  }
});
