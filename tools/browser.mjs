import { spawnSync } from "node:child_process";
import { Stop, say } from "./command.mjs";

const names = ["chromium", "chromium-browser", "google-chrome"];

/** Installs Chromium with apt if the system has none. */
export function installBrowser() {
  if (process.env.CHROMIUM_PATH || process.platform !== "linux" || names.some(isInstalled)) return;
  const asRoot = process.getuid() === 0 ? [] : ["sudo", "-n"];
  const apt = (...parameters) => run([...asRoot, "apt-get", ...parameters]);
  if (isInstalled("apt-get")) {
    say("Installing Chromium …");
    if (apt("install", "-y", "chromium") || (apt("update") && apt("install", "-y", "chromium"))) return;
  }
  throw new Stop("The tests need Chromium. Install it, or name one in CHROMIUM_PATH.");
}

const isInstalled = (name) => run(["which", name]);

const run = ([program, ...parameters]) => spawnSync(program, parameters, { stdio: "ignore" }).status === 0;
