import type { ControlElement } from "../core/index.ts";
import type { Column, GridConfig } from "./columns.ts";

/** The grid as its parts see it. */
export interface GridControl extends ControlElement<GridConfig> {
  readonly rowContainer: HTMLElement | undefined;
  readonly rowElements: HTMLElement[];
  getRowElement(key: string): HTMLElement | undefined;
  /** Nothing while the cell shows a label. */
  getCellControl(key: string, column: Column): ControlElement | undefined;
}
