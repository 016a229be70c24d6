type Logger = Pick<Console, "info" | "warn" | "error">;

/** What the viewer reads from and writes to its page. */
export const pageGlobals = globalThis as {
  ___INITIAL_STATE__?: Record<string, unknown>;
  ___NY_VIEWER_LOCALE___?: string;
  vLogger?: Logger;
  /** The prefix of the viewer's DOM events. */
  viewDetail?: string;
};

const logger = () => pageGlobals.vLogger ?? console;

/** Logs through the page's `vLogger`, which a host may replace at any time. */
export const vLogger: Logger = {
  info: (...values) => logger().info(...values),
  warn: (...values) => logger().warn(...values),
  error: (...values) => logger().error(...values),
};

export interface FailureResult {
  success: false;
  error: string;
  details?: unknown;
}

/** Logs a failed operation and makes its result. */
export function failureResult(error: string, details?: unknown): FailureResult {
  const given = details === undefined ? {} : { details };
  vLogger.error(error, ...Object.values(given));
  return { success: false, error, ...given };
}

/** A viewer is laid out in the direction of its own language, whatever that of the page. */
export const isRightToLeft = (element: Element): boolean => element.matches(":dir(rtl)");

/** Every match of a global expression, in order. */
export const regexMatches = (expression: RegExp, text: string): RegExpExecArray[] => [
  ...text.matchAll(expression),
];

/** Addresses come from service data, so only those that can't run script count. */
export const isSafeLink = (url: string): boolean =>
  URL.canParse(url) && ["http:", "https:", "mailto:"].includes(new URL(url).protocol);

/** Does nothing for an unsafe link. The new window gets no reference to this one. */
export function openInNewWindow(url: string): void {
  if (isSafeLink(url)) window.open(url, "_blank", "noopener,noreferrer");
}
