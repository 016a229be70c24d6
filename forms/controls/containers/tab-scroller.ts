import { html, nothing } from "lit-html";
import type { ThemedElement } from "../core/index.ts";

/** Pixels a frame while an arrow is held, and for one press of its key. */
const holdStep = 8;
const keyStep = 80;

/** The strip of tab headers, with the two arrows that scroll it when the headers don't fit. */
export class TabScroller {
  #state = { overflows: false, isAtLeft: true, isAtRight: true };
  #observedSignal: AbortSignal | undefined;
  #frame = 0;

  constructor(
    private readonly control: ThemedElement,
    private readonly getLabels: () => { scrollLeft: string; scrollRight: string },
  ) {}

  render(headers: unknown): unknown {
    const { overflows, isAtLeft, isAtRight } = this.#state;
    return html`<div class="kzr-tab-strip">
      ${overflows ? this.#renderArrow("left", isAtLeft) : nothing}
      <div class="kzr-tab-scroller ${overflows ? "kzr-tab-container-overflowed" : ""}" @scroll=${this.#measure}>${headers}</div>
      ${overflows ? this.#renderArrow("right", isAtRight) : nothing}
    </div>`;
  }

  /** Follows the sizes of strip and headers until the signal aborts. */
  observe(signal: AbortSignal): void {
    const strip = this.#strip;
    if (!strip?.firstElementChild || signal === this.#observedSignal) return;
    this.#observedSignal = signal;
    const observer = new ResizeObserver(() => requestAnimationFrame(this.#measure));
    observer.observe(strip);
    observer.observe(strip.firstElementChild);
    document.addEventListener("pointerup", this.#cancelScroll, { signal });
    signal.addEventListener("abort", () => {
      observer.disconnect();
      this.#cancelScroll();
    });
  }

  /** Scrolls a header that is cut off to the middle, without scrolling the form. */
  reveal(header: HTMLElement | undefined): void {
    const strip = this.#strip;
    if (!strip || !header) return;
    const [inner, outer] = [header.getBoundingClientRect(), strip.getBoundingClientRect()];
    if (inner.left >= outer.left && inner.right <= outer.right) return;
    strip.scrollBy({ left: (inner.left + inner.right - outer.left - outer.right) / 2, behavior: "smooth" });
  }

  get #strip(): HTMLElement | undefined {
    return this.control.find(".kzr-tab-scroller");
  }

  #renderArrow(side: "left" | "right", isDisabled: boolean): unknown {
    const strings = this.getLabels();
    const direction = side === "left" ? -1 : 1;
    return html`<button
      type="button"
      class="kzr-control-tab-arrow kzr-control-tab-arrow-${side}"
      aria-label=${side === "left" ? strings.scrollLeft : strings.scrollRight}
      ?disabled=${isDisabled}
      @pointerdown=${() => this.#scrollWhileHeld(direction)}
      @click=${({ detail }: MouseEvent) => detail === 0 && this.#strip?.scrollBy(direction * keyStep, 0)}
    ></button>`;
  }

  #scrollWhileHeld(direction: number): void {
    const before = this.#strip?.scrollLeft;
    this.#strip?.scrollBy(direction * holdStep, 0);
    this.#cancelScroll();
    if (this.#strip?.scrollLeft !== before)
      this.#frame = requestAnimationFrame(() => this.#scrollWhileHeld(direction));
  }

  readonly #cancelScroll = (): void => cancelAnimationFrame(this.#frame);

  readonly #measure = (): void => {
    const strip = this.#strip;
    if (!strip?.parentElement) return;
    const range = strip.scrollWidth - strip.clientWidth;
    // Right-to-left strips count their offset from the right end, in negative numbers.
    const offset = strip.scrollLeft + (getComputedStyle(strip).direction === "rtl" ? range : 0);
    const overflows = (strip.firstElementChild?.scrollWidth ?? 0) > strip.parentElement.clientWidth;
    this.#state = { overflows, isAtLeft: offset < 1, isAtRight: Math.ceil(offset) >= range };
    this.control.update();
  };
}
