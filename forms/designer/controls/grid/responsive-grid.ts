import { html, nothing } from "lit-html";
import { guard } from "lit-html/directives/guard.js";
import { live } from "lit-html/directives/live.js";
import { repeat } from "lit-html/directives/repeat.js";
import { classNames } from "#base/class-names";
import { arrowSteps } from "#base/keys";
import type { DesignControl } from "#forms/definition";
import {
  byPosition,
  type Cell,
  countRows,
  type GridReference,
  getBounds,
  getGridReferenceOnFirstFreePosition,
  isSameArea,
  keepControlWithinBoundariesOfParent,
  lastColumn,
  type Placement,
  placeBlock,
  shift,
} from "../../layout/index.ts";
import { DesignTimeElement, type Edit } from "../base/design-time-element.ts";
import { DropContainer } from "../base/drop-container.ts";
import {
  fitChildren,
  getGridSettings,
  getLayout,
  getPlacement,
  recordPlacements,
  rowHeight,
} from "../edits/placements.ts";
import { createContainer, getNumberOfColumnAndRowsRequired } from "../edits/templates.ts";
import { type GestureOptions, GridGesture, getBlock } from "./grid-gesture.ts";
import { GridTracks } from "./grid-tracks.ts";
import base from "./responsive-grid.css?inline";

type Controls = readonly DesignControl[];

const firstCell: Cell = { gridRowStart: 1, gridColumnStart: 1 };

/**
 * The CSS grid on which a pane places its controls. During a gesture the rows keep their heights and the children
 * their cells, so the cell under the pointer stays the same; children only glide to where they would be.
 */
export class ResponsiveGrid extends DropContainer<GridReference> {
  static override styles = [...DropContainer.styles, { base }];

  /** Set from the first step of a gesture to its end. `next` are the tracks as the gesture would leave them. */
  #frozen: { tracks: GridTracks; rowCount: number; next?: GridTracks } | undefined;
  #gesture: GridGesture | undefined;
  #shadow: GridReference | undefined;

  get numberOfColumns(): number {
    return getGridSettings(this.config).columns;
  }

  /** There while a drag is over the grid. */
  get responsiveGridShadow(): HTMLElement | undefined {
    return this.find(".kzrd-grid-drop-target-shadow");
  }

  /** Where a drag over the grid would drop its controls. */
  get dropArea(): GridReference | undefined {
    return this.#shadow;
  }

  /** Where the gesture in progress would leave a child. */
  getNextPlacement(controlId: string): Placement | undefined {
    return this.#gesture?.placements.get(controlId);
  }

