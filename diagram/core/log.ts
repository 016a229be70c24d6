const levels = { fatal: "error", error: "error", warn: "warn", info: "info", debug: "debug" } as const;

/** Writes to the page's console, with the time and the level in front. */
export function log(level: keyof typeof levels, message: string, ...details: unknown[]): void {
  console[levels[level]](`${Date.now()} ${level.toUpperCase()} ${message}`, ...details);
}
