import { html } from "lit-html";
import { type ConfigOf, ContainerElement, cssLength, declaration, getDimensions } from "../core/index.ts";
import base from "./responsive-form-grid.css?inline";

/** The height in pixels of one row of the designer's canvas. */
const rowHeight = 52;

/** Like data grids of variable height, they need no designed height, which in one column would leave a gap below. */
const choiceTypes = ["radio-group", "simple-list"];

const defaults = () => ({
  numberOfColumns: 4,
  noMargin: false,
  border: "",
  borderRadius: "",
  grid: { gap: 16, padding: 16, gridTemplateRows: "", noMargin: false, numberOfColumns: 0 },
});

/** Where a child stands. Rows and columns count from 1; a start of 0 leaves the place to the grid. */
interface Placement {
  index: number;
  row: number;
  column: number;
  rowSpan: number;
  columnSpan: number;
}

/** Places its children on a grid; in a narrow form, one below the other. */
export class ResponsiveFormGrid extends ContainerElement<ConfigOf<typeof defaults>> {
  static override styles = [{ base }];
  static override defaults = defaults;

  #removesEmptyRows = false;

  get controlContainer(): HTMLElement | undefined {
    return this.find(".kzr-responsive-form-grid");
  }

  /** From now on, rows in which no shown control stands take no space. */
  removeEmptyRows(): void {
    this.#removesEmptyRows = true;
    this.update();
  }

  override childVisibilityChanged(): void {
    if (this.#removesEmptyRows) this.update();
  }

  /** The height in pixels of the first rows, with the gaps between them and the padding around them. */
  getHeightOfRows(count: number): number {
    if (!this.controlContainer) return 0;
    const style = getComputedStyle(this.controlContainer);
    const pixels = (length: string) => Number.parseFloat(length) || 0;
    const rows = style.gridTemplateRows.split(" ").slice(0, count).map(pixels);
    const gaps = Math.max(0, rows.length - 1) * pixels(style.rowGap);
    return rows.reduce((sum, height) => sum + height, gaps + 2 * pixels(style.paddingTop));
  }

  protected override render(): unknown {
    const { config, qz5SingletonControlsRenderHelper: renderer } = this;
    const { grid } = config;
    const placements = this.#getPlacements();
    const rows = this.#removesEmptyRows ? this.#getShownRows(placements) : undefined;
    const tracks = String(grid.gridTemplateRows).match(/[^\s(]+(?:\([^)]*\))?/g) ?? [];
    const columns = this.isNarrow ? 1 : toCount(grid.numberOfColumns) || toCount(config.numberOfColumns) || 1;
    const style = [
      `grid-template-columns: repeat(${columns}, minmax(0, 1fr));`,
      this.isNarrow
        ? ""
        : declaration(
            "grid-template-rows",
            (rows?.map((row) => tracks[row - 1] ?? "auto") ?? tracks).join(" "),
          ),
      declaration("gap", cssLength(grid.gap)),
      declaration("padding", config.noMargin || grid.noMargin ? 0 : cssLength(grid.padding)),
      renderer.getFrameStyle(config),
    ];
    return html`<div class="kzr-responsive-form-grid" .style=${style.join("")}>
      ${placements.map((placement) => this.renderContent(placement.index, this.#getStyle(placement, columns, rows)))}
    </div>`;
  }

  /** In reading order, which thereby is the order of the Tab key and of the narrow arrangement. */
  #getPlacements(): Placement[] {
    const placements = this.config.controls.map((child, index) => ({
      index,
      row: toCount(child.gridRowStart),
      column: toCount(child.gridColumnStart),
      // The two End members are spans.
      rowSpan: toCount(child.gridRowEnd) || 1,
      columnSpan: toCount(child.gridColumnEnd) || 1,
    }));
    const last = Number.MAX_SAFE_INTEGER;
    return placements.sort((a, b) => (a.row || last) - (b.row || last) || a.column - b.column);
  }

  #getShownRows(placements: Placement[]): number[] {
    const shown = placements.filter(({ index, row }) => row > 0 && this.getChild(index)?.hidden === false);
    const rows = shown.flatMap(({ row, rowSpan }) =>
      Array.from({ length: rowSpan }, (_, offset) => row + offset),
    );
    return [...new Set(rows)].sort((a, b) => a - b);
  }

  #getStyle(placement: Placement, columns: number, rows?: number[]): string {
    const { index, row, column, rowSpan, columnSpan } = placement;
    const { type = "", variableHeightTable } = this.config.controls[index] ?? {};
    const isAsHighAsContent = choiceTypes.includes(type) || !!variableHeightTable;
    if (this.isNarrow)
      return rowSpan > 1 && !isAsHighAsContent ? `min-height: ${rowSpan * rowHeight}px;` : "";
    const rowStart = rows ? rows.indexOf(row) + 1 : row;
    const span = Math.max(1, Math.min(columnSpan, columns - Math.max(column, 1) + 1));
    const dimensions = getDimensions(this.config.controls[index] ?? {});
    return `${dimensions}grid-area: ${rowStart || "auto"} / ${column || "auto"} / span ${rowSpan} / span ${span};`;
  }
}

/** A whole number from 0 to the most lines that browsers give a grid; 0 for anything else. */
function toCount(value: unknown): number {
  return Math.min(Math.max(0, Math.trunc(Number(value)) || 0), 10_000);
}
