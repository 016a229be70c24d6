type CookieListener = (params: Record<string, string>) => void;

/** Polls the page's cookies, and tells listeners when they have changed. */
export class Cookie {
  readonly #callbacks: CookieListener[] = [];
  #timer: ReturnType<typeof setInterval> | undefined;

  /** Adds a listener and starts polling. */
  onChange(callback: CookieListener, interval?: number): void {
    this.#callbacks.push(callback);
    this.start(interval);
  }

  /** @param interval in milliseconds; it has no effect while polling runs */
  start(interval = 10_000): void {
    let known = document.cookie;
    this.#timer ??= setInterval(() => {
      if (document.cookie === known) return;
      known = document.cookie;
      for (const callback of this.#callbacks) callback(this.getParams());
    }, interval);
  }

  stop(): void {
    clearInterval(this.#timer);
    this.#timer = undefined;
  }

  /** Values by name. A value ends at a second "=". */
  getParams(): Record<string, string> {
    const pairs = document.cookie.split("; ").flatMap((piece) => (piece ? [piece.split("=")] : []));
    return Object.fromEntries(pairs.map(([name, value = ""]) => [name, value]));
  }

  toString(): string {
    return document.cookie;
  }
}

let isResizePending = false;

/** Makes the browser lay the page out again, by resizing its window by a pixel and back. Calls within 100 ms merge. */
export function resizeFix(): void {
  if (isResizePending) return;
  isResizePending = true;
  setTimeout(() => {
    window.resizeBy(1, 1);
    window.resizeBy(-1, -1);
    isResizePending = false;
  }, 100);
}
