/*
 * Signs in to a freshly started app once for each picture, walks to the screen and saves what the
 * page shows, at two window sizes. The screens and the app's starter are TypeScript modules,
 * loaded through Vite, which is imported only after the packages are installed.
 */
import { mkdirSync, rmSync } from "node:fs";
import { installBrowser } from "./browser.mjs";
import { buildChanged } from "./build.mjs";
import { readOptions, runCommand, Stop, say } from "./command.mjs";
import { installPackages } from "./packages.mjs";

const sizes = [
  { width: 1600, height: 1000 },
  { width: 1100, height: 700 },
];

/** Saves a picture of every screen, or of those whose names hold one of the given words. */
await runCommand(async () => {
  const { positionals: words } = readOptions("npm run shots -- [part of a screen's name …]", {});
  installPackages();
  await installBrowser();
  const { runnerImport } = await import("vite");
  const { screens } = (await runnerImport("./journeys/screens.ts")).module;
  const wanted = screens.filter(
    ({ name }) => words.length === 0 || words.some((word) => name.includes(word)),
  );
  // Checked before the build, so that a misspelt word fails early.
  if (wanted.length === 0) throw new Stop(`No screen's name contains ${words.join(" or ")}.`);
  await buildChanged();
  const { startApp } = (await runnerImport("./journeys/running-app.ts")).module;
  // A run for some screens keeps the pictures of the others.
  if (words.length === 0) rmSync("shots", { recursive: true, force: true });
  mkdirSync("shots", { recursive: true });
  const app = await startApp();
  try {
    for (const size of sizes) {
      for (const { name, open } of wanted) {
        const page = await app.signIn(undefined, size);
        const file = `shots/${name}-${size.width}.png`;
        try {
          await open(page);
          say(file);
        } catch (error) {
          // One failure doesn't end the run: the picture is still taken, and only the exit code
          // tells of it.
          say(`${file} shows where the way to this screen ended: ${error.message}`);
          process.exitCode = 1;
        }
        await page.screenshot({ path: file, animations: "disabled" });
        await page.context().close();
      }
    }
  } finally {
    await app.stop();
  }
});