  /** The rows on offer: one below the lowest child, or as many as fit into the grid's height. */
  getMaximumRowCount(): number {
    if (this.#frozen) return this.#frozen.rowCount;
    const height = this.offsetHeight - 2 * getGridSettings(this.config).padding;
    return Math.max(countRows(this.#layout.placements) + 1, this.#tracks.countRowsIn(height));
  }

  /** The nearest cell, also for a point outside the grid. */
  getCellAt(clientX: number, clientY: number): Cell {
    const cell = this.#tracks.getCellAt((this.dropZone ?? this).getBoundingClientRect(), clientX, clientY);
    return { ...cell, gridColumnStart: Math.max(1, Math.min(cell.gridColumnStart, this.numberOfColumns)) };
  }

  /** The area that the controls take at `cell`, moved into the grid. By default, where they stand. */
  getGridReference(controls: Controls, cell?: Cell): GridReference {
    const block = getBlock(this.context.availableComponents, controls);
    return getBounds(placeBlock(block, cell ?? getBounds(block), this.numberOfColumns));
  }

  /** The first free area for the controls: from the right of the child `after`, or else from the first cell. */
  getGridReferenceOnFirstFreePosition(controls: Controls, after?: DesignControl): GridReference {
    const area = this.getGridReference(controls, firstCell);
    const anchor = after && getPlacement(after);
    const start = anchor ? shift(area, anchor.gridRowStart - 1, lastColumn(anchor)) : area;
    return getGridReferenceOnFirstFreePosition(this.#layout, start);
  }

  getDropPosition(event: MouseEvent | KeyboardEvent, controls: Controls): GridReference {
    const { rowCount } = this.#freeze();
    let cell = this.#shadow ?? firstCell;
    if ("clientX" in event) {
      cell = this.getCellAt(event.clientX, event.clientY);
      cell.gridRowStart = Math.min(cell.gridRowStart, rowCount);
    }
    const reference = this.getGridReference(controls, cell);
    this.showDropShadow(reference);
    return reference;
  }

  showDropShadow(reference: GridReference): void {
    const area = keepControlWithinBoundariesOfParent(reference, this.numberOfColumns);
    if (this.#shadow && isSameArea(area, this.#shadow)) return;
    this.#freeze();
    this.#shadow = area;
    // Rendering would visit every child.
    if (this.responsiveGridShadow) this.responsiveGridShadow.style.cssText = this.#getShadowStyle(area);
    else this.update();
  }

  /** Shows how the children make room for the controls at `reference`, whether those are new or moved. */
  createAbsolutePositionOfGrid(
    reference: GridReference,
    controls: Controls,
    options: GestureOptions = {},
  ): void {
    const frozen = this.#freeze();
    const gesture = this.#getGesture(controls, options);
    if (!gesture.step(reference)) return;
    frozen.next = frozen.tracks.follow(this.#layout.placements, gesture.placements);
    this.update();
  }

  /** Ends a gesture: records the places of the controls and of those that made room. */
  async clearLogicalGrid(
    controls: Controls,
    reference: GridReference,
    transactionId: string,
    options: GestureOptions = {},
  ): Promise<void> {
    const gesture = this.#getGesture(controls, options);
    gesture.step(reference);
    this.#frozen = this.#gesture = this.#shadow = undefined;
    await Promise.all([
      this.adopt(controls, transactionId),
      recordPlacements(this.helper, [...gesture.placements.values()], transactionId),
      this.requestUpdate(),
    ]);
  }

  addControls(controls: Controls, reference: GridReference, transactionId: string): Promise<void> {
    return this.clearLogicalGrid(controls, reference, transactionId);
  }

  /** Drops a template that is too wide inside a new container, and gives that. One that fits is left alone. */
  async addTemplate(controls: Controls, reference: GridReference, transactionId: string) {
    const { columnsRequired, colsStart } = getNumberOfColumnAndRowsRequired(controls);
    if (reference.gridColumnStart + columnsRequired + colsStart - 1 <= this.numberOfColumns) return undefined;
    const container = createContainer(this.context, controls, reference);
    await this.addControls([container], getPlacement(container), transactionId);
    return container;
  }

  clearAnimation(): void {
    if (!this.#frozen) return;
    this.#frozen = this.#gesture = this.#shadow = undefined;
    this.update();
  }

  protected override async edited(edit: Edit): Promise<void> {
    if (edit.path === "runtime.grid.numberOfColumns")
      await fitChildren(this.helper, this.config, edit.transactionId);
  }

  protected override render(): unknown {
    const { columns, gap, padding } = getGridSettings(this.config);
    const children = this.getChildControls()
      .map((config) => ({ config, ...getPlacement(config) }))
      .sort(byPosition);
    const singleRows = new Set(
      children.flatMap((child) => (child.gridRowEnd === 1 ? child.gridRowStart : [])),
    );
    const rowCount = this.#frozen?.rowCount ?? countRows(children) + 1;
    const rows = count(rowCount).map((row) => {
      if (this.#frozen) return `${this.#frozen.tracks.getRowHeight(row)}px`;
      return singleRows.has(row) ? "auto" : `minmax(${rowHeight}px, auto)`;
    });

    const renderChild = (child: (typeof children)[number]) => {
      const style = this.#getStyle(child, columns);
      // During a gesture only the children that move render again.
      return guard([this.#frozen ?? {}, style], () =>
        this.renderControl(child.config, { style, isResizable: true }),
      );
    };
    return html`<div class="kzrd-responsive-grid-container kzrd-cannot-initiate-move" .style="${this.frameStyle} padding: ${padding}px;">
      <div
        class=${classNames("kzrd-responsive-grid kzrd-drop-zone kzrd-cannot-initiate-move", this.#frozen && "kzrd-animating")}
        .style="grid-template: ${rows.join(" ")} / repeat(${columns}, minmax(0, 1fr)); gap: ${gap}px;"
      >
        ${count(rowCount).map((row) => html`<div class="kzrd-grid-drop-target-row" .style="grid-row-start: ${row};"></div>`)}
        ${count(columns).map((column) => html`<div class="kzrd-grid-drop-target-column" .style="grid-column-start: ${column};"></div>`)}
        ${repeat(children, ({ id }) => id, renderChild)}
        <div class="kzrd-responsive-grid-animation-container">${this.#shadow ? this.#renderShadow(this.#shadow) : nothing}</div>
      </div>
    </div>`;
  }

  /** The designer hears of the key too: it drops on Enter, ends its drag on Escape, and moves the ghosts. */
  protected keyDownDropShadow(event: KeyboardEvent): void {
    if (event.key === "Escape") this.clearAnimation();
    const step = arrowSteps[event.key];
    if (!step || !this.#shadow) return;
    event.preventDefault();
    const area = shift(this.#shadow, step.y, step.x * this.#tracks.measures.direction);
    if (area.gridRowStart <= this.getMaximumRowCount() + 1) this.showDropShadow(area);
    this.responsiveGridShadow?.scrollIntoView({ block: "nearest" });
  }

  get #layout() {
    return getLayout(this.helper, this.config);
  }

  get #tracks(): GridTracks {
    const { columns, gap } = getGridSettings(this.config);
    return this.#frozen?.tracks ?? GridTracks.measure(this.dropZone ?? this, columns, gap);
  }

  #freeze() {
    this.#frozen ??= { tracks: this.#tracks, rowCount: this.getMaximumRowCount() };
    return this.#frozen;
  }

  /** A drop may bring copies in place of the controls that were dragged. */
  #getGesture(controls: Controls, options: GestureOptions): GridGesture {
    const { ids, options: before } = this.#gesture ?? {};
    const isSame = controls.length === ids?.size && controls.every(({ id }) => ids.has(id));
    if (!this.#gesture || !isSame || Boolean(before?.resize) !== Boolean(options.resize)) {
      const block = getBlock(this.context.availableComponents, controls);
      this.#gesture = new GridGesture(this.#layout, block, controls, options);
    }
    return this.#gesture;
  }

  #getStyle(child: Placement, columns: number): string {
    const next = this.#frozen?.next;
    const cell = toGridArea(keepControlWithinBoundariesOfParent(child, columns));
    const gesture = this.#gesture;
    if (!gesture || !next) return cell;
    const { keyboard, resize } = gesture.options;
    // A ghost copy follows the pointer in its place.
    if (gesture.ids.has(child.id) && !keyboard && !resize) return `${cell} opacity: 0; pointer-events: none;`;
    return cell + this.#tracks.getGlideStyle(child, gesture.placements.get(child.id) ?? child, next);
  }

  /** The shadow lies in the first cell and is translated, so that a step costs neither layout nor painting. */
  #getShadowStyle(area: GridReference): string {
    const origin = { ...area, ...firstCell };
    return toGridArea(origin) + this.#tracks.getGlideStyle(origin, area, this.#frozen?.next ?? this.#tracks);
  }

  #renderShadow(area: GridReference): unknown {
    return html`<div
      class="kzrd-grid-drop-target-shadow"
      tabindex="-1"
      role="application"
      aria-label=${getNameAround(this)}
      .style=${live(this.#getShadowStyle(area))}
      @keydown=${this.keyDownDropShadow}
    ></div>`;
  }
}

/** A grid has no name of its own: the user knows it by its pane's title, or as a part of the control around it. */
function getNameAround(element: Element): string {
  const title = element instanceof DesignTimeElement ? element.config.runtime.title?.text : "";
  const { host } = element.getRootNode() as Partial<ShadowRoot>;
  return title || element.ariaLabel || (host ? getNameAround(host) : "");
}

const count = (length: number): number[] => Array.from({ length }, (_, index) => index + 1);

export const toGridArea = (area: GridReference): string =>
  `grid-area: ${area.gridRowStart} / ${area.gridColumnStart} / span ${area.gridRowEnd} / span ${area.gridColumnEnd};`;
