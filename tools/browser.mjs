import { spawnSync } from "node:child_process";
import { Stop, say } from "./command.mjs";

const names = ["chromium", "chromium-browser", "google-chrome"];

/** Installs Chromium with apt if the system has none, and the one without windows, which the tests prefer. */
export function installBrowser() {
  if (process.env.CHROMIUM_PATH || process.platform !== "linux" || names.some(isInstalled)) return;
  const asRoot = process.getuid() === 0 ? [] : ["sudo", "-n"];
  const apt = (...parameters) => run([...asRoot, "apt-get", ...parameters]);
  const installBoth = () => apt("install", "-y", "chromium", "chromium-headless-shell");
  if (isInstalled("apt-get")) {
    say("Installing Chromium …");
    if (installBoth() || (apt("update") && installBoth()) || apt("install", "-y", "chromium")) return;
  }
  throw new Stop("The tests need Chromium. Install it, or name one in CHROMIUM_PATH.");
}

const isInstalled = (name) => run(["which", name]);

const run = ([program, ...parameters]) => spawnSync(program, parameters, { stdio: "ignore" }).status === 0;
