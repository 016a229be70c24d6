import { ZRConfig } from "./config.ts";

const levels = ["None", "Error", "Warn", "Info", "Trace", "Perf"] as const;
export type LogLevel = (typeof levels)[number];

/** `source` names the caller, such as "Annotation:lineColor". */
export type Log = Record<
  "error" | "warn" | "info" | "trace" | "perf",
  (text: string, source?: string) => void
>;

/** Writes to the console up to the level `ZRConfig.logLevel`, by default errors only. */
export class LogService implements Log {
  readonly error = writer("Error", "error");
  readonly warn = writer("Warn", "warn");
  readonly info = writer("Info", "info");
  readonly trace = writer("Trace", "debug");
  readonly perf = writer("Perf", "debug");
}

function writer(level: LogLevel, method: "error" | "warn" | "info" | "debug") {
  return (text: string, source?: string) => {
    if (levels.indexOf(level) <= levels.indexOf(ZRConfig.logLevel ?? "Error"))
      console[method](source ? `${source}: ${text}` : text);
  };
}
