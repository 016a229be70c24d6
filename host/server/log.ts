import { mkdirSync, openSync, renameSync, statSync, writeSync } from "node:fs";
import { join } from "node:path";
import { format } from "node:util";

export interface Log {
  debug(text: string): void;
  info(text: string): void;
  warn(text: string): void;
  error(text: string): void;
}

const fileName = "main.log";
const keptSize = 5_000_000;

/** Writes everything to main.log in the given folder. What needs attention shows on the terminal, too. */
export function openLog(folder: string): Log {
  mkdirSync(folder, { recursive: true });
  const path = join(folder, fileName);
  if ((statSync(path, { throwIfNoEntry: false })?.size ?? 0) > keptSize) {
    renameSync(path, join(folder, "main.old.log"));
  }
  const file = openSync(path, "a");

  function write(level: string, text: string): void {
    try {
      // Synchronous, so that the last lines before an exit are written.
      writeSync(file, `[${new Date().toISOString()}] [${level}] ${text}\n`);
    } catch {
      // A full disk must not end the app.
    }
  }

  return {
    debug: (text) => write("debug", text),
    info: (text) => write("info", text),
    warn: (text) => {
      write("warn", text);
      process.stderr.write(`${text}\n`);
    },
    error: (text) => {
      write("error", text);
      process.stderr.write(`${text}\n`);
    },
  };
}

/** Takes what packages and the runtime write to the console into the log, too. */
export function logConsole(log: Log): void {
  for (const method of ["log", "info", "debug"] as const) {
    const show = console[method];
    console[method] = (...values: unknown[]) => {
      log.info(format(...values));
      show(...values);
    };
  }
  console.warn = (...values: unknown[]) => log.warn(format(...values));
  console.error = (...values: unknown[]) => log.error(format(...values));
}
