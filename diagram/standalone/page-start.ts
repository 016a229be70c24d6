/** Runs callbacks once the page has loaded, and adds scripts to it. */
export class PageStart {
  /** Stands before every script path. */
  PATH = "";
  readonly #callbacks: (() => void)[] = [];
  readonly #alreadyLoaded = new Set<string>();
  #started = document.readyState === "complete";

  constructor() {
    if (!this.#started) window.addEventListener("load", () => this.kick(), { once: true });
  }

  /** Each callback runs on a timer of its own, so that one failure doesn't stop the others. */
  register(callback: () => void): void {
    if (this.#started) setTimeout(callback, 1);
    else this.#callbacks.push(callback);
  }

  kick(): void {
    this.#started = true;
    for (const callback of this.#callbacks.splice(0)) this.register(callback);
  }

  /** Adds the script unless it was added before. */
  require(path: string): boolean {
    return !this.#alreadyLoaded.has(path) && this.include(path);
  }

  include(path: string): true {
    const script = document.createElement("script");
    script.type = "text/javascript";
    script.src = this.PATH + path;
    document.head.append(script);
    this.#alreadyLoaded.add(path);
    return true;
  }
}
