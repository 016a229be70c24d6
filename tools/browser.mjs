import { spawnSync } from "node:child_process";
import { existsSync, readFileSync } from "node:fs";
import { delimiter, join } from "node:path";
import { Stop, say } from "./command.mjs";

/** Installs Chromium with apt if the system has none, and the one without windows, which the tests prefer. */
export async function installBrowser() {
  if (process.env.CHROMIUM_PATH || process.platform !== "linux") return;
  const names = JSON.parse(readFileSync("host/desktop/browser/linux-browsers.json", "utf8"));
  if (names.some(isInstalled) || (await hasDriversOwn())) return;
  const asRoot = process.getuid() === 0 ? [] : ["sudo", "-n"];
  const apt = (...parameters) => run([...asRoot, "apt-get", ...parameters]);
  const installBoth = () => apt("install", "-y", "chromium", "chromium-headless-shell");
  if (isInstalled("apt-get")) {
    say("Installing Chromium …");
    if (installBoth() || (apt("update") && installBoth()) || apt("install", "-y", "chromium")) return;
  }
  throw new Stop(
    "The tests need Chromium. Install Chromium, Chrome or Edge, name one in CHROMIUM_PATH, or run: npx playwright-core install --with-deps chromium",
  );
}

const isInstalled = (name) =>
  (process.env.PATH ?? "").split(delimiter).some((folder) => existsSync(join(folder, name)));

/** The driver of the tests can have downloaded a browser for itself. */
async function hasDriversOwn() {
  const { chromium } = await import("playwright-core");
  return existsSync(chromium.executablePath());
}

const run = ([program, ...parameters]) => spawnSync(program, parameters, { stdio: "ignore" }).status === 0;
