import { withStorage } from "#base/storage";
import type { HtmlEditor } from "#richtext/core";
import { fixedWidthOf, type ViewportName, viewportNames } from "./viewports.ts";

/** The width is in pixels. `isResize` tells a new size of the fluid viewport from applying a viewport. */
type ViewportListener = (name: ViewportName, width: number, isResize: boolean) => void;

const viewportKey = "responsive-viewport";
const customWidthKey = "responsive-custom-width";

/** Gives the content area the width of a viewport, and remembers the choice in local storage. */
export class ViewportManager {
  #currentViewport = restoreViewport();
  #container: HTMLElement | undefined;
  #observer: ResizeObserver | undefined;
  #listeners: ViewportListener[] = [];

  setViewport(container: HTMLElement, name: ViewportName): void {
    this.#container = container;
    this.#currentViewport = name;
    store(viewportKey, name);
    const fixedWidth = fixedWidthOf(name);
    container.style.transition = "width 0.3s ease-in-out, margin 0.3s ease-in-out";
    container.style.margin = fixedWidth ? "0 auto" : "0";
    this.#setWidth(fixedWidth ?? Number(load(customWidthKey)));
    this.#notify(fixedWidth ?? innerWidth, false);
    this.#observer?.disconnect();
    if (!fixedWidth) this.#observeWidth(container);
  }

  /** Sets the fluid viewport's width, which it keeps until `forgetCustomWidth`. */
  setCustomWidth(width: number): void {
    store(customWidthKey, String(width));
    this.#setWidth(width);
  }

  /** Takes effect when the fluid viewport is next applied. */
  forgetCustomWidth(): void {
    store(customWidthKey, null);
  }

  getCurrentViewport(): ViewportName {
    return this.#currentViewport;
  }

  getCurrentWidth(): number {
    return this.#container?.offsetWidth ?? innerWidth;
  }

  onViewportChange(listener: ViewportListener): void {
    this.#listeners.push(listener);
  }

  nextViewport(): void {
    this.#cycle(1);
  }

  previousViewport(): void {
    this.#cycle(-1);
  }

  /** The content area keeps its last width. */
  destroy(): void {
    this.#observer?.disconnect();
    this.#listeners = [];
    this.#container = undefined;
  }

  #cycle(step: number): void {
    const name = viewportNames.at(
      (viewportNames.indexOf(this.#currentViewport) + step) % viewportNames.length,
    );
    if (name && this.#container) this.setViewport(this.#container, name);
  }

  /** Without a width, the content area fills its parent. */
  #setWidth(pixels: number): void {
    const [width, maxWidth] = pixels > 0 ? [`${pixels}px`, `${pixels}px`] : ["100%", "none"];
    if (this.#container) Object.assign(this.#container.style, { width, maxWidth });
  }

  /** A document that grows in height is no news. */
  #observeWidth(container: HTMLElement): void {
    let reported: number | undefined;
    this.#observer = new ResizeObserver(([entry]) => {
      if (!entry || entry.contentRect.width === reported) return;
      reported = entry.contentRect.width;
      this.#notify(reported, true);
    });
    this.#observer.observe(container);
  }

  #notify(width: number, isResize: boolean): void {
    for (const listener of this.#listeners) listener(this.#currentViewport, width, isResize);
  }
}

/** Applies a viewport through the plugin that is registered as "responsive". */
export class SetViewportCommand {
  readonly name = "setViewport";

  constructor(
    private readonly editor: HtmlEditor,
    private readonly viewport: ViewportName,
  ) {}

  execute(): void {
    const plugin = this.editor.getPlugins().get("responsive") as
      | { viewportManager?: ViewportManager }
      | undefined;
    plugin?.viewportManager?.setViewport(this.editor.getContainer(), this.viewport);
  }
}

/** The desktop viewport is never restored. */
function restoreViewport(): ViewportName {
  const stored = load(viewportKey);
  return viewportNames.find((name) => name === stored && name !== "desktop") ?? "responsive";
}

const load = (key: string): string | null => withStorage((storage) => storage.getItem(key)) ?? null;

/** Where storage is blocked or full, the choice lasts as long as the editor. */
const store = (key: string, value: string | null): void =>
  withStorage((storage) => (value === null ? storage.removeItem(key) : storage.setItem(key, value)));
