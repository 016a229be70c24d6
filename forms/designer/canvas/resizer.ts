/*
 * Draws handles for the first selected control and keeps the frame over it. A change of selection
 * sets the target, renders the handles and starts a loop that measures the control in each frame.
 * The loop ends when the control has no width, and the size observer starts it again. Pressing a
 * handle passes the event, the control and the sides to `gridChanges`, which must be set by then.
 */
import { html } from "lit-html";
import { DesignerElementBase } from "../base/index.ts";
import type { DesignTimeElement } from "../controls/index.ts";
import type { GridChanges } from "./grid-changes.ts";
import base from "./resizer.css?inline";
import { getParentGrid } from "./selection.ts";

const horizontalHandles = ["west", "east"];
const allHandles = [
  ...horizontalHandles,
  "north",
  "south",
  "north-west",
  "north-east",
  "south-west",
  "south-east",
];

/** `kzrd-designer-resizer`: the frame with handles around the primary selection, if that stands on a grid. */
export class DesignerResizer extends DesignerElementBase {
  static override styles = [...DesignerElementBase.styles, { base }];

  declare gridChanges: GridChanges;

  #target: DesignTimeElement | undefined;
  #frame = 0;
  /** The style that was last set. */
  #position = "";
  /** Starts to follow again when a hidden control shows. */
  readonly #sizeObserver = new ResizeObserver(() => this.setElementResizerPosition());

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    // Clearing the target also stops the observer and the pending frame, which would otherwise
    // outlive the element.
    this.showElementResizer(undefined);
  }

  protected override addEventListeners(signal: AbortSignal): void {
    const { componentRegister: register, itemManagerHelper } = this.context;
    register.onSelectionChanged(() => this.showElementResizer(register.focusTree[0]), signal);
    itemManagerHelper.addHooks({ designChanged: () => this.update() }, signal);
  }

  protected override render(): unknown {
    const target = this.#target;
    if (!target) return undefined;
    const handles = target.config.designer.allowHeightToBeResized ? allHandles : horizontalHandles;
    return html`<div class="kzrd-element-resizer">${handles.map(
      (sides) => html`<div
        class="kzrd-element-resizer-handle kzrd-element-resizer-${sides}"
        @mousedown=${keepFocus}
        @pointerdown=${(event: PointerEvent) => this.gridChanges.resizeWithPointer(event, target, sides)}
      ></div>`,
    )}</div>`;
  }

  private showElementResizer(element: HTMLElement | undefined): void {
    // Undefined for a control that isn't directly on a grid, which leaves the resizer empty and
    // hidden.
    this.#target = getParentGrid(element) && (element as DesignTimeElement);
    this.#sizeObserver.disconnect();
    if (this.#target) this.#sizeObserver.observe(this.#target);
    this.setAttribute("kzrd-id-reference", this.#target?.id ?? "");
    this.update();
    this.setElementResizerPosition();
  }

  /** Runs in each frame while the control shows, since it may scroll or glide. */
  private setElementResizerPosition(): void {
    // Several callers come here, so the pending frame is dropped to keep a single loop.
    cancelAnimationFrame(this.#frame);
    const target = this.#target;
    const box = target?.getBoundingClientRect();
    const layer = box?.width ? this.parentElement?.getBoundingClientRect() : undefined;
    // Relative to the parent: a control at x 340 in a parent at x 300 is translated by 40px. While
    // it is dragged the frame hides, but the loop goes on and shows it again afterwards.
    const position =
      box && layer && target?.matches('[data-is-resizable="true"]:not([data-is-dragged])')
        ? `display: block; translate: ${box.x - layer.x}px ${box.y - layer.y}px; width: ${box.width}px; height: ${box.height}px;`
        : "";
    // Writing only on a change spares the page a style update in every frame.
    if (position !== this.#position) this.style.cssText = position;
    this.#position = position;
    if (layer) this.#frame = requestAnimationFrame(() => this.setElementResizerPosition());
  }
}

/**
 * The default action of `mousedown` would move the focus away from the control, and the arrow keys
 * with it.
 */
const keepFocus = (event: MouseEvent) => event.preventDefault();
