/*
 * Builds one virtual design-time element per dragged control and keeps them in an inert box that
 * is appended to the given layer at construction. The box gets its columns, gap, rows and width
 * from the grid passed in, so the ghosts have no layout before the first such call. Following the
 * pointer only translates the box, and removing it takes all ghosts along.
 */
import type { DesignControl } from "#forms/definition";
import {
  createDesignTimeElement,
  getBlock,
  getGridSettings,
  type ResponsiveGrid,
  rowHeight,
  toGridArea,
} from "../controls/index.ts";
import { countRows, placeBlock } from "../layout/index.ts";
import type { DesignerContext } from "../services/index.ts";

/** Pixels by which the ghosts' corner lies above and before the pointer. */
const overhang = 3;

/** Copies of the dragged controls, laid out as they would land. They lie above the whole designer. */
export class GhostContainer {
  readonly #element = document.createElement("div");
  readonly #ghosts: HTMLElement[];
  #grid: ResponsiveGrid | undefined;

  constructor(
    private readonly context: DesignerContext,
    private readonly controls: readonly DesignControl[],
    private readonly layer: Element,
  ) {
    const theme = context.designer?.getCanvasTheme() ?? "";
    this.#ghosts = controls.map((control) =>
      createDesignTimeElement(context, control, { theme, isVirtual: true }),
    );
    Object.assign(this.#element, { className: "kzrd-ghost-components", inert: true });
    this.#element.append(...this.#ghosts);
    layer.append(this.#element);
  }

  remove(): void {
    this.#element.remove();
  }

  changeSettingsOfGhostContainerToMatchGrid(grid: ResponsiveGrid): void {
    // Pointer moves over the same grid leave the layout as it is.
    if (grid === this.#grid) return;
    this.#grid = grid;
    const { columns, gap } = getGridSettings(grid.config);
    const corner = { gridRowStart: 1, gridColumnStart: 1 };
    const block = placeBlock(getBlock(this.context.availableComponents, this.controls), corner, columns);
    // The end values are spans. A row in which a control of span 1 starts fits its content; others
    // are at least `rowHeight` high. With spans 1 and 2 both starting in row 1, row 1 is "auto"
    // and row 2 gets the minimum.
    const rows = Array.from({ length: countRows(block) }, (_, index) =>
      block.some((area) => area.gridRowStart === index + 1 && area.gridRowEnd === 1)
        ? "auto"
        : `minmax(${rowHeight}px, auto)`,
    );
    Object.assign(this.#element.style, {
      gridTemplate: `${rows.join(" ")} / repeat(${columns}, minmax(0, 1fr))`,
      gap: `${gap}px`,
      width: `${grid.dropZone?.clientWidth}px`,
    });
    for (const ghost of this.#ghosts) {
      const area = block.find(({ id }) => id === ghost.dataset.virtualControlId);
      if (area) ghost.style.cssText = toGridArea(area);
    }
  }

  /** Puts the corner where the first column starts at a point of the window. */
  changePositionOfGhostContainer(clientX: number, clientY: number): void {
    const { left, right, top } = this.layer.getBoundingClientRect();
    // From right to left the box starts at the layer's right edge, so the offset is negative:
    // right 1000 and pointer 900 give -97.
    const x = this.layer.matches(":dir(rtl)") ? clientX - right + overhang : clientX - left - overhang;
    this.#element.style.translate = `${x}px ${clientY - top - overhang}px`;
  }
}
