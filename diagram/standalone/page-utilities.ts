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

/**
 * The value of a parameter in the page's address, also in its fragment, as it stands there.
 *
 * @param name a regular expression, but for its first pair of square brackets
 */
export function getParamFromUrl(name: string): string | undefined {
  const pattern = name.replace("[", "\\[").replace("]", "\\]");
  return new RegExp(`[?&]${pattern}=([^&#]*)`).exec(location.href)?.[1];
}

/** The lightness has no effect on the color. */
export const adjustLightness = (color: string, _lightness?: number): string => color;

/** Gives all stops of a gradient the color of one of them, on pages that do without gradients. */
export function adjustGradient(gradient: Element | null, reference: Element, isDisabled = false): void {
  if (!isDisabled || !gradient) return;
  const color = reference.getAttribute("stop-color") || "#ffffff";
  for (const stop of gradient.querySelectorAll("stop")) {
    if (stop !== reference) stop.setAttribute("stop-color", color);
  }
}
