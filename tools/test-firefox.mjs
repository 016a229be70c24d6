import { spawnSync } from "node:child_process";
import { runCommand, Stop } from "./command.mjs";
import { installPackages } from "./packages.mjs";

const elements = ["richtext/", "viewer/", "forms/controls/", "journeys/elements.test.ts"];

/** Runs the tests of the embeddable elements in Firefox, or those whose paths contain one of the arguments. */
await runCommand(async () => {
  installPackages();
  const paths = process.argv.slice(2);
  const filters = paths.length > 0 ? paths : elements;
  const projects = ["browser", "journeys"].flatMap((name) => ["--project", name]);
  // One file at a time: only one page of a browser has the focus.
  const { status } = spawnSync(
    process.execPath,
    ["node_modules/vitest/vitest.mjs", "run", ...projects, "--no-file-parallelism", ...filters],
    { stdio: "inherit", env: { ...process.env, TEST_BROWSER: "firefox" } },
  );
  if (status !== 0) throw new Stop("Tests failed in Firefox.");
});
