/*
 * Lays out child controls in a row or column and lets the user resize neighbours with a splitter.
 * Rendering puts a splitter before each child except the first. A drag or an arrow key gets a
 * resizer for that splitter, which writes two pixel sizes into a shared map and asks for an
 * update; the next rendering turns them into fixed flex sizes. The sizes live in the element, not
 * in its configuration.
 */
import { html, nothing } from "lit-html";
import { inlineKey } from "#base/keys";
import { type ConfigOf, ContainerElement, declaration, getDimensions, getZoomInfo } from "../core/index.ts";
import base from "./flex-box.css?inline";

/** The least size of a pane beside a splitter, and the step of an arrow key, in pixels. */
const minPaneSize = 32;
const keyStep = 16;

const defaults = () => ({
  border: "",
  borderRadius: "",
  flexLayout: { alignItems: "flex-start", justifyContent: "flex-start", showSplitters: true },
});

/** Children in a row or a column, with splitters that move the border between two of them. */
abstract class FlexBox extends ContainerElement<ConfigOf<typeof defaults>> {
  static override styles = [{ base }];
  static override defaults = defaults;

  /**
   * Stays "h" in a narrow form, although the row is then drawn as a column; no splitters are
   * rendered in that state.
   */
  protected abstract readonly axis: "h" | "v";

  /** The sizes that the user has set, in pixels, by the child's index. */
  readonly #sizes = new Map<number, number>();

  protected override render(): unknown {
    const { config, qz5SingletonControlsRenderHelper: renderer } = this;
    const { alignItems, justifyContent, showSplitters } = config.flexLayout;
    const isRow = this.axis === "h" && !this.isNarrow;
    const style = [
      `flex-direction: ${isRow ? "row" : "column"};`,
      declaration("align-items", this.isNarrow ? "stretch" : alignItems),
      declaration("justify-content", justifyContent),
      renderer.getFrameStyle(config),
    ];
    const children = config.controls.map((child, index) => {
      // Sizes set by the user are left out while the form is narrow but stay in the map, so they
      // apply again once it is wide.
      const size = this.isNarrow ? undefined : this.#sizes.get(index);
      const splitter = index > 0 && showSplitters && !this.isNarrow ? this.#renderSplitter(index) : nothing;
      // The fixed size comes last, so it wins over a `flex` among the designed dimensions.
      return html`${splitter}${this.renderContent(index, getDimensions(child) + (size ? `flex: 0 0 ${size}px;` : ""))}`;
    });
    return html`<div class="kzr-flex kzr-flex-${isRow ? "row" : "column"}" .style=${style.join("")}>${children}</div>`;
  }

  #renderSplitter(index: number): unknown {
    const [before = 1, after = 1] = [this.#sizes.get(index - 1), this.#sizes.get(index)];
    return html`<div
      class="${this.axis}-flex-splitter"
      role="separator"
      tabindex="0"
      aria-label=${this.strings("flex").splitter}
      aria-orientation=${this.axis === "h" ? "vertical" : "horizontal"}
      aria-valuenow=${Math.round((100 * before) / (before + after))}
      @pointerdown=${(event: PointerEvent) => this.#startDrag(event, index)}
      @keydown=${(event: KeyboardEvent) => this.#keyDown(event, index)}
    ></div>`;
  }

  #startDrag(down: PointerEvent, index: number): void {
    const splitter = down.currentTarget as HTMLElement;
    const coordinate = this.axis === "h" ? "clientX" : "clientY";
    // From right to left, the earlier child is on the right, so a pointer moving right has to
    // shrink it.
    const direction = this.axis === "h" && this.matches(":dir(rtl)") ? -1 : 1;
    // Measured once at the start: each move passes its whole distance from the pointer's first
    // position, not a step since the last move.
    const resize = this.#createResizer(index);
    const drag = new AbortController();
    // Turns pointer distances into layout pixels: 30 at a factor of 1.5 moves the border by 20.
    const { factor } = getZoomInfo(this);
    splitter.setPointerCapture(down.pointerId);
    splitter.addEventListener(
      "pointermove",
      (move) => resize((direction * (move[coordinate] - down[coordinate])) / factor),
      { signal: drag.signal },
    );
    // Capture ends on release and on cancellation alike, so this one listener ends each drag.
    splitter.addEventListener("lostpointercapture", () => drag.abort(), { once: true });
  }

  #keyDown(event: KeyboardEvent, index: number): void {
    const direction = (this.axis === "h" ? ["ArrowLeft", "ArrowRight"] : ["ArrowUp", "ArrowDown"]).indexOf(
      inlineKey(event),
    );
    if (direction < 0) return;
    event.preventDefault();
    this.#createResizer(index)(direction === 0 ? -keyStep : keyStep);
  }

  /** Gives a function that moves the border before the child `index` by a distance from where it is now. */
  #createResizer(index: number): (distance: number) => void {
    const measure = (child: number) =>
      this.getChild(child)?.[this.axis === "h" ? "offsetWidth" : "offsetHeight"] ?? 0;
    const [before, after] = [measure(index - 1), measure(index)];
    return (distance) => {
      // Both bounds include 0, so a pane already below the minimum is neither shrunk further nor
      // forced to grow. With 200 before and 100 after, the shift stays within -168 and 68, so a
      // distance of 90 gives 268 and 32.
      const shift = Math.max(
        Math.min(0, minPaneSize - before),
        Math.min(distance, Math.max(0, after - minPaneSize)),
      );
      // The sum of both sizes stays the same, so the border moves without changing the space the
      // pair takes.
      this.#sizes.set(index - 1, before + shift).set(index, after - shift);
      this.update();
    };
  }
}

export class HFlex extends FlexBox {
  protected override readonly axis = "h";
}

export class VFlex extends FlexBox {
  protected override readonly axis = "v";
}
