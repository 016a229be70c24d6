/** The methods of the console, by level, from the gravest on. */
const levels = {
  fatal: "error",
  error: "error",
  warn: "warn",
  info: "info",
  debug: "debug",
  trace: "debug",
} as const;
type Level = keyof typeof levels;

/** Those that are written. */
const active: readonly Level[] = ["fatal", "error", "warn", "info"];

interface Appender {
  append(message: string): void;
}

const appenders: Appender[] = [];

/**
 * Adds a receiver of all later messages beside the page's console.
 *
 * @public
 */
export function addAppender(appender: Appender): void {
  appenders.push(appender);
}

/** Writes to the page's console, with the time and the level in front. */
export function log(level: Level, message: string, ...details: unknown[]): void {
  if (!active.includes(level)) return;
  const text = `${Date.now()} ${level.toUpperCase()} ${message}`;
  console[levels[level]](text, ...details);
  for (const appender of appenders) appender.append([text, ...details].join(" "));
}
