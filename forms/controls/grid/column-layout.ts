import { type ControlElement, getZoomInfo } from "../core/index.ts";
import {
  applyColumnChoice,
  type Column,
  type ColumnWidths,
  type GridConfig,
  getHeaderColumns,
  getPercentWidths,
  getPixelWidths,
  idOf,
  isNestedGrid,
  isVisible,
  minimumColumnWidthReached,
} from "./columns.ts";

/** Pixels left of a header's right edge in which its border can be dragged. */
const handleWidth = 15;
/** Pixels of the check column, and of the expander's. */
const leadingColumnWidth = 32;

interface ResizeData {
  initialX: number;
  initialWidths: ColumnWidths;
  /** Each with its width in pixels. Without horizontal scrolling, the right neighbor gives what the column takes. */
  resized: { id: string; width: number };
  displaced?: { id: string; width: number };
}

/** Which of a grid's columns show and how wide they are, as configured and as the user changes it. */
export class ColumnLayout {
  originalColumnDefinitions: readonly Column[] = [];

  /** Pixels inside the grid's frame and scroll bar; 0 until the grid has been visible. */
  #gridWidth = 0;
  #observer: ResizeObserver | undefined;
  /** Once the user has resized a column, these hold over the configured widths. */
  #resizedWidths: ColumnWidths | undefined;
  #resizeData: ResizeData | undefined;

  constructor(private readonly grid: ControlElement<GridConfig>) {}

  /** A grid that has never been visible, such as on a hidden tab, builds no table. */
  get isMeasured(): boolean {
    return this.#gridWidth > 0;
  }

  get individualColumnWidths(): ColumnWidths {
    const { config } = this.grid;
    if (this.#resizedWidths) return this.#resizedWidths;
    if (!config.allowHorizontalScroll) return getPercentWidths(getHeaderColumns(config));
    const hasExpander = config.columns.filter(isVisible).some(isNestedGrid);
    const reserved = [config.showCheckColumn, hasExpander].filter(Boolean).length * leadingColumnWidth;
    return getPixelWidths(getHeaderColumns(config), this.#gridWidth, reserved);
  }

  /** As a CSS length. */
  getWidth(column: Column): string {
    return `${this.individualColumnWidths[idOf(column)]}${this.grid.config.allowHorizontalScroll ? "px" : "%"}`;
  }

  reset(columns: readonly Column[]): void {
    this.originalColumnDefinitions = columns;
    this.#resizedWidths = undefined;
  }

  /** Measures the grid now, and follows its width until the signal aborts. */
  observe(signal: AbortSignal): void {
    const container = this.grid.find(".kzr-table-container");
    if (!container || this.#observer || signal.aborted) return;
    this.#gridWidth = container.clientWidth || this.#gridWidth;
    // Rendering resizes the observed element, which isn't allowed in the observer's callback.
    this.#observer = new ResizeObserver(() =>
      requestAnimationFrame(() => this.#widthChanged(container.clientWidth)),
    );
    this.#observer.observe(container);
    // Paper shows hidden panes, too.
    const print = () => this.isMeasured || this.#widthChanged(document.documentElement.clientWidth);
    window.addEventListener("beforeprint", print, { signal });
    signal.addEventListener("abort", () => {
      this.#observer?.disconnect();
      this.#observer = undefined;
    });
  }

  applyColumnVisibilityChanges(chosenIds: readonly string[]): void {
    const { config } = this.grid;
    if (config.columns.every((column) => isVisible(column) === chosenIds.includes(idOf(column)))) return;
    const columns = config.columns.map((column) => {
      const pixels = config.allowHorizontalScroll && this.#resizedWidths?.[idOf(column)];
      return pixels ? { ...column, width: (100 * pixels) / this.#gridWidth } : column;
    });
    config.columns = applyColumnChoice({ ...config, columns }, this.originalColumnDefinitions, chosenIds);
    this.#resizedWidths = undefined;
    this.grid.update();
  }

  readonly mouseDown = (event: PointerEvent): void => {
    const header = this.#getResizableHeader(event);
    if (!header || this.#resizeData || event.button !== 0) return;
    event.preventDefault();
    (event.currentTarget as HTMLElement).setPointerCapture(event.pointerId);
    const neighbor = this.grid.config.allowHorizontalScroll ? null : header.nextElementSibling;
    this.#resizeData = {
      initialX: event.clientX,
      initialWidths: this.individualColumnWidths,
      resized: measure(header),
      displaced: neighbor instanceof HTMLElement ? measure(neighbor) : undefined,
    };
  };

  readonly mouseMove = (event: PointerEvent): void => {
    const isResizing = this.#resizeData || this.#getResizableHeader(event);
    (event.currentTarget as HTMLElement).style.cursor = isResizing ? "col-resize" : "";
    if (!this.#resizeData) return;
    const { initialX, initialWidths, resized, displaced } = this.#resizeData;
    const delta = (this.#direction * (event.clientX - initialX)) / getZoomInfo(this.grid).factor;
    if (minimumColumnWidthReached(delta, resized.width, displaced?.width)) return;
    const initialWidth = initialWidths[resized.id] ?? 0;
    // From pixels to the unit of the widths.
    const change = (delta * initialWidth) / resized.width;
    this.#resizedWidths = { ...initialWidths, [resized.id]: initialWidth + change };
    if (displaced) this.#resizedWidths[displaced.id] = (initialWidths[displaced.id] ?? 0) - change;
    this.grid.update();
  };

  readonly release = (): void => {
    this.#resizeData = undefined;
  };

  #widthChanged(width: number): void {
    if (width === 0 || width === this.#gridWidth) return;
    const needsRendering = !this.isMeasured || this.grid.config.allowHorizontalScroll;
    this.#gridWidth = width;
    if (needsRendering) this.grid.update();
  }

  /** A column widens as its border moves in this direction along x. */
  get #direction(): 1 | -1 {
    return this.grid.matches(":dir(rtl)") ? -1 : 1;
  }

  #getResizableHeader({ target, clientX }: PointerEvent): HTMLElement | undefined {
    const scrolls = this.grid.config.allowHorizontalScroll;
    const header = (target as Element).closest<HTMLElement>(".kzr-table-column");
    if (!header || scrolls === undefined || (!scrolls && !header.nextElementSibling)) return undefined;
    const { left, right } = header.getBoundingClientRect();
    const distance = this.#direction === 1 ? right - clientX : clientX - left;
    return distance <= handleWidth ? header : undefined;
  }
}

function measure(header: HTMLElement): ResizeData["resized"] {
  return { id: header.dataset.elementId ?? "", width: Number.parseFloat(getComputedStyle(header).width) };
}
