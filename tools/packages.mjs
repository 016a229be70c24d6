import { spawnSync } from "node:child_process";
import { existsSync, readFileSync } from "node:fs";
import { Stop, say } from "./command.mjs";

/** Installs the packages that package-lock.json names, unless they are there. */
export function installPackages() {
  const [major, minor] = process.versions.node.split(".").map(Number);
  if (major < 20 || (major === 20 && minor < 19)) {
    throw new Stop(`Node ${process.versions.node} is too old. Lumetry needs 20.19 or later.`);
  }
  if (isInstalled()) return;
  say("Installing packages …");
  // A clean install where there is nothing yet; else only what changed.
  const command = existsSync("node_modules") ? ["install", "--no-save"] : ["ci"];
  const { status } = npm([...command, "--include=dev", "--no-audit", "--no-fund", "--loglevel=error"]);
  if (status !== 0) throw new Stop("The packages couldn't be installed. See the error above.");
}

function npm(parameters) {
  const stdio = ["ignore", 2, 2];
  // Under "npm start" this is npm's own script, which runs on every system without a shell.
  const script = process.env.npm_execpath;
  return script
    ? spawnSync(process.execPath, [script, ...parameters], { stdio })
    : spawnSync("npm", parameters, { stdio, shell: process.platform === "win32" });
}

/** npm notes in node_modules what it has installed, in the form of the lock file. */
function isInstalled() {
  const wanted = readPackages("package-lock.json");
  const present = readPackages("node_modules/.package-lock.json");
  return Object.entries(wanted).every(
    ([path, { version, optional }]) => path === "" || optional || present[path]?.version === version,
  );
}

function readPackages(path) {
  return existsSync(path) ? JSON.parse(readFileSync(path, "utf8")).packages : {};
}
