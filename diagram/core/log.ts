export interface Appender {
  append(message: string): void;
}

const appenders: Appender[] = [];

/** Writes to the page's console, by one of its methods, and to all appenders. */
const writer =
  (level: string, method: "error" | "warn" | "info") =>
  /** @param template in which "%0" stands for the first value, "%1" for the second … */
  (template: string, ...values: readonly unknown[]): void => {
    const text = template.replace(/%(\d+)/g, (mark, index) =>
      index in values ? textOf(values[index]) : mark,
    );
    const message = `${Date.now()} ${level} ${text}`;
    console[method](message);
    for (const appender of appenders) appender.append(message);
  };

const textOf = (value: unknown): string => `${(value instanceof Error && value.stack) || value}`;

/** Through it the whole editor reports. What is below the level "info" isn't written. */
export const Log = {
  fatal: writer("FATAL", "error"),
  error: writer("ERROR", "error"),
  warn: writer("WARN", "warn"),
  info: writer("INFO", "info"),
  debug(_template: string, ..._values: readonly unknown[]): void {},
  trace(_template: string, ..._values: readonly unknown[]): void {},
  /** Adds a receiver of all later messages. */
  addAppender(appender: Appender): void {
    appenders.push(appender);
  },
};
