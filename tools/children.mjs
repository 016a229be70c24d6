import { spawn } from "node:child_process";
import { createInterface } from "node:readline";

const running = new Set();

/** Starts a program that `stopPrograms` ends. */
export function startProgram(binary, parameters, env = process.env) {
  const child = spawn(binary, parameters, {
    env,
    stdio: ["ignore", "pipe", "inherit"],
  });
  running.add(child);
  child.on("exit", () => running.delete(child));
  return child;
}

/** Waits for the line "<name> <address>" and returns the address; undefined if the program exits first. */
export function addressOf(child, name) {
  return new Promise((resolve) => {
    const lines = createInterface({ input: child.stdout });
    lines.on("line", (line) => {
      if (line.startsWith(`${name} `)) resolve(line.slice(name.length + 1));
    });
    child.on("exit", () => resolve(undefined));
  });
}

export const ended = (child) =>
  new Promise((resolve) => {
    if (child.exitCode !== null || child.signalCode !== null) resolve(child.exitCode);
    else child.on("exit", resolve);
  });

export async function stopPrograms() {
  const children = [...running];
  for (const child of children) child.kill("SIGTERM");
  await Promise.all(children.map(ended));
}

/** Milliseconds after which `runNode` kills a script that hangs. */
const timeLimit = 20 * 60_000;

/** Runs a Node script to its end. Returns its exit code and all that it printed. */
export function runNode(script, ...parameters) {
  return new Promise((resolve, reject) => {
    // A test run sets its own mode, in which a build would hold the packages' development code.
    const env = { ...process.env, NODE_ENV: undefined };
    const child = spawn(process.execPath, [script, ...parameters], { env, timeout: timeLimit });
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
