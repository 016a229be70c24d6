import type { TableCommand } from "../commands/table-command.ts";
import { cellsOf } from "../structure.ts";
import { breakpoints, defaultBreakpoint } from "./presets.ts";

/** An absent or empty value isn't written. */
export interface TableStyleOptions {
  style?: string;
  theme?: string;
  width?: string;
  cellPadding?: string;
  borderStyle?: string;
  borderWidth?: string;
  borderColor?: string;
  headerBackground?: string;
  headerColor?: string;
  zebraStripe?: boolean;
  hoverEffect?: boolean;
}

export interface ResponsiveTableOptions {
  /** Pixels. */
  breakpoint: number;
  enableScroll: boolean;
  enableTouch: boolean;
  enableCards: boolean;
}

/** The classes that say what a table is, rather than how it looks. */
const identityClasses = ["html-editor-table", "lazy-table", "imported-table"];

export class SetCellStyleCommand implements TableCommand {
  constructor(
    private readonly cell: HTMLElement,
    private readonly styles: Partial<CSSStyleDeclaration>,
  ) {}

  execute(): void {
    Object.assign(this.cell.style, this.styles);
  }
}

export class SetCellBorderCommand extends SetCellStyleCommand {
  /** @param border A shorthand such as "1px solid #000000". */
  constructor(cell: HTMLElement, border: string) {
    super(cell, { border });
  }
}

/** `undo` restores the classes and styles that table and header cells had when the command was made. */
abstract class TableLookCommand<Options> implements TableCommand {
  readonly #saved: { element: HTMLElement; className: string; cssText: string }[];

  constructor(
    protected readonly table: HTMLElement,
    protected readonly options: Options,
  ) {
    this.#saved = [table, ...headerCellsOf(table)].map((element) => ({
      element,
      className: element.className,
      cssText: element.style.cssText,
    }));
  }

  abstract execute(): void;

  undo(): void {
    for (const { element, className, cssText } of this.#saved) {
      element.className = className;
      element.style.cssText = cssText;
    }
  }
}

/** Replaces the table's whole look, the responsive classes included. */
export class ApplyTableStyleCommand extends TableLookCommand<TableStyleOptions> {
  execute(): void {
    const { table, options } = this;
    const { style, theme, cellPadding = "", headerBackground, headerColor } = options;
    table.className = identityClasses.filter((name) => table.classList.contains(name)).join(" ");
    if (style) table.classList.add(`table-${style}`);
    if (theme) table.classList.add(`theme-${theme}`);
    if (options.zebraStripe) table.classList.add("table-striped");
    if (options.hoverEffect) table.classList.add("table-hover");
    for (const name of ["width", "borderStyle", "borderWidth", "borderColor"] as const) {
      table.style[name] = options[name] ?? "";
    }
    // Unlike the properties above, a custom one accepts any value.
    if (cellPadding === "" || CSS.supports("padding", cellPadding))
      table.style.setProperty("--cell-padding", cellPadding);
    for (const cell of headerCellsOf(table)) {
      if (headerBackground) cell.style.backgroundColor = headerBackground;
      if (headerColor) cell.style.color = headerColor;
    }
  }
}

/** The layout switches by the classes; the custom properties only record the settings. */
export class ApplyResponsiveTableCommand extends TableLookCommand<ResponsiveTableOptions> {
  execute(): void {
    const { classList, style } = this.table;
    const { breakpoint, enableScroll: scroll, enableTouch: touch, enableCards: cards } = this.options;
    for (const width of breakpoints.keys()) classList.toggle(`breakpoint-${width}`, width === breakpoint);
    style.setProperty("--responsive-breakpoint", `${breakpoint}px`);
    classList.toggle("responsive-table", scroll || touch || cards);
    for (const [feature, isOn] of Object.entries({ scroll, touch, cards })) {
      classList.toggle(`responsive-table--${feature}`, isOn);
      style.setProperty(`--responsive-enable-${feature}`, isOn ? "1" : "0");
    }
    if (scroll) style.width = "";
  }
}

/** Of several breakpoint classes the smallest counts. */
export class DetectTableBreakpointCommand implements TableCommand {
  #breakpoint = defaultBreakpoint;

  constructor(private readonly table: HTMLElement) {}

  execute(): void {
    const isSet = (width: number) => this.table.classList.contains(`breakpoint-${width}`);
    this.#breakpoint = [...breakpoints.keys()].find(isSet) ?? defaultBreakpoint;
  }

  getBreakpoint(): number {
    return this.#breakpoint;
  }
}

export function headerCellsOf(table: HTMLElement): HTMLElement[] {
  return cellsOf(table).filter((cell) => cell.classList.contains("table-header-cell"));
}
